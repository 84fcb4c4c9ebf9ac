import type { Customer } from '../../customers/customer.ts';
import type {
  THeMoveItemsQuery_tHeMoveItem,
  THeMovesQuery_tHeMove,
  THeOrderItemsQuery_tHeOrderItem,
  THeOrdersQuery_tHeOrder,
  THfWoexItemsQuery_tHfWoexItem,
} from '../../server/types.generated.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import type { Refusal } from '../../text/refusal.ts';
import { sum } from '../../text/round.ts';
import { isSameText, truthy } from '../../text/strings.ts';
import type { ReservedGoods } from '../drafts/draft.ts';
import { packagesInProportion } from '../drafts/draftLine.ts';
import { customerForm } from '../drafts/storedDraft.ts';

// An order made from goods moves, or a goods move made from orders. The editor copies documents of its own kind only, so the source
// documents are turned into that kind first.

type Move = THeMovesQuery_tHeMove;
type Order = THeOrdersQuery_tHeOrder;

/** The customer and warehouse of a new document. The user is asked for those that are missing. */
export interface CopiedHeader {
  /** The customer's code. */
  customer?: string;
  /** The code of the warehouse that issues the goods. */
  warehouse?: string;
  /** The code of the customer whose record says whether pallets need a logistic label. */
  ssccRequirementCustomer?: string;
}

export function moveToOrder(moves: readonly Move[], from: DocumentType, to: DocumentType): CopiedHeader | Refusal {
  const [first] = moves;
  if (!first) return { refusal: 'error_noOrders' };
  const sameReceiver = moves.every(({ acReceiver }) => isSameText(acReceiver, first.acReceiver));
  if (!sameReceiver && !moves.every(({ acPrsn3 }) => isSameText(acPrsn3, first.acPrsn3))) return { refusal: 'error_differentReceivers' };

  const { acReceiverForWarehouse: receiver } = first;
  const ownWarehouse = receiver?.acWarehouse === 'T' ? receiver.acSubject : undefined;
  return {
    customer: first.acReceiver ?? undefined,
    warehouse: [to.acIssuer, ownWarehouse, to.warehouseName, from.acIssuer, from.warehouseName].find(truthy) ?? undefined,
  };
}

export function orderToMove(
  orders: readonly Order[],
  from: DocumentType,
  to: DocumentType,
  pair: DocumentTypePair | undefined,
): CopiedHeader | Refusal {
  const [first] = orders;
  if (!first) return { refusal: 'error_noOrders' };
  const receiver = to.orderAcWarehouseIsCopiedToMoveAcReceiver ? first.acWarehouse : first.acReceiver;
  const sameConsignee = orders.every(({ acConsignee }) => isSameText(acConsignee, first.acConsignee));
  if (!sameConsignee && !orders.every(({ acReceiver }) => isSameText(acReceiver, receiver))) return { refusal: 'error_differentReceivers' };

  const undelivered = pair?.deliveryIsRequired && orders.find(({ acDelivery }) => !truthy(acDelivery));
  if (undelivered) return { refusal: 'error_deliveryRequired_x', values: [undelivered.acKey ?? ''] };

  const issuers = [
    to.orderAcWarehouseIsCopiedToMoveAcIssuer ? first.acWarehouse : undefined,
    to.acIssuer,
    first.warehouse?.acSubject,
    first.acWarehouse,
    to.warehouseName,
    from.acIssuer,
    from.warehouseName,
  ];
  return {
    customer: receiver ?? undefined,
    warehouse: issuers.find(truthy) ?? undefined,
    ssccRequirementCustomer: (truthy(to.subjectFieldForSSCCRequirementCheck) && first.acConsignee) || undefined,
  };
}

/** The fields that each company uses in its own way. Orders and moves spell them differently. */
// biome-ignore format: read them in pairs
const ownFields = {
  move: [
    'acFieldSA', 'acFieldSb', 'acFieldSc', 'acFieldSd', 'acFieldSe', 'acFieldSF', 'acFieldSg', 'acFieldSh', 'acFieldSi', 'acFieldSJ',
    'anFieldNA', 'anFieldNB', 'anFieldNc', 'anFieldNd', 'anFieldNe', 'anFieldNf', 'anFieldNg', 'anFieldNh', 'anFieldNi', 'anFieldNj',
    'adFieldDA', 'adFieldDb', 'adFieldDc', 'adFieldDd',
  ],
  order: [
    'acFieldSa', 'acFieldSb', 'acFieldSc', 'acFieldSd', 'acFieldSe', 'acFieldSf', 'acFieldSg', 'acFieldSh', 'acFieldSi', 'acFieldSj',
    'anFieldNa', 'anFieldNb', 'anFieldNc', 'anFieldNd', 'anFieldNe', 'anFieldNf', 'anFieldNg', 'anFieldNh', 'anFieldNi', 'anFieldNj',
    'adFieldDa', 'adFieldDb', 'adFieldDc', 'adFieldDd',
  ],
} as const satisfies { move: (keyof Move)[]; order: (keyof Order)[] };

const renamed = <T>(source: T, from: readonly (keyof T)[], to: readonly string[]) =>
  Object.fromEntries(from.map((name, index) => [to[index], source[name]]));

/** The head of an order, as far as a goods move has the same. */
export const orderFromMove = (move: Move, to: DocumentType): Partial<Order> => ({
  ...sharedHead(move, to),
  ...renamed(move, ownFields.move, ownFields.order),
});

/** The head of a goods move, as far as an order has the same. */
export const moveFromOrder = (order: Order, to: DocumentType): Partial<Move> => ({
  ...sharedHead(order, to),
  ...renamed(order, ownFields.order, ownFields.move),
});

const sharedHead = (source: Move | Order, to: DocumentType) => ({
  acDocType: to.type,
  acKey: source.acKey,
  acNote: source.acNote,
  anDiscount: source.anDiscount,
  anValue: source.anValue,
  anForPay: source.anForPay,
  acPayMethod: source.acPayMethod,
  acPayMethodNavigation: source.acPayMethodNavigation,
  ...(to.transferAcDoc1WhenCopying && { acDoc1: source.acDoc1, acDoc2: source.acDoc2, adDateDoc2: source.adDateDoc2 }),
  ...(to.transferAdDateDoc1WhenCopying && { adDateDoc1: source.adDateDoc1 }),
});

/** The fields of a line that are copied, from any kind of document. */
export type SourceLine = Pick<
  THeMoveItemsQuery_tHeMoveItem,
  | 'acKey'
  | 'anNo'
  | 'acIdent'
  | 'acName'
  | 'acNote'
  | 'acUm'
  | 'anQty'
  | 'anPackQty'
  | 'anPrice'
  | 'anRebate1'
  | 'anRebate2'
  | 'anRebate3'
  | 'acIdentNavigation'
> &
  Partial<Pick<THeMoveItemsQuery_tHeMoveItem, 'tHeMoveItemSerialNo'>>;

export const linesFromMove = (lines: readonly SourceLine[], pair: DocumentTypePair | undefined): SourceLine[] =>
  lines.map((line) => withQuantity(line, line.anQty, pair?.defaultQuantity));

/** The line with another quantity, or with the preset one, and as many packages as that makes. Goods that come back go on doing so. */
export function withQuantity<Line extends Pick<SourceLine, 'anQty' | 'anPackQty'>>(
  line: Line,
  quantity: number,
  preset?: number | null,
): Line {
  const anQty = preset == null ? quantity : quantity < 0 ? -preset : preset;
  return { ...line, anQty, anPackQty: packagesInProportion(line.anPackQty, line.anQty, anQty) };
}

/** An order's lines, to be copied; where the document type wants it, only what hasn't been dispatched yet. */
export function linesFromOrder<Line extends Pick<THeOrderItemsQuery_tHeOrderItem, 'anQty' | 'anPackQty' | 'anQtyDispDoc'>>(
  lines: readonly Line[],
  pair: Pick<DocumentTypePair, 'defaultQuantity'> | undefined,
  { copyOnlyLeftOverQuantity }: Pick<DocumentType, 'copyOnlyLeftOverQuantity'>,
): Line[] {
  return lines.flatMap((line) => {
    const quantity = copyOnlyLeftOverQuantity ? sum([line.anQty, -line.anQtyDispDoc]) : line.anQty;
    // What is ordered with a minus has one as long as something of it is left.
    if (copyOnlyLeftOverQuantity && quantity * Math.sign(line.anQty) <= 0) return [];
    return withQuantity(line, quantity, pair?.defaultQuantity);
  });
}

/** What lies in stock for an order. */
export const reservedBy = (
  { acWarehouse }: Pick<Order, 'acWarehouse'>,
  lines: readonly Pick<THeOrderItemsQuery_tHeOrderItem, 'acIdent' | 'anReserved'>[],
): ReservedGoods[] =>
  lines.flatMap(({ acIdent, anReserved: quantity }) =>
    acIdent && quantity > 0 ? { article: acIdent.trim(), warehouse: acWarehouse?.trim(), quantity } : [],
  );

/** What delivery notes took from the stock: the invoice takes nothing more. What came back is named too, since it needs no serial numbers either. */
export const deliveredBy = (lines: readonly Pick<SourceLine, 'acIdent' | 'anQty'>[]): ReservedGoods[] =>
  lines.flatMap(({ acIdent, anQty }) => (acIdent ? { article: acIdent.trim(), quantity: Math.max(0, anQty), isTaken: true } : []));

/**
 * The materials of production orders, to be copied: they have neither rebates nor packages. Of an order on which nobody has worked yet, what is
 * planned counts, unless it is taken back.
 */
export function linesFromWoex<Line extends WoexLine>(lines: readonly Line[], { negateValues = false } = {}) {
  const begun = new Set(lines.flatMap(({ acKey, anQty }) => (anQty ? acKey : [])));
  return lines.map((line) => ({
    ...line,
    acName: line.acIdentNavigation?.acName ?? null,
    anQty: (negateValues || begun.has(line.acKey) ? line.anQty : line.anPlanQty) ?? 0,
    anPackQty: 0,
    anPrice: line.anPrice ?? 0,
    anRebate1: 0,
    anRebate2: 0,
    anRebate3: 0,
    tHeMoveItemSerialNo: line.tHfWoexItemSerialNos,
  }));
}

type WoexLine = Pick<THfWoexItemsQuery_tHfWoexItem, 'acKey' | 'anQty' | 'anPlanQty' | 'anPrice' | 'tHfWoexItemSerialNos'> & {
  acIdentNavigation: { acName: string | null } | null;
};

/** A customer of whom nothing but the code is known. */
export const customerWithCode = (acSubject: string): Customer => customerForm.read({ acSubject });
