/*
 * Keeps the stock in step with documents that move goods. moveGoods goes through a document's
 * lines and passes each one that counts to changeStock, once for every party that is a warehouse.
 * Lines of invoices are first traced back through their origins, because goods that left with a
 * delivery note must not leave again. That search reads the lines and links stored at the time, so
 * its answer depends on when it is called as well as on the arguments.
 */
import { sum } from '../../src/text/round.ts';
import type { DocumentType } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';

const movingGoods = new Set<DocumentType['functionality']>([
  'INVOICES',
  'INVOICE_DELIVERY_NOTES',
  'DELIVERY_NOTES',
  'DELIVERY_NOTES_FROM_ORDER',
  'APPROVALS',
  'TRANSFER',
  'WAREHOUSE_RECEIPT',
  'WORK_ORDERS_RECEPTION',
  'WORK_ORDERS_OPERATIVE',
  'BASE_WORK_ORDERS',
]);

/**
 * These types are in movingGoods too: the note itself moves the goods, which is why an invoice
 * made from it doesn't.
 */
const deliveryNotes = new Set<DocumentType['functionality']>(['DELIVERY_NOTES', 'DELIVERY_NOTES_FROM_ORDER']);

/** A line of another document that a new line was made from. */
export interface Source {
  acKey: string;
  anNo: number;
}

/**
 * The serials are booked separately from anQty and aren't checked against it. The origins matter
 * only for invoices.
 */
export interface MovedLine {
  acIdent?: string | null;
  anQty: number;
  serials: { acSerialNo: string | null; anQty: number; adDateDue?: string }[];
  origins: Source[];
}

interface Parties {
  acDocType: string | null;
  acIssuer: string | null;
  acReceiver: string | null;
}

/**
 * Goods leave the issuer and reach the receiver, where these are warehouses of ours; a negative quantity, or a credit note, goes the other way. With
 * the direction -1 all of it is undone.
 */
export function moveGoods(store: Store, { acDocType, acIssuer, acReceiver }: Parties, lines: MovedLine[], direction: 1 | -1 = 1) {
  const functionality = functionalityOf(store, acDocType);
  if (!functionality || !movingGoods.has(functionality)) return;
  const isWarehouse = (acSubject: string | null) => acSubject && store.row('THeSetSubj', { acSubject, acWarehouse: 'T' });
  for (const line of lines) {
    if (functionality === 'INVOICES' && wentWithDeliveryNote(store, line)) continue;
    // Articles of other sets, and lines whose article isn't found, leave the stock as it is.
    if (!store.row('THeSetItem', { acIdent: { eq: line.acIdent }, acSetOfItem: ['100', '300', '800'] })) continue;
    // A transfer of 5 between two warehouses books -5 here and +5 below. For a credit note the
    // issuer gets +5 instead, and the direction -1 turns each sign round.
    if (isWarehouse(acIssuer)) changeStock(store, acIssuer, line, functionality === 'APPROVALS' ? direction : -direction);
    if (isWarehouse(acReceiver)) changeStock(store, acReceiver, line, direction);
  }
}

/** An invoice for goods of a delivery note moves none, nor does one that takes such an invoice back, or is written in its place after that. */
function wentWithDeliveryNote(store: Store, { anQty, origins }: Pick<MovedLine, 'anQty' | 'origins'>): boolean {
  return origins.some((origin) => {
    if (isDeliveryNote(store, origin.acKey)) return true;
    const billed = store.row('THeMoveItem', { ...origin });
    if (!billed) return false;
    // Say a delivery note of 5 was invoiced. A line of -5 made from that invoice has the opposite
    // sign, so the search goes on to the note and nothing moves. A further line of 5 is a new sale
    // while less than 5 has been taken back, and a replacement once all 5 have. The search ends at
    // a line without origins.
    const isNewSale = anQty * billed.anQty > 0 && takenBack(store, origin, billed.anQty) < Math.abs(anQty);
    return !isNewSale && wentWithDeliveryNote(store, { anQty: billed.anQty, origins: originsOf(store, origin.acKey, origin.anNo) });
  });
}

function takenBack(store: Store, { acKey, anNo }: Source, quantity: number): number {
  const made = store.rows('THeLinkMoveItemMoveItem', { where: { acSourceKey: acKey, anSourceNo: anNo } });
  const quantities = made.map((link) => store.row('THeMoveItem', { acKey: link.acKey, anNo: link.anNo })?.anQty ?? 0);
  // Only lines of the opposite sign count: for a quantity of 5, lines of -2, -3 and 5 give 5.
  return Math.abs(sum(quantities.filter((each) => each * quantity < 0)));
}

export const originsOf = (store: Store, acKey: string | null, anNo: number): Source[] =>
  [
    ...store.rows('THeLinkMoveItemOrderItem', { where: { acKey, anNo } }),
    ...store.rows('THeLinkMoveItemMoveItem', { where: { acKey, anNo } }),
  ].map(({ acSourceKey, anSourceNo }) => ({ acKey: acSourceKey ?? '', anNo: anSourceNo ?? 0 }));

const functionalityOf = (store: Store, type: string | null) => store.row('DocumentType', { type: { eq: type } })?.functionality;

function isDeliveryNote(store: Store, acKey: string) {
  // Characters three to six of a key are its document type.
  const functionality = functionalityOf(store, acKey.slice(2, 6));
  return functionality !== undefined && deliveryNotes.has(functionality);
}

function changeStock(store: Store, acWarehouse: string | null, { acIdent, anQty, serials }: MovedLine, direction: number) {
  const place = { acWarehouse, acIdent };
  const stock = store.row('THeStock', place) ?? store.insert('THeStock', place);
  // The row is read afresh for each line, so two lines of one article add up. Nothing stops the
  // stock from going below zero.
  store.update('THeStock', place, { anStock: stock.anStock + direction * anQty });
  for (const { acSerialNo, anQty: pieces, adDateDue } of serials) {
    const piece = { ...place, acSerialNo };
    // The due date is stored only when the serial number first appears in this warehouse; later
    // moves change just the quantity.
    const known = store.row('THeStockSerialNo', piece) ?? store.insert('THeStockSerialNo', { ...piece, adDateDue, acFree: 'T' });
    store.update('THeStockSerialNo', piece, { anStock: known.anStock + direction * pieces });
  }
}
