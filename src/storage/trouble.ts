import { byKey, type TextKey } from '../text/texts.ts';

/** Why the user's data can't be read or written. */
export type Trouble = 'elsewhere' | 'unloaded' | 'unreadable' | 'full' | 'closed';

const texts: Record<Trouble, TextKey> = {
  elsewhere: 'local_data_elsewhere',
  unloaded: 'local_data_unloaded',
  unreadable: 'local_data_unreadable',
  full: 'local_data_full',
  closed: 'local_data_closed',
};

export const troubleText = (trouble: Trouble) => byKey(texts[trouble]);

/** Its message can be shown to the user: it says what happened and what to do. */
export class LocalDataError extends Error {
  readonly trouble: Trouble;

  constructor(trouble: Trouble, cause?: unknown) {
    super(troubleText(trouble), { cause });
    this.name = 'LocalDataError';
    this.trouble = trouble;
  }
}

export const isDeviceFull = (error: unknown) => error instanceof LocalDataError && error.trouble === 'full';
