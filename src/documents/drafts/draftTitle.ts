import type { CompanySettings } from '../../session/user.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { byKey } from '../../text/texts.ts';
import { readAcKey } from '../documentKeys.ts';
import type { Draft } from './draft.ts';

type Titled = Pick<Draft, 'fromDocAcKeys' | 'updateExisting' | 'isSecond' | 'negateValues' | 'pairId' | 'docType'>;

/** Says that a draft changes, cancels or repeats a document, and which one: "Storno 26-3100-0000262". Nothing for all other drafts. */
export function draftTitle(draft: Titled, company: CompanySettings | null | undefined): string | undefined {
  const [acKey, ...others] = draft.fromDocAcKeys ?? [];
  if (!acKey || others.length) return;
  const title = (key: 'change_of_x' | 'cancellation_of_x' | 'repetition_of_x') => byKey(key, asReadableKey(acKey, company));
  const isOfSameType = readAcKey(acKey).docType === draft.docType;
  // What is made of an order among the invoices is an invoice, also when the user went to change the order.
  if (draft.updateExisting || (draft.isSecond && isOfSameType)) return title('change_of_x');
  if (draft.negateValues) return title('cancellation_of_x');
  // A pair makes something else of a document, if only a copy for somebody else.
  return !draft.pairId && isOfSameType ? title('repetition_of_x') : undefined;
}
