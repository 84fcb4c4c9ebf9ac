import { refundPayment } from '../../payments/payment.ts';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { functionalityGroup } from '../functionalities.ts';
import type { Concluded } from './concludeDocument.ts';
import { findEarlierTry } from './earlierTry.ts';
import { kinds } from './kinds.ts';

/** What was paid goes back before a draft is thrown away, unless the server has the document already. False: the draft has to stay. */
export async function mayDiscard(document: Concluded): Promise<boolean> {
  const group = functionalityGroup(document.type);
  const earlier = group === 'Unknown' ? {} : await findEarlierTry(document.draft, kinds[group].find, currentUser());
  if (!earlier) return false;
  if (!earlier.acKey) return refundPayment(document);
  await showInfo(byKey('document_is_saved_already'));
  return true;
}
