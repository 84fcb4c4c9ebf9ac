// Reads an office file beside the page, which stays usable meanwhile.
import type { Language } from '../text/languages.ts';
import { type OfficeModel, readOffice } from './readOffice.ts';

/** The worker's answer, perhaps first the beginning alone. An error is for the log, in the words in which it was thrown. */
export type Answer = { beginning: OfficeModel } | { model: OfficeModel } | { error: string };

const answer = (message: Answer) => postMessage(message);

addEventListener('message', ({ data: { file, language } }: MessageEvent<{ file: Blob; language: Language }>) => {
  readOffice(file, language, (beginning) => answer({ beginning })).then(
    (model) => answer({ model }),
    (error) => answer({ error: String(error) }),
  );
});
