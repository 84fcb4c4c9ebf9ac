import type { FieldTexts } from '../../../serialNumbers/serialFields.ts';
import type { DraftItem, NewItem } from '../../drafts/draftItem.ts';
import type { OpenDocument } from '../openDocument.ts';

/** A line that has no number isn't in the document yet. */
export type EnteredItem = NewItem & Partial<Pick<DraftItem, 'number'>>;

export interface DocumentItemInput {
  /** The document that the line belongs to, as far as the page must know it: order picking has one of another kind. */
  document: Pick<OpenDocument, 'type' | 'company' | 'consignee' | 'draft' | 'drafts' | 'change' | 'view'>;
  item: EnteredItem;
  /** What scanned labels say of its serial number. */
  serialTexts?: FieldTexts;
  /** Without them, the line can be saved and nothing else. */
  features?: { saveAndNew?: boolean; delete?: boolean; changeArticle?: boolean };
}

export interface DocumentItemOutcome {
  item: EnteredItem;
  /** "more": the user goes on with the next article. */
  next: 'close' | 'more' | 'delete';
}
