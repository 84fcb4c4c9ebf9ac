import { byItself, handledQuery } from '../server/handled.ts';
import type { CreateGenericDocumentFromAnotherDtoInput } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { readDateTime, startOfDay } from '../text/dates.ts';
import { groupBy } from '../text/records/groupBy.ts';
import { roundToCents, sum } from '../text/round.ts';
import { isSameText, truthy } from '../text/strings.ts';
import { ArrivedBerthInvoicesQuery, ArrivedDocumentQuery, ArrivedMovesQuery } from './arrivedDocuments.generated.ts';
import type { QueuedDraft } from './queuedRows.ts';

// Documents whose answers got lost may have arrived: these functions find them on the server.

/** The key that the server gave a bill. It is known there by its protective code, which the list may lack while the tax office hasn't answered. */
export async function findArrivedMove(draft: QueuedDraft, lists: AskedLists): Promise<string | undefined> {
  const { triedSubmittingGeneric: sent, serverModelTHeMoveMimic: printed, docType } = draft;
  const moves = await onceFor(lists, docType, sent?.adDate ?? sent?.printTime, goodsMoves);
  const code = sent?.zKI?.trim();
  const codeOf = (move: (typeof moves)[number]) => move.tHeMoveFiscalisation?.acZik?.trim();
  const found = code ? moves.find((move) => codeOf(move) === code) : undefined;
  if (found?.acKey) return found.acKey;
  const customers = [sent?.pantheonReceiverAcSubject, sent?.pantheonPayerAcSubject];
  const total = printed?.singleTHeMove?.anForPay;
  const similar = moves.filter(
    (move) =>
      !(code && codeOf(move)) &&
      secondsApart(move.adDateTimePrint, sent?.printTime) === 0 &&
      total !== undefined &&
      roundToCents(move.anForPay) === roundToCents(total) &&
      isForOneOf([move.acReceiver, move.acPrsn3, move.acIssuer], customers),
  );
  return firstWhere(similar, (there) => hasLines(there, sentLines(sent)));
}

const sentLines = (sent: CreateGenericDocumentFromAnotherDtoInput | undefined): Line[] =>
  (sent?.items ?? []).map((line) => ({ acIdent: line?.pantheonAcIdent, anQty: line?.quantity ?? 0 }));

/** Which of these moves was made of what was sent: it has the same time and the same goods. Nothing when the server doesn't tell. */
export const findSentMove = (sent: CreateGenericDocumentFromAnotherDtoInput, moves: { acKey: string }[]): Promise<string | undefined> =>
  firstWhere(moves, (there) => secondsApart(there?.adDateTimePrint, sent.printTime) === 0 && hasLines(there, sentLines(sent)));

/** The key that the server gave a port's invoice. Another clerk's may have the same number, and this one a later one then. */
export async function findArrivedBerthInvoice(draft: QueuedDraft, lists: AskedLists): Promise<string | undefined> {
  const { triedSubmitting: sent, serverModelMimic: printed, docType } = draft;
  const invoices = await onceFor(lists, docType, sent?.printTime, berthInvoices);
  const number = printed?.singleVHeMoveFiscalisation?.acHrfiskalNumber;
  const total = printed?.singleTHeMove?.anForPay ?? 0;
  const isNumbered = ({ acHrFiskalNumber }: (typeof invoices)[number]) => !!acHrFiskalNumber?.trim();
  // The server rounds in its own way, odd rebates most of all: then all that is known has to agree.
  const isSameTotal = (invoice: (typeof invoices)[number]) => {
    const apart = Math.abs(invoice.anForPay - total);
    const isSameSale = isSameText(invoice.acDept, sent?.department) && isSameText(invoice.acPayMethod, sent?.payMethod);
    return apart < 0.05 || (isNumbered(invoice) && isSameSale && roundToCents(apart) <= 0.2);
  };
  const similar = invoices.filter(
    (invoice) =>
      (!isNumbered(invoice) || isSameText(invoice.acHrFiskalNumber, number)) &&
      isSameTotal(invoice) &&
      isSameText(invoice.acPrsn3, sent?.customer?.acSubject) &&
      isSameText(invoice.acDoc1, sent?.boatName) &&
      isSameText(invoice.acDoc2, sent?.berth),
  );
  const lines = (sent?.moveItems ?? []).map((line) => ({ acIdent: line?.acIdent, anQty: line?.quantity ?? 0 }));
  return firstWhere(similar, (there, invoice) => {
    const apart = secondsApart(there?.adDateTimePrint, sent?.printTime);
    // Another clerk's may have the same number too.
    if (isNumbered(invoice)) return apart === undefined || apart < 60;
    return apart === 0 && hasLines(there, lines);
  });
}

/** One of these customers is a partner of the document. Without any customer, every document fits. */
export function isForOneOf(partners: (string | null | undefined)[], customers: (string | null | undefined)[]): boolean {
  const codes = customers.filter(truthy);
  return !codes.length || partners.some((partner) => codes.some((code) => isSameText(partner, code)));
}

function secondsApart(one: string | null | undefined, other: string | null | undefined): number | undefined {
  if (!one || !other) return;
  const [first, second] = [one, other].map((time) => Math.trunc(readDateTime(time).getTime() / 1000)) as [number, number];
  return Math.abs(first - second);
}

type Details = ArrivedDocumentQuery['singleTHeMove'] | undefined;

/** Details that the lists lack are asked for only of documents that may be the one. */
async function firstWhere<Row extends { acKey: string | null }>(rows: Row[], isIt: (there: Details, row: Row) => boolean) {
  for (const row of rows) {
    const { singleTHeMove: there } = row.acKey ? await handledQuery(ArrivedDocumentQuery, { acKey: row.acKey }, byItself) : {};
    if (isIt(there, row)) return row.acKey ?? undefined;
  }
}

interface Line {
  acIdent?: string | null;
  anQty: number;
}

/** The document has as much of each article as was sent, in however many lines. */
function hasLines(there: Details, sent: Line[]): boolean {
  const open = [...sent, ...withoutNulls(there?.tHeMoveItem).map((line) => ({ ...line, anQty: -line.anQty }))];
  return [...groupBy(open, ({ acIdent }) => acIdent?.trim()).values()].every(
    (lines) => Math.abs(sum(lines.map(({ anQty }) => anQty))) < 0.01,
  );
}

/** The server's documents, by type and day. A run of the queue asks for each list once, however many documents wait. */
export type AskedLists = Map<string, unknown[]>;

async function onceFor<Row>(
  lists: AskedLists,
  docType: string | undefined,
  date: string | null | undefined,
  load: (docType: string, day: Date) => Promise<Row[]>,
): Promise<Row[]> {
  if (!docType || !date) throw new Error('Type or date is missing');
  const day = startOfDay(readDateTime(date));
  const name = `${docType} ${day.toISOString()}`;
  const list = (lists.get(name) as Row[] | undefined) ?? (await load(docType, day));
  lists.set(name, list);
  return list;
}

const goodsMoves = (docType: string, day: Date) =>
  everyPage(async (cursor) => {
    const period = { from: day.toISOString(), to: endOf(day).toISOString() };
    return (await handledQuery(ArrivedMovesQuery, { docTypes: [docType], ...period, cursor }, byItself)).tHeMovePagedParametrizedDto;
  });

/** Berth invoices are listed by the time at which the server got them. So those of later days count too. */
const berthInvoices = (docType: string, day: Date) =>
  everyPage(async (cursor) => {
    const period = { from: day.toISOString(), to: endOf(new Date()).toISOString() };
    return (await handledQuery(ArrivedBerthInvoicesQuery, { docTypes: [docType], ...period, cursor }, byItself)).qOJInvoiceListItems;
  });

const endOf = (day: Date) => new Date(startOfDay(day, 1).getTime() - 1);

interface Page<Row> {
  nodes: (Row | null)[] | null;
  pageInfo: { endCursor: string | null; hasNextPage: boolean };
}

async function everyPage<Row>(ask: (cursor?: string) => Promise<Page<Row> | null>): Promise<Row[]> {
  const rows: Row[] = [];
  for (let cursor: string | undefined; ; ) {
    const page = await ask(cursor);
    rows.push(...withoutNulls(page?.nodes));
    const next = page?.pageInfo.hasNextPage ? page.pageInfo.endCursor : null;
    if (!next || next === cursor) return rows;
    cursor = next;
  }
}
