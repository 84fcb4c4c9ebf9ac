import { latestBalance, useBalance } from '../../customers/balance.tsx';
import { payingSubject } from '../../customers/customer.ts';
import { customersPatience } from '../../server/silence.ts';
import type { DocumentType } from '../../session/user.ts';
import { isCreditNote } from '../documentTypes.ts';
import type { Draft } from '../drafts/draft.ts';
import { type OpenDocument, useDraft } from './openDocument.ts';

type DebtRule = Pick<DocumentType, 'disallowCreatingDocumentForSubjectWithDueUnpaidDocuments' | 'functionality'>;

/**
 * Whether open debts can stand in the way of a document: some companies sell nothing more to a customer who has any. What is taken back, credited or
 * changed is no new sale, and may be the very debt.
 */
const dependsOnDebts = (type: DebtRule, { items, negateValues, updateExisting, isSecond }: Draft): boolean =>
  !!type.disallowCreatingDocumentForSubjectWithDueUnpaidDocuments &&
  !(negateValues || updateExisting || isSecond || isCreditNote(type)) &&
  !(items.length && items.every(({ entered }) => entered.quantity < 0));

const isInDebt = (balance: { due: number } | null | undefined) => (balance?.due ?? 0) > 0;

/** Whether open debts stand in the way of concluding. Where nobody can say so they don't: without a connection people go on selling. */
export async function askWhetherDebtsForbid({ type, now }: Pick<OpenDocument, 'type' | 'now'>): Promise<boolean> {
  if (!dependsOnDebts(type, now())) return false;
  return isInDebt(await latestBalance(payingSubject(now().customer).trim(), customersPatience));
}

/** The code of the customer who pays for the document. */
export const usePaying = (document: OpenDocument) => useDraft(document, (draft) => payingSubject(draft.customer)).trim();

/** Whether open debts stand in the way, as far as the header knows them. */
export function useForbiddingDebts(document: OpenDocument): boolean {
  const { balance } = useBalance(usePaying(document));
  const matter = useDraft(document, (draft) => dependsOnDebts(document.type, draft));
  return matter && isInDebt(balance);
}
