import { useBalance } from '../../customers/balance.tsx';
import { payingSubject } from '../../customers/customer.ts';
import type { DocumentType } from '../../session/user.ts';
import { type OpenDocument, useDraft } from './openDocument.ts';

type DebtRule = Pick<DocumentType, 'disallowCreatingDocumentForSubjectWithDueUnpaidDocuments'>;

/** Whether open debts stand in the way of a document: some companies make none for a customer who has any. */
export const debtsForbid = (type: DebtRule, balance: { due: number } | null | undefined): boolean =>
  !!type.disallowCreatingDocumentForSubjectWithDueUnpaidDocuments && (balance?.due ?? 0) > 0;

/** The code of the customer who pays for the document. */
export const usePaying = (document: OpenDocument) => useDraft(document, (draft) => payingSubject(draft.customer)).trim();

/** Whether open debts stand in the way, as far as the header knows them. */
export function useForbiddingDebts(document: OpenDocument): boolean {
  const { balance } = useBalance(usePaying(document));
  return debtsForbid(document.type, balance);
}
