import type { TextKey } from '../text/keys.generated.ts';

const message = 'part_of_app_not_loaded' satisfies TextKey;

/** A part of the app that is fetched when it is first needed could not be. Its message is a key, so that workers can pass it on to the page. */
export const partMissing = (cause?: unknown) => new Error(message, { cause });

export const isPartMissing = (error: unknown) => error instanceof Error && error.message === message;
