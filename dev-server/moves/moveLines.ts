import { roundToCents, sum } from '../../src/text/round.ts';
import { agreedPrice } from '../articles/agreedPrice.ts';
import { refuse } from '../core/domain.ts';
import type {
  CreateGenericDocumentFromAnotherDtoInput,
  CreateGenericDocumentFromAnotherItemDtoInput,
  THeMove,
  THeMoveItem,
  THeSetItem,
} from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { documentAmounts, type LineTerms, lineAmounts } from '../documents/documentAmounts.ts';
import { documentTypeWith } from '../documents/documentKeys.ts';
import { deliverOrderLine, openQuantity } from '../orders/orderProgress.ts';
import { moveGoods, originsOf, type Source } from './stockMoves.ts';

type Entry = CreateGenericDocumentFromAnotherDtoInput;
type EntryItem = CreateGenericDocumentFromAnotherItemDtoInput;

/** The rest of a source line, left over with no quantity, makes no line of its own. */
export const isLine = (entry: Entry, item: EntryItem) => !!item.quantity || !sourcesOf(entry, item).length;

export function enteredLine(store: Store, entry: Entry, item: EntryItem, changed: THeMove | undefined) {
  const origins = sourcesOf(entry, item);
  const source = origins[0] && lineWith(store, origins[0]);
  const acIdent = item.pantheonAcIdent?.trim() || source?.acIdent;
  const article = store.row('THeSetItem', { acIdent: { eq: acIdent } }) ?? refuse(`Artikl ${acIdent ?? ''} ne postoji.`);
  const { rebate1: anRebate1, rebate2: anRebate2, rebate3: anRebate3 } = item;
  const entered = { anPrice: priceOf(store, entry, item, article), anRebate1, anRebate2, anRebate3 };
  const terms = !item.price && source ? source : entered;
  const serials = (item.serialNumbers ?? []).flatMap((serial) =>
    serial ? { acSerialNo: serial.serialNumber, anQty: serial.quantity, adDateDue: serial.dateDue } : [],
  );
  return {
    ...moveLine(article, { ...terms, anQty: item.quantity }),
    acNote: item.note,
    anPackQty: item.packQuantity,
    serials,
    // A document that replaces itself keeps what its lines were made from.
    origins: changed ? origins.flatMap(({ anNo }) => originsOf(store, changed.acKey, anNo)) : origins,
  };
}

function priceOf(store: Store, entry: Entry, { price }: EntryItem, article: THeSetItem): number {
  const type = documentTypeWith(store, entry.documentType);
  const sale = { acSubject: entry.pantheonReceiverAcSubject, acWarehouse: entry.pantheonAcWarehouse, type };
  const agreed = price || agreedPrice(store, article, sale);
  // Without their taxes, prices on the shelf have more than two decimals.
  return type.isRetail ? agreed : roundToCents(agreed);
}

type EnteredLine = ReturnType<typeof enteredLine>;

/** The fields of a goods move's line that come from its article, and its amounts. */
export function moveLine(article: THeSetItem, terms: LineTerms): Partial<THeMoveItem> & ReturnType<typeof lineAmounts> {
  return {
    acIdent: article.acIdent,
    acName: article.acName,
    acUm: article.acUm,
    acUM2: article.acUm2,
    anDimWeight: article.anDimWeight,
    anExcise: article.anExcise,
    anExciseP: article.anExciseP,
    ...lineAmounts(terms, article),
  };
}

function sourcesOf(entry: Entry, item: EntryItem): Source[] {
  const named = item.originPantheonDetails?.length ? item.originPantheonDetails : [{ anNo: item.originPantheonAnNo }];
  return named.flatMap(({ acKey, anNo }: { acKey?: string | null; anNo: number }) => {
    const key = acKey ?? entry.originPantheonAcKey;
    return key && anNo ? { acKey: key, anNo } : [];
  });
}

const lineWith = (store: Store, source: Source) => store.row('THeOrderItem', { ...source }) ?? store.row('THeMoveItem', { ...source });

export function bookLine(store: Store, acKey: string | null, anNo: number, { serials, origins, ...line }: EnteredLine) {
  store.insert('THeMoveItem', { acKey, anNo, ...line });
  store.insertAll(
    'THeMoveItemSerialNo',
    serials.map(({ acSerialNo, anQty }) => ({ acKey, anNo, acSerialNo, anQty })),
  );
  store.insertAll('THeMoveItemExciseOut', exciseOf({ acKey, anNo, ...line }));
  linkToSources(store, { acKey, anNo }, line.anQty, origins);
}

function linkToSources(store: Store, line: Pick<THeMoveItem, 'acKey' | 'anNo'>, anQty: number, origins: Source[]) {
  let left = anQty;
  for (const [index, origin] of origins.entries()) {
    const link = { ...line, acSourceKey: origin.acKey, anSourceNo: origin.anNo, acType: 'N' };
    if (!store.row('THeOrderItem', { ...origin })) {
      store.insert('THeLinkMoveItemMoveItem', link);
      continue;
    }
    // Several orders of one article may go out as one line: each gets what it still waits for, and the last one the rest.
    const part = index === origins.length - 1 ? left : Math.min(left, openQuantity(store, origin));
    left -= part;
    store.insert('THeLinkMoveItemOrderItem', { ...link, anQty: part });
    deliverOrderLine(store, origin, part);
  }
}

/** The deposit on bottles stands apart on invoices. */
export const exciseOf = ({ acKey, anNo, anExcise = 0, anPvexcise }: Partial<THeMoveItem>) =>
  anPvexcise
    ? [
        {
          acKey,
          anNo,
          acSetOfTax: 'PN',
          acBaseType: 'K',
          acCurrency: 'EUR',
          anValue: anExcise,
          anPvvalue: anPvexcise,
          anPvocvalue: anPvexcise,
        },
      ]
    : [];

export function removeLines(store: Store, move: THeMove, anNo?: number) {
  const { acKey } = move;
  for (const line of store.rows('THeMoveItem', { where: { acKey, anNo } })) {
    const ofLine = { acKey, anNo: line.anNo };
    const serials = store.rows('THeMoveItemSerialNo', { where: ofLine });
    moveGoods(store, move, [{ ...line, serials, origins: originsOf(store, acKey, line.anNo) }], -1);
    for (const { acSourceKey, anSourceNo, anQty } of store.rows('THeLinkMoveItemOrderItem', { where: ofLine }))
      deliverOrderLine(store, { acKey: acSourceKey ?? '', anNo: anSourceNo ?? 0 }, -(anQty ?? 0));
    for (const table of [
      'THeMoveItem',
      'THeMoveItemSerialNo',
      'THeMoveItemExciseOut',
      'THeLinkMoveItemOrderItem',
      'THeLinkMoveItemMoveItem',
    ] as const)
      store.remove(table, ofLine);
  }
}

/** Excise counts among the taxes of a goods move, as in the ERP. */
export function moveAmounts(...[lines, type]: Parameters<typeof documentAmounts>) {
  const { anVat, ...amounts } = documentAmounts(lines, type);
  return { ...amounts, anVat: roundToCents(anVat + sum(lines.map(({ anPvexcise }) => anPvexcise ?? 0))) };
}

export function sumUp(store: Store, acKey: string | null): THeMove {
  const type = store.row('DocumentType', { type: { eq: store.row('THeMove', { acKey })?.acDocType } });
  return store.update('THeMove', { acKey }, moveAmounts(store.rows('THeMoveItem', { where: { acKey } }), type)) as THeMove;
}
