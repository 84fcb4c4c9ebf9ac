import { showInLists } from '../../showInLists.ts';
import { UpdateSubjectMutation } from '../card.generated.ts';
import { tieToAddress } from '../map/place.ts';
import { knownCustomer, latestCustomer } from '../useCustomer.ts';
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
  if (isDone) void showInLists(knownCustomer(acSubject) ?? latest);
  return isDone;
}
