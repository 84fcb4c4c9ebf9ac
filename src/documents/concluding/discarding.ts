import type { Settled } from '../../offline/lostAnswers/settleTry.ts';
import { refundPayment } from '../../payments/refund.ts';
import { deleteForGood } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { notTried } from '../drafts/storedDraft.ts';
import { functionalityGroup } from '../functionalities.ts';
import type { Concluded } from './concludeDocument.ts';
import { concludedKinds } from './concludedKinds.ts';
import { settleDraft } from './earlierTry.ts';

/** Gives a payment back before a draft is thrown away, unless the server has the document already. False: the draft has to stay. */
export async function settleBeforeDiscarding(document: Concluded): Promise<boolean> {
  const group = functionalityGroup(document.type);
  const earlier: Settled | undefined = group === 'Unknown' ? {} : await settleDraft(document, concludedKinds[group]);
  if (!earlier) return false;
  if (earlier.name) {
    await showInfo(byKey('document_is_saved_already'));
    // From the bin it could be brought back, and saved a second time.
    if (!earlier.isChosen) await deleteForGood(localData().db, document.place);
    return true;
  }
  if (!(await refundPayment(document))) return false;
  if (document.now().triedAt) {
    // It is settled now, so the user may delete it for good.
    document.change(notTried);
    await document.keep();
  }
  return true;
}
