import { objectionToCurrency } from '../documents/copying/foreignCurrency.ts';
import { readableKey } from '../documents/readableKey.ts';
import { routeOf } from '../einvoices/issuing/route.ts';
import { defersCertificate } from '../fiscal/missingForBills.ts';
import { hasRest } from '../orders/hasEnded.ts';
import { SingleTHeOrderQuery } from '../orders/orders.generated.ts';
import { dprint } from '../reports/log.ts';
import { failureText } from '../server/failure.ts';
import { handledQuery, toldByCaller } from '../server/handled.ts';
import type { CreateGenericDocumentFromAnotherDtoInput } from '../server/types.generated.ts';
import { currentUser } from '../session/session.ts';
import { truthy } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showInfo } from '../ui/dialogs/messages.tsx';
import { lookBack } from './lastTry.ts';
import type { OpenPicking } from './openPicking.ts';
import type { PickedOrder } from './orderLines.ts';
import { PickingOrderQuery } from './picking.generated.ts';
import { claim } from './reservation.ts';

/** The last conclusion, which got no answer, has succeeded, and has left the picking. */
export interface Booked {
  booked: CreateGenericDocumentFromAnotherDtoInput;
  /** The key of its document, when it is clear which one that is. */
  acKey?: string;
  /** The order is still reserved for the user. */
  isOurs: boolean;
}

/**
 * The result of loading the order. "overtaken": less of it is open than was picked. "taken": somebody else picks it by now. "unclear": nobody
 * knows yet what came of the last conclusion, which got no answer.
 */
export type Loading = 'loaded' | 'overtaken' | 'failed' | 'refused' | 'taken' | 'unclear' | Booked;

/** Takes over what the order says now, and reserves it once more. The user knows why when it doesn't. */
export async function loadOrder(picking: OpenPicking, movesOn?: boolean): Promise<Loading> {
  const { acKey, to, state, happen } = picking;
  // The loading before this one may have ended it.
  if (!picking.isOpen()) return 'failed';
  happen({ type: 'loading' });
  try {
    const { isOurs, order, lines, ...warehouses } = await askForOrder(picking);
    // The worker has left.
    if (!picking.isOpen()) return 'failed';
    const { draft } = state.getState();
    if (!order || !lines || isOurs instanceof Error) {
      const isGone = !order && !(isOurs instanceof Error);
      void showError(isOurs instanceof Error ? failureText(isOurs) : byKey(isGone ? 'order_was_deleted' : 'document_not_loaded_try_again'));
      return isGone && !draft.items ? 'refused' : markFailed(picking);
    }
    const objection = await objectionTo(order, picking);
    if (objection) {
      void showError(objection);
      return 'refused';
    }
    const { triedSubmittingGeneric: tried } = draft;
    const last = tried && (await lookBack(tried, draft, lines, to));
    if (!isOurs && !last?.isSaved) {
      await showInfo(byKey('order_taken_picking_stays'));
      return markFailed(picking, 'taken');
    }
    const loaded = { order, lines, ...warehouses };
    if (last) {
      const end = last.isSaved ? last : await last.settle();
      if (!end) return markFailed(picking, 'unclear');
      if (!picking.isOpen()) return 'failed';
      if (end !== 'notSaved') {
        await picking.goOnWithout(tried, loaded, { name: end.acKey, isChosen: end.isChosen });
        return { booked: tried, acKey: end.acKey, isOurs };
      }
      happen({ type: 'tried' });
      // The worker may have thought about it for long.
      return loadOrder(picking, movesOn);
    }
    if (!picking.isOpen()) return 'failed';
    const question = byKey('order_x_is_ended_pick_anyway', readableKey(acKey));
    if (hasRest(order, lines) && !draft.isEnded && !(await confirm(question))) return draft.items ? markFailed(picking) : 'refused';
    const effects = happen({ type: 'loaded', loaded, movesOn });
    return effects.some(({ type }) => type === 'overtaken') ? 'overtaken' : 'loaded';
  } catch (failure) {
    // The user has read what the server failed in.
    dprint('The order was not loaded', failure);
    return markFailed(picking);
  }
}

/** The order with its lines, and whether it is reserved for the user. */
async function askForOrder(picking: OpenPicking) {
  const { acKey, from, to, state } = picking;
  const claiming = claim(picking, toldByCaller).catch((failure: Error) => failure);
  const { singleTHeOrder: found } = await handledQuery(SingleTHeOrderQuery, { acKey });
  const isOurs = await claiming;
  const ofOrder = found?.warehouse?.acSubject;
  const warehouse = [to.acIssuer, ofOrder, to.warehouseName].find(truthy);
  const receivingWarehouse = [to.acReceiver, ofOrder, to.warehouseName].find(truthy);
  const { modifierChar: scannedModifierChar } = state.getState().draft;
  const { singleTHeOrder: order, tHeOrderItem: lines } = await handledQuery(PickingOrderQuery, { acKey, warehouse, scannedModifierChar });
  dprint(`Picking from ${from.id} to ${to.id}: ${lines?.length} lines, delivery ${order?.acDelivery}`);
  return { isOurs, order, lines, warehouse, receivingWarehouse };
}

/** Why this document can't be made of the order by picking. */
async function objectionTo(order: PickedOrder, picking: OpenPicking): Promise<string | undefined> {
  const { pair, state } = picking;
  if (pair?.deliveryIsRequired && !truthy(order.acDelivery))
    return byKey('picking_order_not_possible_deliveryMethodNotSet_x', readableKey(order.acKey));
  // Only such a pair sends the order's prices.
  const foreign = pair?.adminAllowChangingItemPrice && objectionToCurrency(order, currentUser()?.companySettings);
  if (foreign) return byKey(foreign.refusal, ...(foreign.values ?? []));
  if (!state.getState().draft.items && (await needsTill(picking, order))) return byKey('picked_bill_needs_the_till');
}

/** Whether it would become a bill with the till's own code, which only the editor gives. If the server can't say so now, it is asked again at the end. */
async function needsTill({ to, pair, state }: OpenPicking, order: PickedOrder): Promise<boolean> {
  if (!defersCertificate(to, currentUser()?.companySettings)) return false;
  const { uid: uID } = state.getState().draft;
  const { acKey: originPantheonAcKey, acReceiver: pantheonReceiverAcSubject, acPayMethod: pantheonAcPayMethod } = order;
  const bill = { documentType: to.id, documentPair: pair?.id, originPantheonAcKey, pantheonReceiverAcSubject, pantheonAcPayMethod, uID };
  const route = await routeOf(bill).catch((failure) => dprint('The way of the invoice is not known yet', failure));
  return route?.route === 'F1';
}

function markFailed({ happen }: OpenPicking, loading: 'failed' | 'taken' | 'unclear' = 'failed') {
  happen({ type: 'loadFailed' });
  return loading;
}
