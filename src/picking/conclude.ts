import { finish, forgetDraft, savedInTime } from '../documents/concluding/concludeDocument.ts';
import { concludedKinds, saveMove } from '../documents/concluding/concludedKinds.ts';
import { sendEInvoice } from '../documents/concluding/eInvoice.ts';
import { fetchSaved } from '../documents/concluding/fetchSaved.ts';
import { giveOutSaved } from '../documents/concluding/giveOut.ts';
import { serialInputs } from '../documents/concluding/lineInputs.ts';
import { onRoute } from '../einvoices/issuing/contract.ts';
import { type Route, routeOf } from '../einvoices/issuing/route.ts';
import { fiscalDay } from '../fiscal/fiscalTime.ts';
import { defersCertificate } from '../fiscal/missingForBills.ts';
import { sentMoves } from '../offline/lostAnswers/arrivedDocuments.ts';
import { namesBefore } from '../offline/lostAnswers/earlierTries.ts';
import { latestEnd, triedAtAfter } from '../offline/lostAnswers/tries.ts';
import { reportError } from '../reports/reports.ts';
import { isSilence, NoAnswer } from '../server/failure.ts';
import { loaded } from '../server/loaded.ts';
import { tellFailure } from '../server/tellFailure.ts';
import type { CreateGenericDocumentFromAnotherDtoInput as Input } from '../server/types.generated.ts';
import { currentUser } from '../session/session.ts';
import { submissionIdentity, withIdentity } from '../session/submissionIdentity.ts';
import type { DocumentType, DocumentTypePair, User } from '../session/user.ts';
import { noteToConclude } from '../storage/drafts/toConclude.ts';
import { inUtc } from '../text/companyDays.ts';
import { writeDay } from '../text/dates.ts';
import { roundToSensible } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showInfo } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { type Booked, loadOrder } from './loadOrder.ts';
import { settleSerials } from './missingSerials.ts';
import { doneQuestion, type OpenPicking, pickedText } from './openPicking.ts';
import { exceedsStock, hasUntoldExcess, isFinished, isOverStock, isPicked } from './picking.ts';
import type { PickingDraft, PickingLine } from './pickingDraft.ts';
import { giveUp } from './pickOrder.ts';
import { receivedLine } from './receivedSerials.ts';
import { letGo } from './reservation.ts';

/**
 * Makes a document of what was picked, once however often it is asked for. After that the picking is closed, unless something is left in it. All
 * questions are about the order as it is now.
 */
export async function concludePicking(picking: OpenPicking): Promise<void> {
  const { state, happen } = picking;
  if (state.getState().isEnding) return;
  happen({ type: 'end' });
  try {
    if (!navigator.onLine) {
      await noteToConclude(picking.place);
      await showError(byKey('picking_needs_connection'));
    } else if ((await refresh(picking)) && (await mayConclude(picking))) await send(picking);
  } catch (error) {
    reportError(error);
    if (isSilence(error)) await noteToConclude(picking.place);
    await tellFailure(error);
  } finally {
    happen({ type: 'goOn' });
  }
}

async function mayConclude(picking: OpenPicking): Promise<boolean> {
  const lines = () => picking.state.getState().draft.items;
  const before = lines();
  if (!(await hasGoods(picking)) || !(await mayExceed(picking)) || !(await settleSerials(picking))) return false;
  // While serial numbers were entered, the order may have changed.
  return (lines() === before || (await refresh(picking))) && mayLeaveRest(picking);
}

/** Whether its document would have goods, and no more of them than there are. Otherwise the worker knows why. */
async function hasGoods({ state, happen }: OpenPicking): Promise<boolean> {
  const lines = state.getState().draft.items ?? [];
  const tooMany = lines.filter(exceedsStock);
  if (tooMany.some(isOverStock)) {
    const chosen = await showOptionPicker(byKey('error'), tooMany, ({ name }) => name, {
      text: byKey('some_items_have_quantity_greater_than_available'),
      mapToSubtitle: ({ code }) => code,
      isInError: isOverStock,
    });
    if (chosen) happen({ type: 'focus', id: chosen.id });
    return false;
  }
  if (!lines.some(({ confirmed }) => confirmed)) {
    await showError(byKey('scan_or_confirm_at_least_one_item'));
    return false;
  }
  if (!lines.some(isPicked)) {
    await showError(byKey('nothing_was_picked'));
    return false;
  }
  return true;
}

async function mayExceed({ state, happen }: OpenPicking): Promise<boolean> {
  for (const line of state.getState().draft.items?.filter(hasUntoldExcess) ?? []) {
    happen({ type: 'focus', id: line.id });
    const isDone = (await confirm(doneQuestion(line))) === true;
    happen({ type: 'answer', id: line.id, isDone });
    if (!isDone) return false;
  }
  return true;
}

async function mayLeaveRest({ state }: OpenPicking): Promise<boolean> {
  const missing = state.getState().draft.items?.filter((line) => !isFinished(line)) ?? [];
  const raised = missing.filter(({ isRaised }) => isRaised).map((line) => pickedText(line));
  const question = byKey('some_items_quantity_not_reached_continue_anyway');
  const told = raised.length ? [byKey('order_was_raised', raised.join('\n')), question] : [question];
  return !missing.length || (await confirm(told.join('\n\n'))) === true;
}

async function send(picking: OpenPicking): Promise<void> {
  const { state, happen, to, pair } = picking;
  const user = currentUser();
  const identity = submissionIdentity(user?.id, user?.companySettings?.id);
  if (!user || !identity) return showError(byKey('document_origin_user_mismatch'));
  const picked = withIdentity(pickedInput(state.getState().draft, pair, new Date()), identity);
  const mayBeEInvoice = defersCertificate(to, user.companySettings);
  const route = mayBeEInvoice ? await withOverlay(() => loaded(() => routeOf(picked))) : undefined;
  if (mayBeEInvoice && !route) return;
  // Bills of the till have a number and a protective code, which only the editor gives them.
  if (route?.route === 'F1') return showError(byKey('picked_bill_needs_the_till'));
  const input = { ...picked, ...(route && onRoute(route.route)) };
  if (route?.route === 'F2') return issueEInvoice(picking, input, route, user);
  const thereBefore = await whatIsThere(input, to);
  happen({ type: 'tried', input, lastTryEndedAt: latestEnd(), thereBefore });
  const answer = await picking
    .keep()
    .then(() => savedInTime(picking.place, () => saveMove(input)))
    .catch((failure: Error) => failure);
  if (answer instanceof Error) {
    const triedAt = triedAtAfter(answer);
    if (isSilence(answer)) await noteToConclude(picking.place);
    happen({ type: 'tried', input: triedAt ? input : undefined, lastTryEndedAt: triedAt });
    return triedAt && answer instanceof NoAnswer ? showError(byKey('picking_may_be_saved')) : tellFailure(answer);
  }
  await giveOutSaved(await finish({ document: { ...picking, type: to }, kind: concludedKinds.Move }, answer), to, user);
}

const whatIsThere = (input: Input, { type }: DocumentType) => withOverlay(() => namesBefore(sentMoves, { docType: type ?? '', input }));

async function issueEInvoice({ place, to, happen, keep, close }: OpenPicking, input: Input, route: Route, user: User): Promise<void> {
  const note = ({ triedSubmittingGeneric }: { triedSubmittingGeneric?: Input }) => happen({ type: 'tried', input: triedSubmittingGeneric });
  const issued = await sendEInvoice({ uid: place.key, type: to, user, route, note, keep, close }, input);
  if (issued && issued !== 'waits') await giveOutSaved(issued, to, user);
}

/**
 * Takes over the order as it is now. False: what was picked can't be sent like that, and the user knows why. The picking may be closed then: the order
 * can't be picked any more, or not by this user.
 */
export const refresh = (picking: OpenPicking, movesOn?: boolean): Promise<boolean> =>
  picking.inTurn(async () => {
    const loading = await loadOrder(picking, movesOn);
    if (loading === 'refused') await giveUp(picking);
    if (loading === 'taken') await picking.close();
    if (typeof loading === 'object') await finishBooked(picking, loading);
    return loading === 'loaded';
  });

/** When nothing was picked since the document that was saved after all, that is the end of the picking. */
async function finishBooked(picking: OpenPicking, booked: Booked): Promise<void> {
  const { isOurs } = booked;
  const isOver = !isLeft(picking);
  // From here on it takes no more: a scan that came before the server's next answer would get lost.
  if (isOver) await forgetDraft(picking);
  const release = isOver && isOurs ? letGo(picking) : undefined;
  await giveOutBooked(picking, booked);
  // Somebody who opens the order again, perhaps this worker, reserves it after that.
  await withOverlay(async () => release);
  if (isOver || isOurs) return;
  await picking.close();
  await showInfo(byKey('order_taken_picking_stays'));
}

const isLeft = ({ state }: OpenPicking) => !!state.getState().draft.items?.some(isPicked);

/** Says that there is a document. When it is clear which one, it is given out like any other. */
export async function giveOutBooked(picking: OpenPicking, { acKey }: Booked): Promise<void> {
  const { to } = picking;
  const user = currentUser();
  if (isLeft(picking)) await showInfo(byKey('picked_document_is_saved_rest_stays'));
  else if (!acKey) await showInfo(byKey('picked_document_is_saved'));
  if (acKey && user) await giveOutSaved(await fetchSaved(to, concludedKinds.Move, acKey), to, user);
}

/** The picking as it is sent: every line of the order, also those of which nothing was taken. */
export const pickedInput = (draft: PickingDraft, pair: DocumentTypePair | undefined, now: Date): Input => ({
  originPantheonAcKey: draft.ackey,
  items: draft.items?.map((line) => lineInput(line, pair, now)),
  note: draft.note ?? '',
  pantheonReceiverAcSubject: draft.receiver ?? '',
  pantheonPayerAcSubject: draft.consignee ?? '',
  documentType: draft.docId ?? 0,
  documentPair: draft.pairId,
  pantheonAcDelivery: draft.acDelivery,
  pantheonAcPayMethod: draft.acPayMethod,
  deliveryDeadlineDays: draft.deadlineDays ?? -1,
  printTime: now.toISOString(),
  pantheonAcWarehouse: draft.warehouse ?? '',
  documentDate: inUtc(writeDay(fiscalDay(now))),
  uID: draft.uid,
});

/** A picked line as it is sent. Pairs that let people change prices send the order's price and rebates; otherwise the server sets them. */
function lineInput(line: PickingLine, pair: DocumentTypePair | undefined, now: Date) {
  const received = receivedLine(line);
  const keepsPrice = !!pair?.adminAllowChangingItemPrice;
  return {
    originPantheonAnNo: line.id,
    quantity: roundToSensible(line.totalScanned),
    rebate1: keepsPrice ? line.originalRebate1 : 0,
    rebate2: keepsPrice ? line.originalRebate2 : 0,
    rebate3: keepsPrice ? line.originalRebate3 : 0,
    pantheonAcIdent: line.code,
    note: line.originalNote ?? '',
    price: keepsPrice ? line.originalPrice : 0,
    packQuantity: 0,
    serialNumbers: received?.serials.serials.length ? serialInputs(received, now) : undefined,
  };
}
