import type { SerialTexts } from '../../../serialNumbers/serialFields.ts';
import type { EditedLine } from '../../drafts/draftLine.ts';
import type { OpenDocument } from '../openDocument.ts';

export interface DocumentLineInput {
  /** The document that the line belongs to, as far as the page must know it: order picking has one of another kind. */
  document: Pick<OpenDocument, 'type' | 'company' | 'now' | 'store' | 'change' | 'view'>;
  line: EditedLine;
  /** The parts of its serial number that scanned labels tell. */
  serialTexts?: SerialTexts;
  /** Its article was chosen by scanning a piece. */
  isScanned?: boolean;
  /** Without them, the line can be saved and nothing else. */
  features?: { saveAndNew?: boolean; delete?: boolean; changeArticle?: boolean };
}

export interface DocumentLineOutcome {
  line: EditedLine;
  /** "more": the user goes on with the next article. */
  next: 'close' | 'more' | 'delete';
}
