// Reads an office file beside the page, which stays usable meanwhile.
import type { Language } from '../text/languages.ts';
import { type OfficeModel, readOffice } from './readOffice.ts';

/** What the worker answers; an error is in the words of whoever found it, for the log. */
export type Answer = { model: OfficeModel } | { error: string };

const answer = (message: Answer) => postMessage(message);

addEventListener('message', ({ data: { file, language } }: MessageEvent<{ file: Blob; language: Language }>) => {
  readOffice(file, language).then(
    (model) => answer({ model }),
    (error) => answer({ error: String(error) }),
  );
});
