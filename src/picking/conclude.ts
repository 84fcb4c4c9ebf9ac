import { finish } from '../documents/concluding/concludeDocument.ts';
import { concludedKinds } from '../documents/concluding/concludedKinds.ts';
import { sendEInvoice } from '../documents/concluding/eInvoice.ts';
import { giveOutSaved } from '../documents/concluding/giveOut.ts';
import { CreateMoveFromAnotherDocumentMutation } from '../documents/createDocument.generated.ts';
import { onRoute } from '../einvoices/issuing/contract.ts';
import { type Route, routeOf } from '../einvoices/issuing/route.ts';
import { defersCertificate } from '../fiscal/missingForBills.ts';
import { reportError } from '../reports/reports.ts';
import { failureText, isUserHandlable } from '../server/failure.ts';
import { handledMutation } from '../server/handled.ts';
import { loaded } from '../server/loaded.ts';
import type { CreateGenericDocumentFromAnotherDtoInput as Input } from '../server/types.generated.ts';
import { currentUser } from '../session/session.ts';
import { submissionIdentity, withIdentity } from '../session/submissionIdentity.ts';
import type { DocumentTypePair, User } from '../session/user.ts';
import { nowMidnight, readDateTime } from '../text/dates.ts';
import { roundToSensible } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showInfo } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { type Loading, loadOrder } from './loadOrder.ts';
import type { OpenPicking } from './openPicking.ts';
import { exceedsStock, isFinished, isOverStock } from './picking.ts';
import type { PickingDraft, PickingLine } from './pickingDraft.ts';

const running = new WeakSet<OpenPicking>();

/** Makes a document of what was picked, once however often it is asked for. `close` closes the page. */
export async function concludePicking(picking: OpenPicking, close: () => void): Promise<void> {
  if (running.has(picking)) return;
  running.add(picking);
  try {
    picking.happen({ type: 'settle' });
    if ((await mayConclude(picking)) && (await send(picking))) close();
  } catch (error) {
    reportError(error);
    await showError(failureText(error));
  } finally {
    running.delete(picking);
  }
}

async function mayConclude({ state, happen }: OpenPicking): Promise<boolean> {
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
  return lines.every(isFinished) || (await confirm(byKey('some_items_quantity_not_reached_continue_anyway'))) === true;
}

/** True: the document exists and its draft is gone. */
async function send(picking: OpenPicking): Promise<boolean> {
  const { state, happen, to, pair } = picking;
  const user = currentUser();
  const identity = submissionIdentity(user?.id, user?.companySettings?.id);
  if (!user || !identity) return refuse(byKey('document_origin_user_mismatch'));
  if (!navigator.onLine) return refuse(byKey('picking_needs_connection'));
  if (state.getState().draft.triedSubmittingGeneric) {
    const loading = await loadOrder(picking);
    if (typeof loading === 'object') return arrived(picking, loading);
    if (loading !== 'loaded') return false;
  }
  const picked = withIdentity(pickedInput(state.getState().draft, pair, new Date()), identity);
  const mayBeEInvoice = defersCertificate(to, user.companySettings);
  const route = mayBeEInvoice ? await withOverlay(() => loaded(() => routeOf(picked))) : undefined;
  if (mayBeEInvoice && !route) return false;
  // Bills of the till have a number and a protective code, which only the editor gives them.
  if (route?.route === 'F1') return refuse(byKey('unknown_document_combination'));
  const input = { ...picked, ...(route && onRoute(route.route)) };
  if (route?.route === 'F2') return issueEInvoice(picking, input, route, user);
  happen({ type: 'tried', input });
  await picking.keep();
  try {
    const { createMoveFromAnotherDocument: saved } = await handledMutation(
      CreateMoveFromAnotherDocumentMutation,
      { dto: input },
      { silentErrorHandling: true },
    );
    if (!saved?.acKey) return refuse(byKey('picking_may_be_saved'));
    await giveOutSaved(await finish({ document: { ...picking, type: to }, kind: concludedKinds.Move }, saved.acKey), to, user);
    return true;
  } catch (failure) {
    if (!isUserHandlable(failure)) return refuse(byKey('picking_may_be_saved'));
    happen({ type: 'tried' });
    return refuse(failureText(failure));
  }
}

async function issueEInvoice({ place, to, happen, keep, close }: OpenPicking, input: Input, route: Route, user: User): Promise<boolean> {
  const note = ({ triedSubmittingGeneric }: { triedSubmittingGeneric?: Input }) => happen({ type: 'tried', input: triedSubmittingGeneric });
  const issued = await sendEInvoice({ uid: place.key, type: to, user, route, note, keep, close }, input);
  if (issued && issued !== 'waits') await giveOutSaved(issued, to, user);
  return !!issued;
}

async function refuse(message: string): Promise<false> {
  await showError(message);
  return false;
}

/**
 * Says that the last try to conclude has succeeded after all. When it is clear which document came of it, that one is given out like any
 * other.
 */
export async function arrived(picking: OpenPicking, { saved }: Extract<Loading, object>): Promise<true> {
  const { to } = picking;
  const user = currentUser();
  const acKey = user && (await withOverlay(() => keyOf(saved, picking, user)).catch(reportError));
  await showInfo(byKey('picked_document_is_saved'));
  if (acKey) await giveOutSaved(await finish({ document: { ...picking, type: to }, kind: concludedKinds.Move }, acKey), to, user);
  else await picking.discard();
  return true;
}

async function keyOf({ printTime, pantheonReceiverAcSubject: receiver }: Input, { to }: OpenPicking, user: User) {
  const triedAt = printTime ? readDateTime(printTime) : new Date();
  const userNumber = user.pantheonUser?.pantheonAnUserId ?? undefined;
  const found = await concludedKinds.Move.find({ docType: to.type ?? '', from: triedAt.toISOString(), userNumber });
  const possible = found.filter(({ time, partners }) => partners.includes(receiver ?? '') && time && readDateTime(time) >= triedAt);
  return possible.length === 1 ? possible[0]?.acKey : undefined;
}

/** What was picked, as it is sent: every line of the order, also those of which nothing was taken. */
export const pickedInput = (draft: PickingDraft, pair: DocumentTypePair | undefined, now: Date): Input => ({
  originPantheonAcKey: draft.ackey,
  items: draft.items?.map((line) => lineInput(line, pair)),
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
  documentDate: nowMidnight().toISOString(),
  uID: draft.uid,
});

/** Where the price may change on the way, the order's own is sent, with what the customer gets off it. */
function lineInput(line: PickingLine, pair: DocumentTypePair | undefined) {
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
  };
}
