import type { THeStock } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';

/** The stages of an order. The app shows finished ones in green, and those that somebody works on in orange. */
export const orderStatuses = [
  { acStatus: '1', acName: 'Otvorena', acFinished: 'F' },
  { acStatus: '2', acName: 'U pripremi', acFinished: 'F' },
  { acStatus: '3', acName: 'Djelomično izvršena', acFinished: 'F' },
  { acStatus: '5', acName: 'Izvršena', acFinished: 'T' },
  { acStatus: '9', acName: 'Otkazana', acFinished: 'T' },
];

/** The quantity that an order line still waits for. */
export function openQuantity(store: Store, line: { acKey: string; anNo: number }): number {
  const ordered = store.row('THeOrderItem', { ...line });
  return Math.max(0, (ordered?.anQty ?? 0) - (ordered?.anQtyDispDoc ?? 0));
}

/** Notes that goods of an order line have gone out, or with a negative quantity that they have come back. */
export function deliverOrderLine(store: Store, line: { acKey: string; anNo: number }, quantity: number) {
  const ordered = store.row('THeOrderItem', { ...line });
  if (!ordered) return;
  const released = Math.min(ordered.anReserved, Math.max(0, quantity));
  store.update('THeOrderItem', line, { anQtyDispDoc: ordered.anQtyDispDoc + quantity, anReserved: ordered.anReserved - released });
  const acWarehouse = store.row('THeOrder', { acKey: line.acKey })?.acWarehouse;
  const stock = released && acWarehouse && store.row('THeStock', { acIdent: ordered.acIdent ?? '', acWarehouse });
  if (stock) reserveStock(store, stock, -released);
  const lines = store.rows('THeOrderItem', { where: { acKey: line.acKey } });
  store.update('THeOrder', { acKey: line.acKey }, { acStatus: progressOf(lines) });
}

/** Notes that more of an article is kept for orders, or less. */
export const reserveStock = (store: Store, { acIdent, acWarehouse, anReserved }: THeStock, more: number) =>
  store.update('THeStock', { acIdent, acWarehouse }, { anReserved: anReserved + more });

function progressOf(lines: { anQty: number; anQtyDispDoc: number }[]) {
  if (lines.every(({ anQty, anQtyDispDoc }) => anQtyDispDoc >= anQty)) return '5';
  return lines.some(({ anQtyDispDoc }) => anQtyDispDoc > 0) ? '3' : '1';
}
