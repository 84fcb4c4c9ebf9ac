/*
 * Turns one order into the two forms in which the user sees it: a card within a list, and a sheet
 * once it is opened. Both look up the document type that belongs to the order, which gives some of
 * the labels and figures, while most switches come from the settings of the list. Nothing is
 * loaded or changed here, so the same order and list settings decide what is shown.
 */
import type { Card, DocumentSheet } from '../documents/lists/kind.ts';
import { type Listing, typeOf } from '../documents/lists/listing.ts';
import { linkedDocuments, nameWithCode } from '../documents/lists/parts.ts';
import { sumFigure, valueFigures } from '../documents/lists/pricedLines.ts';
import type { THeOrderPagedQuery_tHeOrderPagedParametrizedDto_nodes } from '../server/types.generated.ts';
import { formatDate, formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { hasEnded } from './hasEnded.ts';
import { orderStatuses } from './orderFilters.ts';

export type Order = THeOrderPagedQuery_tHeOrderPagedParametrizedDto_nodes;

/** An order in the list. */
export function orderCard(order: Order, list: Listing): Card {
  const { settings, to, isHistory } = list;
  const type = typeOf(order, list);
  const { acReceiverNavigation, acConsigneeNavigation, acStatusNavigation, acDeliveryNavigation } = order;
  // Trimmed here because the two codes are compared below: 'K1 ' and 'K1' are one customer, whose
  // second figure then stays empty.
  const [receiver, consignee] = [order.acReceiver?.trim() ?? '', order.acConsignee?.trim() ?? ''];
  const statuses = orderStatuses(settings).length;
  // One to three configured statuses hide the figure. None at all means that the list is not
  // narrowed by status, so it is shown, as it is with four or more.
  const showsStatus = statuses === 0 || statuses > 3;
  const showsDelivery = settings.showAcDeliveryMobileFilterOnDocumentList || settings.showAcDeliveryOnDocumentList;
  const showsAmount = !settings.useDeadlineDateOnOverview && !settings.articleDontShowPriceAnyWhere;
  // A note is hidden only while orders are being chosen for another document; a history shows it
  // whatever the setting says.
  const hidesNote = !!to && !isHistory && settings.hideNoteInNonHistoricalView;
  return {
    date: formatDate(settings.useDeadlineDateOnOverview ? order.adDeliveryDate : order.adDate),
    figures: [
      { label: type.acReceiverName?.trim() || byKey('recipient'), value: nameWithCode(acReceiverNavigation?.acName2, receiver) },
      {
        label: type.acName3?.trim() || byKey('customer'),
        value: consignee === receiver ? '' : nameWithCode(acConsigneeNavigation?.acName2, consignee),
      },
      { label: byKey('status'), value: showsStatus ? nameWithCode(acStatusNavigation?.acName, order.acStatus) : '' },
      { label: byKey('delivery'), value: showsDelivery ? nameWithCode(acDeliveryNavigation?.acName, order.acDelivery) : '' },
    ],
    amount: showsAmount ? { label: `${byKey('total')} ${order.acCurrency ?? ''}`, value: formatNumber(order.anForPay) } : undefined,
    references: settings.showDoc12AndTheirDatesOnDocumentList ? linkedDocuments(order, settings) : undefined,
    notes: hidesNote ? [] : [order.acNote],
    state: stateOf(order),
  };
}

/** New orders stand out in nothing, finished ones are done, and all others wait for somebody. */
function stateOf(order: Order): Card['state'] {
  // This comes first, so an ended order counts as done whatever its status code is.
  if (hasEnded(order)) return 'succeeded';
  // An order without a status is not '1' either, and so gets the warning.
  return order.acStatus?.trim() === '1' ? undefined : 'warning';
}

/** An order opened from its list. */
export function orderSheet(order: Order, list: Listing): DocumentSheet {
  const showsPrices = !list.settings.articleDontShowPriceAnyWhere;
  // Asked of the order's own type, not of the list's settings. An order without a deadline gets no
  // such figure, even if its type wants one.
  const hasDeadline = typeOf(order, list).useDeadlineDateOnOverview && order.adDeliveryDate;
  return {
    title: nameWithCode(order.acReceiverNavigation?.acName2, order.acReceiver),
    figures: [
      [{ label: byKey('date'), value: formatDate(order.adDate) }, ...(showsPrices ? valueFigures(order, typeOf(order, list)) : [])],
      [
        ...(hasDeadline ? [{ label: byKey('delivery_deadline'), value: formatDate(order.adDeliveryDate) }] : []),
        ...(showsPrices ? [sumFigure(order, typeOf(order, list))] : []),
      ],
    ],
    notes: [order.acNote, order.acDoc2],
  };
}
