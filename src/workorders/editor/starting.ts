import { lastKnownPosition } from '../../device/place/position.ts';
import { readableKey } from '../../documents/readableKey.ts';
import { listedIn, namesBefore, type SentKind, type Try } from '../../offline/lostAnswers/earlierTries.ts';
import { areSameNotes, mayBeSameNote } from '../../offline/lostAnswers/notes.ts';
import { type Settled, settleTry } from '../../offline/lostAnswers/settleTry.ts';
import { noteTaken } from '../../offline/lostAnswers/takenRecords.ts';
import { findServer, latestEnd, triedAtAfter } from '../../offline/lostAnswers/tries.ts';
import { reportError } from '../../reports/reports.ts';
import { NoAnswer } from '../../server/failure.ts';
import { changeToldByCaller, handledMutation, handledQuery, unnoticed } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { inThisSession } from '../../server/transport.ts';
import type { THeMoveWorkOrdersPagedQuery_tHeMovePagedParametrizedDto_nodes } from '../../server/types.generated.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { localData } from '../../storage/localData.ts';
import { readDateTime, startOfDay } from '../../text/dates.ts';
import { formatDateTime } from '../../text/format.ts';
import { concat, isAlike } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { canOpen, open, stayingHere } from '../../ui/navigation.tsx';
import { enteredSinceStart, headerEntries, startInput, withKnownTexts } from '../header/header.ts';
import { missingParty } from '../header/parties.ts';
import { THeMoveWorkOrdersPagedQuery } from '../lists.generated.ts';
import { DuplicateWorkOrderMutation, StartWorkOrderMutation } from '../workOrder.generated.ts';
import type { SentStart } from '../workOrderDraft.ts';
import { stateOf } from './draft.ts';
import { reach, sendChange, settle } from './exchange.ts';
import { type OpenWorkOrder, openWorkOrder, type StoredWorkOrder } from './openWorkOrder.ts';
import { checkFields } from './saving.ts';
import { remindIfUnreached } from './toConclude.ts';
import type { WorkOrderState } from './workOrder.ts';

/** Begins the work. From then on the work order lives on the server, and the page loads it from there. */
export async function startWorkOrder(workOrder: OpenWorkOrder): Promise<void> {
  if (!checkFields(workOrder)) return;
  const missing = missingParty(workOrder.now(), workOrder.type);
  if (missing) return void showToast(byKey(missing));
  if (!(await checkNotStarted(workOrder))) return;
  const acKey = await settle(workOrder, () => sendStart(workOrder));
  if (!acKey) return remindIfUnreached(workOrder);
  // What the start has sent is the server's now, and the office may change it.
  workOrder.change((state) => ({ edited: enteredSinceStart(state) }));
  await goOnWith(workOrder, acKey);
}

/** After a start without an answer the user says what came of it, before they choose another customer or start it again. */
export async function checkNotStarted(workOrder: OpenWorkOrder): Promise<boolean> {
  const earlier = await findEarlierStart(workOrder.now(), workOrder);
  if (earlier?.name) await goOnWith(workOrder, earlier.name);
  else if (earlier) workOrder.change({ triedAt: undefined });
  return !!earlier && !earlier.name;
}

/** Keeps the key of the work order that a start has made: whatever happens now, it isn't started a second time. */
async function goOnWith(workOrder: OpenWorkOrder, acKey: string) {
  workOrder.change({ acKey, triedAt: undefined });
  await noteTaken(localData().db, acKey, workOrder.place.key).catch(reportError);
  await workOrder.keep().catch(reportError);
}

async function sendStart(workOrder: OpenWorkOrder): Promise<string | undefined> {
  const { type, place } = workOrder;
  const location = (await inThisSession(lastKnownPosition({ mayAsk: true }))) ?? nowhere;
  const data = startInput(workOrder.now(), { type, location, uID: place.key });
  const known = withKnownTexts({}, headerEntries(workOrder.now()));
  const sent = sentOf(workOrder.now());
  const there = await loaded(async () => ({ thereBefore: await reach(workOrder, () => namesBefore(starts, { ...sent, type })) }));
  if (!there) return;
  workOrder.change({ triedAt: latestEnd(), sentStart: sent, known, ...there });
  try {
    await workOrder.keep();
    await findServer();
    const { startWorkOrder } = await reach(workOrder, () =>
      handledMutation(StartWorkOrderMutation, { data, docType: type.id }, changeToldByCaller),
    );
    if (startWorkOrder?.acKey) return startWorkOrder.acKey;
    throw new NoAnswer(byKey('server_gave_no_key'));
  } catch (failure) {
    const triedAt = triedAtAfter(failure);
    workOrder.change({ triedAt });
    await (triedAt && failure instanceof NoAnswer ? showError(byKey('work_order_may_be_started')) : tellFailure(failure));
  }
}

/** The place that is sent by a device that doesn't know where it is. */
export const nowhere = { longitude: 0, latitude: 0 };

const sentOf = ({ selectedCustomer, selectedBearer, edited }: WorkOrderState): SentStart => ({
  time: new Date().toISOString(),
  customer: selectedCustomer?.acSubject?.trim(),
  bearer: selectedBearer?.acCostDrv?.trim(),
  note: edited.note?.trim(),
});

/** What came of a start that got no answer: the key of its work order, or that there is none. */
async function findEarlierStart(state: WorkOrderState, { type, place }: { type: DocumentType; place: { key: string } }) {
  const { triedAt, thereBefore: before, sentStart = { ...sentOf(state), time: triedAt } } = state;
  if (!triedAt) return {} satisfies Settled;
  return settleTry(starts, { id: place.key, sent: { ...sentStart, type }, triedAt, before });
}

type ListedWorkOrder = THeMoveWorkOrdersPagedQuery_tHeMovePagedParametrizedDto_nodes;

/** The user's work orders of this type that were begun around today: a device's clock may be wrong. */
const starts: SentKind<SentStart & { type: DocumentType }, ListedWorkOrder> = {
  async list({ type, time }, cursor) {
    const day = time ? readDateTime(time) : new Date();
    const variables = {
      docTypes: [type.type],
      anUserId: currentUser()?.pantheonUser?.pantheonAnUserId,
      fromDate: startOfDay(day, -1).toISOString(),
      toDate: startOfDay(day, 2).toISOString(),
      cursor,
      first: 100,
    };
    return listedIn((await handledQuery(THeMoveWorkOrdersPagedQuery, variables, unnoticed)).tHeMovePagedParametrizedDto);
  },
  nameOf: ({ acKey }) => acKey ?? '',
  compare({ acIssuer, acPrsn3, acFieldSA, acNote }, { customer, bearer, note }) {
    const isForThem = customer ? isAlike(customer, acPrsn3) || isAlike(customer, acIssuer) : isAlike(bearer, acFieldSA);
    if (!isForThem) return 'none';
    return mayBeSameNote(acNote, note) ? 'whole' : 'partly';
  },
  isCloser: ({ acNote }, { note }) => areSameNotes(acNote, note),
  describe: ({ acKey, adTimeIns, acPrsn3, acFieldSA, acNote }) => ({
    title: readableKey(acKey),
    text: concat([acPrsn3, acFieldSA, formatDateTime(adTimeIns), acNote], ' · '),
  }),
};

/** Copies whose making got no answer, by the keys of their work orders. */
const copies = new Map<string, Try<SentStart & { type: DocumentType }>>();

/** Copies a work order, and answers the key of the copy. One that an earlier try has made isn't made a second time. */
export async function copyOnce(workOrder: OpenWorkOrder): Promise<string | undefined> {
  const { type } = workOrder;
  const { acKey = '', loadedWorkOrder } = workOrder.now();
  const { acPrsn3, acFieldSA, acNote } = loadedWorkOrder?.workMove ?? {};
  const known = copies.get(acKey);
  const earlier: Settled | undefined = known ? await settleTry(starts, known) : {};
  if (earlier) copies.delete(acKey);
  if (!earlier || earlier.name) return earlier?.name;
  const sent = { type, time: new Date().toISOString(), customer: acPrsn3?.trim(), bearer: acFieldSA?.trim(), note: acNote?.trim() };
  const there = await loaded(async () => ({ before: await namesBefore(starts, sent) }));
  if (!there) return;
  const send = async () => {
    try {
      return await handledMutation(DuplicateWorkOrderMutation, { cKey: acKey }, changeToldByCaller);
    } catch (failure) {
      const triedAt = triedAtAfter(failure);
      if (triedAt) copies.set(acKey, { id: `copy of ${acKey}`, sent, triedAt, ...there });
      throw failure;
    }
  };
  return (await sendChange(workOrder, send, byKey('work_order_may_be_copied')))?.duplicateWorkOrder?.acKey ?? undefined;
}

/** Goes on with one that was kept. When the server may have it already, the user settles that first. */
export async function resumeWorkOrder(stored: StoredWorkOrder, type: DocumentType, leave: () => void): Promise<void> {
  const isHere = stayingHere();
  const state = stateOf(stored.draft, type);
  const isUnsettled = state.triedAt && !state.acKey;
  const earlier: Settled | undefined = isUnsettled ? await findEarlierStart(state, { type, place: { key: stored.key } }) : {};
  if (!earlier || !(await canOpen('workOrder')) || !isHere()) return;
  const workOrder = openWorkOrder({ type, stored });
  if (earlier.name) await goOnWith(workOrder, earlier.name);
  else if (isUnsettled) workOrder.change({ triedAt: undefined });
  leave();
  await open('workOrder', { type, workOrder });
}
