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

const deliveryNotes = new Set<DocumentType['functionality']>(['DELIVERY_NOTES', 'DELIVERY_NOTES_FROM_ORDER']);

export interface MovedLine {
  acIdent?: string | null;
  anQty: number;
  serials: { acSerialNo: string | null; anQty: number; adDateDue?: string }[];
  /** Keys of the documents that the line was made from. */
  sources: string[];
}

interface Parties {
  acDocType: string | null;
  acIssuer: string | null;
  acReceiver: string | null;
}

/** Goods leave the issuer and reach the receiver, where these are warehouses of ours; a negative quantity, or a credit note, goes the other way. */
export function moveGoods(store: Store, { acDocType, acIssuer, acReceiver }: Parties, lines: MovedLine[]) {
  const functionality = functionalityOf(store, acDocType);
  if (!functionality || !movingGoods.has(functionality)) return;
  const isWarehouse = (acSubject: string | null) => acSubject && store.row('THeSetSubj', { acSubject, acWarehouse: 'T' });
  for (const line of lines) {
    // An invoice for goods that went out with a delivery note takes nothing from the warehouse.
    const hasLeft = functionality === 'INVOICES' && line.sources.some((acKey) => isDeliveryNote(store, acKey));
    if (hasLeft || !store.row('THeSetItem', { acIdent: { eq: line.acIdent }, acSetOfItem: ['100', '300', '800'] })) continue;
    if (isWarehouse(acIssuer)) changeStock(store, acIssuer, line, functionality === 'APPROVALS' ? 1 : -1);
    if (isWarehouse(acReceiver)) changeStock(store, acReceiver, line, 1);
  }
}

const functionalityOf = (store: Store, type: string | null) => store.row('DocumentType', { type: { eq: type } })?.functionality;

function isDeliveryNote(store: Store, acKey: string) {
  const functionality = functionalityOf(store, acKey.slice(2, 6));
  return functionality !== undefined && deliveryNotes.has(functionality);
}

function changeStock(store: Store, acWarehouse: string | null, { acIdent, anQty, serials }: MovedLine, direction: 1 | -1) {
  const place = { acWarehouse, acIdent };
  const stock = store.row('THeStock', place) ?? store.insert('THeStock', place);
  store.update('THeStock', place, { anStock: stock.anStock + direction * anQty });
  for (const { acSerialNo, anQty: pieces, adDateDue } of serials) {
    const piece = { ...place, acSerialNo };
    const known = store.row('THeStockSerialNo', piece) ?? store.insert('THeStockSerialNo', { ...piece, adDateDue, acFree: 'T' });
    store.update('THeStockSerialNo', piece, { anStock: known.anStock + direction * pieces });
  }
}
