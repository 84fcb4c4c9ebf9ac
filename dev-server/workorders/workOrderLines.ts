/*
 * Keeps what is entered on a work order: lines of devices, services and material, and also works,
 * workers and images. Changes to lines, works and images first pass openWorkOrder, which refuses
 * an order that is missing or has ended. A changed line is taken out and inserted anew under its
 * number, and material is moved back and out again on the way. After a change of lines, sumUp is
 * called for the order.
 */
import { roundToSensible } from '../../src/text/round.ts';
import { refuse } from '../core/domain.ts';
import type {
  SubmittingWorkOrderWorkSpecViewModelInput,
  THeMove,
  THeMoveItem,
  VeskWorkOrderImageQueryInput,
  WorkOrderList,
} from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { moveLine, sumUp } from '../moves/moveLines.ts';
import { moveGoods } from '../moves/stockMoves.ts';

export interface EnteredLine {
  acKey?: string | null;
  /** The number of the line that is changed; a new one has none. */
  anNo?: number | null;
  acIdent?: string | null;
  acName?: string | null;
  anQty: number;
  acNote?: string | null;
  acSerialNo?: string | null;
  _VaInventoryNumber?: string | null;
}

/** Adds a device, a service or material, or changes the line that stands there. */
export function keepLine(store: Store, list: WorkOrderList, entered: EnteredLine) {
  const move = openWorkOrder(store, entered.acKey);
  const { acKey } = move;
  const acIdent = entered.acIdent?.trim() ?? '';
  const article = store.row('THeSetItem', { acIdent }) ?? refuse(`Artikl ${acIdent} ne postoji.`);
  // The article is checked before this, so an unknown one is refused while the old line still
  // stands. A number that belongs to another list is refused as well.
  if (entered.anNo) takeOut(store, move, lineWith(store, list, acKey, entered.anNo) ?? refuse('Stavka više ne postoji.'));

  // Both 0 and an empty number mean a new line. Numbers are shared by all lists of the order, so a
  // service after device 1 becomes 2.
  const anNo = entered.anNo || lastNumber(store, acKey) + 1;
  const isCharged = list === 'SERVICE' || list === 'MATERIAL';
  const customer = store.row('THeSetSubj', { acSubject: { eq: move.acIssuer } });
  // Lines outside SERVICE and MATERIAL cost nothing. A name replaces the article's only if
  // something is left after trimming.
  store.insert('THeMoveItem', {
    ...moveLine(article, { anQty: entered.anQty, anPrice: isCharged ? article.anRtPrice : 0, anRebate1: customer?.anRebate }),
    acKey,
    anNo,
    workOrderList: list,
    acNote: entered.acNote,
    _VaInventoryNumber: entered._VaInventoryNumber,
    ...(entered.acName?.trim() && { acName: entered.acName.trim() }),
  });
  const acSerialNo = entered.acSerialNo?.trim();
  if (acSerialNo) store.insert('THeMoveItemSerialNo', { acKey, anNo, acSerialNo, anQty: entered.anQty });
  // This must follow both inserts, because moveMaterial reads the line and its serial numbers from
  // the store.
  moveMaterial(store, move, acKey, anNo, 1);
  sumUp(store, acKey);
  return { acKey, anNo };
}

/** Answers nothing when there was no such line. */
export function removeLine(store: Store, list: WorkOrderList, key: string, anNo: number) {
  const move = openWorkOrder(store, key);
  const line = lineWith(store, list, move.acKey, anNo);
  if (!line) return null;
  takeOut(store, move, line);
  // Field values are removed only here; keepLine leaves them, so they survive a change of the line
  // under the same number.
  store.remove('THeMoveItemFieldValue', { acKey: move.acKey, anNo });
  sumUp(store, move.acKey);
  return { acKey: move.acKey, anNo };
}

export function keepWork(store: Store, work: SubmittingWorkOrderWorkSpecViewModelInput) {
  const { acKey } = openWorkOrder(store, work.acKey);
  const acIdent = work.ident?.trim() ?? '';
  // The difference is in milliseconds: from 8:00 to 9:20 is 4,800,000, or 1.33 hours. Equal times
  // give 0 and are accepted.
  const hours = (Date.parse(work.to) - Date.parse(work.from)) / 3_600_000;
  if (hours < 0) refuse('Rad ne može završiti prije nego što je počeo.');
  const done = {
    acIdent,
    acName: store.row('THeSetItem', { acIdent })?.acName,
    acWorker: work.worker?.trim(),
    adWorkStart: work.from,
    adWorkEnd: work.to,
    anWork: roundToSensible(hours, 2),
    anMileage: work.kilometers,
    _AcNote2: work.note,
  };
  if (work.anNo) return store.update('VeskWorkOrderSpecQuery', { acKey, anNo: work.anNo }, done) ?? refuse('Stavka više ne postoji.');
  return store.insert('VeskWorkOrderSpecQuery', { acKey, anNo: lastWork(store, acKey) + 1, ...done });
}

/** A worker stands on a work order by a line of work, even before they have done anything. */
export function keepWorkers(store: Store, acKey: string | null, workers: string[] | null | undefined) {
  if (!workers) return;
  // Trimmed and without blanks or repeats: "A ", "A" and "" leave a single A.
  const named = new Set(workers.map((worker) => worker.trim()).filter(Boolean));
  // Only lines without a start are removed, so work already recorded stays even if its worker is
  // no longer named. An empty list clears all the lines that haven't started.
  store.remove('VeskWorkOrderSpecQuery', { acKey, adWorkStart: { eq: null }, acWorker: { nin: [...named] } });
  for (const acWorker of named) {
    if (store.row('VeskWorkOrderSpecQuery', { acKey, acWorker })) continue;
    store.insert('VeskWorkOrderSpecQuery', { acKey, acWorker, anNo: lastWork(store, acKey) + 1 });
  }
}

export function keepImage(store: Store, { acLnkKey: key, anKey: known, ...image }: VeskWorkOrderImageQueryInput) {
  const { acKey: acLnkKey } = openWorkOrder(store, key);
  const last = store.row('VeskWorkOrderImageQuery', { acLnkKey }, { anKey: 'DESC' })?.anKey ?? 0;
  // A known key changes that image and is refused if it is gone; otherwise the image gets the next
  // key of this order, starting from 1.
  const { anKey } = known
    ? (store.update('VeskWorkOrderImageQuery', { acLnkKey, anKey: known }, image) ?? refuse('Slika više ne postoji.'))
    : store.insert('VeskWorkOrderImageQuery', { acLnkKey, anKey: last + 1, ...image });
  return { acKey: acLnkKey, anKey };
}

/** Nothing changes on a work order that has ended. */
export function openWorkOrder(store: Store, acKey: string | null | undefined): THeMove {
  const move = store.row('THeMove', { acKey: acKey?.trim() ?? '' }) ?? refuse('Radni nalog ne postoji.');
  // A value in adFieldDA is what marks the order as ended.
  return move.adFieldDA ? refuse('Radni nalog je završen.') : move;
}

const lineWith = (store: Store, workOrderList: WorkOrderList, acKey: string | null, anNo: number) =>
  store.row('THeMoveItem', { acKey, anNo, workOrderList });

function takeOut(store: Store, move: THeMove, { acKey, anNo }: THeMoveItem) {
  // The goods go back first, since the line and serial numbers that say what to move are deleted
  // next.
  moveMaterial(store, move, acKey, anNo, -1);
  store.remove('THeMoveItem', { acKey, anNo });
  store.remove('THeMoveItemSerialNo', { acKey, anNo });
}

/** Material comes from the technicians' warehouse. */
function moveMaterial(store: Store, { acDocType }: THeMove, acKey: string | null, anNo: number, direction: 1 | -1) {
  // Lines of other lists aren't found here and so move no goods.
  const line = lineWith(store, 'MATERIAL', acKey, anNo);
  if (!line) return;
  const serials = store.rows('THeMoveItemSerialNo', { where: { acKey, anNo } });
  const warehouse = store.row('DocumentType', { type: { eq: acDocType } })?.warehouseName ?? null;
  // The warehouse is the issuer in both directions; 1 takes the goods out and -1 reverses that.
  moveGoods(store, { acDocType, acIssuer: warehouse, acReceiver: null }, [{ ...line, serials, origins: [] }], direction);
}

/**
 * The highest number counts, not how many lines there are: with 1 and 3 left, the next is 4.
 */
const lastNumber = (store: Store, acKey: string | null) => store.row('THeMoveItem', { acKey }, { anNo: 'DESC' })?.anNo ?? 0;
const lastWork = (store: Store, acKey: string | null) => store.row('VeskWorkOrderSpecQuery', { acKey }, { anNo: 'DESC' })?.anNo ?? 0;
