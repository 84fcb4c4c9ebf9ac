import type { ArticlePickerProps } from '../articlePicker/ArticlePickerPage.tsx';
import type { DocumentItemInput } from './itemPage.ts';
import { effectiveCustomer, effectiveWarehouse } from './newDraft.ts';

/** Whose articles the document takes, and which of them it has already: what the article picker must know. */
export const articleSource = ({
  draft,
  type,
  view,
}: Pick<DocumentItemInput['document'], 'draft' | 'type' | 'view'>): ArticlePickerProps => ({
  type,
  customer: effectiveCustomer(draft, type),
  warehouse: effectiveWarehouse(draft, type)?.acSubject?.trim(),
  draft,
  countedElsewhere: [...view.getState().countedElsewhere],
});
