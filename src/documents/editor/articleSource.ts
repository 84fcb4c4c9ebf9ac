import type { ArticlePickerProps } from '../articlePicker/ArticlePickerPage.tsx';
import type { DocumentLineInput } from './lines/linePage.ts';
import { effectiveCustomer, effectiveWarehouse } from './opening/newDraft.ts';
import { isFilledByPallets } from './scanning/pallets.ts';

/** The article picker's settings for this document: customer, warehouse, and the articles that it has already. */
export const articleSource = (document: Pick<DocumentLineInput['document'], 'now' | 'type' | 'view'>): ArticlePickerProps => {
  const { type, view } = document;
  const draft = document.now();
  return {
    type,
    customer: effectiveCustomer(draft, type),
    warehouse: effectiveWarehouse(draft, type)?.acSubject?.trim(),
    draft,
    countedElsewhere: [...view.getState().countedElsewhere],
    pallet: isFilledByPallets(document) ? (draft.pallet ?? null) : undefined,
  };
};
