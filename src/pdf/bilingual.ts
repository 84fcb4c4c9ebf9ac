import italian from 'virtual:texts/it';
import { onPaper } from '../printing/papers/onPaper.ts';
import type { DocumentType } from '../session/user.ts';
import type { TextKey } from '../text/texts.ts';

export type PaperLabels = (key: TextKey) => string;

/** The labels of a paper: in Croatian, with the Italian beside it where people speak both languages. */
export const labelsFor =
  ({ showItalianLabelsOnPrint }: Pick<DocumentType, 'showItalianLabelsOnPrint'>): PaperLabels =>
  (key) =>
    showItalianLabelsOnPrint ? `${onPaper(key)} / ${italian[key] ?? key}` : onPaper(key);
