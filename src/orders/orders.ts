/*
 * Gathers into one object all that the shared document lists need for orders: the query for rows,
 * limits, filters, sort fields, the views of an order and the actions on it. Filters and views are
 * defined in their own modules and only connected here. An order's lines are not part of the paged
 * rows; they are asked for separately, one order at a time.
 */
import { concludedKinds } from '../documents/concluding/concludedKinds.ts';
import { again, copies, printReceipt } from '../documents/lists/actions.ts';
import type { DocumentKind, SavedLine } from '../documents/lists/kind.ts';
import { type Listing, startOrder, typeOf } from '../documents/lists/listing.ts';
import { openPdf } from '../documents/lists/papers.ts';
import { pricedLines } from '../documents/lists/pricedLines.ts';
import { handledMutation } from '../server/handled.ts';
import { serverRows } from '../server/rows.ts';
import type { THeOrderPagedQueryVariables, THeOrderPagedSortField } from '../server/types.generated.ts';
import { askForScreen } from '../server/useAnswer.ts';
import { type Order, orderCard, orderSheet } from './orderCard.ts';
import { type OrderFilters, orderFilters, orderLimits, orderSortFields } from './orderFilters.ts';
import { THeOrderItemsQuery } from './orderLines.generated.ts';
import { RemoveTHeOrderItemMutation, THeOrderPagedQuery } from './orders.generated.ts';

/**
 * The same function serves the PDF, the receipt and the kind itself, so they all get an order in
 * the same way.
 */
const { fetch } = concludedKinds.Order;

/** Orders of customers, and those to suppliers. */
export const orders: DocumentKind<Order, OrderFilters, THeOrderPagedQueryVariables, THeOrderPagedSortField> = {
  rows: (variables) => serverRows(THeOrderPagedQuery, variables),
  limits: orderLimits,
  filters: orderFilters,
  // Without the mobile delivery filter, the list asks for nothing beforehand.
  askedFirst: ({ settings }) => (settings.showAcDeliveryMobileFilterOnDocumentList ? ['acDelivery', 'scannedModifierChar'] : []),
  sortFields: orderSortFields,
  order: (list) => startOrder(list, 'Order'),
  modifierChar: ({ scannedModifierChar }) => scannedModifierChar,
  card: orderCard,
  sheet: orderSheet,
  lines,
  removeLine: (variables) => handledMutation(RemoveTHeOrderItemMutation, variables, { mustBeDone: true }),
  // The two helpers return lists, which are spread so that their actions stand beside the single
  // ones, in this order.
  actions: (order, list) => [
    openPdf(order, list, fetch),
    printReceipt(order, list, fetch),
    ...again(order, list, ['cancel_document', 'modify_document', 'repeat_document']),
    ...copies(order, list, { verb: 'create' }),
  ],
  fetch,
  printAll: { button: 'order_list_print_all_button', file: 'orders.pdf' },
};

/**
 * Decimal places and warehouse are those of the order's own type, as a list can hold orders of
 * several types.
 */
async function lines(order: Order, list: Listing): Promise<SavedLine[]> {
  const { warehouseName, quantityDecimalPlaces } = typeOf(order, list);
  // The query takes a list of keys, and here it gets just one. Missing values become empty
  // strings, because both variables are sent as strings.
  const { tHeOrderItem } = await askForScreen(THeOrderItemsQuery, { ackeys: [order.acKey ?? ''], warehouse: warehouseName ?? '' });
  const places = { replacement: 'T_HE_ORDER_LIST_ITEM_REPLACEMENT', afterPrice: 'T_HE_ORDER_LIST_ITEM_AFTER_PRICE' } as const;
  return pricedLines(tHeOrderItem, list, places, {
    type: { isRetail: false, quantityDecimalPlaces },
    currency: order.acCurrency,
    // One discount is enough: an order with anDiscount 0 and lines with rebates of 0 and 5 has a
    // rebate. A negative one counts too.
    hasRebate: (orderLines) => order.anDiscount !== 0 || orderLines.some(({ anRebate }) => anRebate !== 0),
  });
}
