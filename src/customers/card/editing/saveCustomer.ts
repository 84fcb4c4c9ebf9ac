import { refreshCodebooks } from '../../../offline/download.ts';
import { dprint } from '../../../reports/log.ts';
import { handledQuery } from '../../../server/handled.ts';
import { announceCodebookChange } from '../../../storage/codebookEvents.ts';
import { byKey } from '../../../text/texts.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import { SingleTHeSetSubjQuery } from '../../customers.generated.ts';
import { UpdateSubjectMutation } from '../card.generated.ts';
import { forgetPlace } from '../map/place.ts';
import { changeCustomer } from './changeCustomer.ts';
import { type CustomerData, changesOf, customerInput, dataOf, dataSaved } from './customerData.ts';

/**
 * Saves what the user has changed of a customer; true when it is done. The server takes all data at once: the others are sent as it has them by
 * now, for a colleague may have changed them since the form was filled.
 */
export async function saveCustomer(acSubject: string, start: CustomerData, now: CustomerData): Promise<boolean> {
  const { singleTHeSetSubj: latest } = await handledQuery(SingleTHeSetSubjQuery, { acSubject }, { fetchPolicy: 'network-only' });
  if (!latest) {
    await showError(byKey('customer_not_found'));
    return false;
  }
  const changes = changesOf(start, now);
  const data = { ...dataOf(latest), ...changes };
  const isDone = await changeCustomer(
    acSubject,
    UpdateSubjectMutation,
    { update: { acSubject, ...customerInput(data) } },
    ({ updateSubject: saved }) => saved && dataSaved(saved, data),
  );
  if (!isDone) return false;
  if ('acAddress' in changes || 'acPost' in changes) forgetPlace(latest);
  void renewLists();
  return true;
}

/** Lists that ask the device would show what was there before. */
async function renewLists() {
  await refreshCodebooks().catch((error) => dprint('Codebooks not refreshed', error));
  announceCodebookChange('THeSetSubj');
}
