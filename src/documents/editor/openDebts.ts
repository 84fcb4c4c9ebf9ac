import { latestBalance, useBalance } from '../../customers/balance.tsx';
import { payingSubject } from '../../customers/customer.ts';
import { customersPatience } from '../../server/silence.ts';
import type { DocumentType } from '../../session/user.ts';
import { type OpenDocument, useDraft } from './openDocument.ts';

type DebtRule = Pick<DocumentType, 'disallowCreatingDocumentForSubjectWithDueUnpaidDocuments'>;

/** Whether open debts stand in the way of a document: some companies make none for a customer who has any. */
const debtsForbid = (type: DebtRule, balance: { due: number } | null | undefined): boolean =>
  !!type.disallowCreatingDocumentForSubjectWithDueUnpaidDocuments && (balance?.due ?? 0) > 0;

/** Whether open debts stand in the way of concluding. Where nobody can say so they don't: without a connection people go on selling. */
export async function askWhetherDebtsForbid({ type, now }: Pick<OpenDocument, 'type' | 'now'>): Promise<boolean> {
  if (!type.disallowCreatingDocumentForSubjectWithDueUnpaidDocuments) return false;
  return debtsForbid(type, await latestBalance(payingSubject(now().customer).trim(), customersPatience));
}

/** The code of the customer who pays for the document. */
export const usePaying = (document: OpenDocument) => useDraft(document, (draft) => payingSubject(draft.customer)).trim();

/** Whether open debts stand in the way, as far as the header knows them. */
export function useForbiddingDebts(document: OpenDocument): boolean {
  const { balance } = useBalance(usePaying(document));
  return debtsForbid(document.type, balance);
}
