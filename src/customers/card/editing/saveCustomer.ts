import { refreshCodebooks } from '../../../offline/download.ts';
import { dprint } from '../../../reports/log.ts';
import { currentUser } from '../../../session/session.ts';
import { needsOfflineCodebooks } from '../../../session/user.ts';
import { announceCodebookChange } from '../../../storage/erp/codebookEvents.ts';
import { selectAnyArticle } from '../../../storage/erp/codebookRefresh.ts';
import { localData } from '../../../storage/localData.ts';
import { UpdateSubjectMutation } from '../card.generated.ts';
import { tieToAddress } from '../map/place.ts';
import { latestCustomer } from '../useCustomer.ts';
import { changeCustomer } from './changeCustomer.ts';
import { type CustomerData, changesOf, customerInput, dataOf, withSavedData } from './customerData.ts';

/**
 * Saves what the user has changed of a customer; true when it is done. The server takes all data at once: the others are sent as it has them by
 * now, for a colleague may have changed them since the form was filled.
 */
export async function saveCustomer(acSubject: string, start: CustomerData, now: CustomerData): Promise<boolean> {
  const latest = await latestCustomer(acSubject);
  if (!latest) return false;
  const changes = changesOf(start, now);
  const data = { ...dataOf(latest), ...changes };
  if ('acAddress' in changes || 'acPost' in changes) tieToAddress(latest);
  const isDone = await changeCustomer(
    acSubject,
    UpdateSubjectMutation,
    { update: { acSubject, ...customerInput(data) } },
    ({ updateSubject: saved }) => saved && withSavedData(saved, data),
  );
  if (!isDone) return false;
  void renewLists();
  return true;
}

/** Lists ask again: those of the server at once, and those of the device when it has heard of the change. */
async function renewLists() {
  announceCodebookChange('THeSetSubj');
  if (!needsOfflineCodebooks(currentUser())) return;
  try {
    // The first download takes minutes; nobody asked for that here.
    if (!(await selectAnyArticle(localData().db).executeTakeFirst())) return;
    await refreshCodebooks();
    announceCodebookChange('THeSetSubj');
  } catch (error) {
    dprint('Codebooks not refreshed', error);
  }
}
