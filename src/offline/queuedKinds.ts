import { AddQOJInvoiceMutation, CreateMoveFromAnotherDocumentMutation } from '../documents/createDocument.generated.ts';
import { byItself, handledMutation, handledQuery, unnoticed } from '../server/handled.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { readDateTime, startOfDay } from '../text/dates.ts';
import { roundToCents } from '../text/round.ts';
import { isSameText } from '../text/strings.ts';
import { ArrivedBerthInvoicesQuery, ArrivedMovesQuery } from './arrivedDocuments.generated.ts';
import type { QueuedDraft, QueuePlace } from './queuedRows.ts';

/** What the queue must know of a kind of document. Both answer the key that the server gave it. */
interface QueuedKind {
  send(draft: QueuedDraft, patience: number): Promise<string | null | undefined>;
  /** Perhaps the document has arrived before, and only the answer got lost. */
  findArrived(draft: QueuedDraft, lists: AskedLists): Promise<string | null | undefined>;
}

export const queuedKinds: Record<QueuePlace['context'], QueuedKind> = {
  qoj_invoices: {
    async send({ triedSubmitting: invoice, docId }, patience) {
      if (!invoice || docId === undefined) throw new Error('Nothing to send');
      const { submitQOJInvoice } = await handledMutation(AddQOJInvoiceMutation, { invoice, docType: docId }, { ...unnoticed, patience });
      return submitQOJInvoice;
    },
    async findArrived({ triedSubmitting: sent, serverModelMimic: printed, docType }, lists) {
      const invoices = await onceFor(lists, docType, sent?.printTime, berthInvoices);
      const number = printed?.singleVHeMoveFiscalisation?.acHrfiskalNumber;
      const total = printed?.singleTHeMove?.anForPay ?? 0;
      // Another clerk's may have the same number, and this one a later one then. The server rounds in its own way.
      return invoices.find(
        (invoice) =>
          invoice.acHrFiskalNumber === number &&
          Math.abs(invoice.anForPay - total) < 0.05 &&
          isSameText(invoice.acPrsn3, sent?.customer?.acSubject) &&
          isSameText(invoice.acDoc1, sent?.boatName) &&
          isSameText(invoice.acDoc2, sent?.berth),
      )?.acKey;
    },
  },
  generic_documents: {
    async send({ triedSubmittingGeneric: dto }, patience) {
      if (!dto) throw new Error('Nothing to send');
      const { createMoveFromAnotherDocument } = await handledMutation(
        CreateMoveFromAnotherDocumentMutation,
        { dto },
        { ...unnoticed, patience },
      );
      return createMoveFromAnotherDocument?.acKey;
    },
    async findArrived({ triedSubmittingGeneric: sent, serverModelTHeMoveMimic: printed, docType }, lists) {
      const moves = await onceFor(lists, docType, sent?.adDate ?? sent?.printTime, goodsMoves);
      if (sent?.zKI) return moves.find((move) => move.tHeMoveFiscalisation?.acZik === sent.zKI)?.acKey;
      return moves.find((move) => isSameSecond(move.adDateTimePrint, sent?.printTime) && isSameTotal(move, printed?.singleTHeMove))?.acKey;
    },
  },
};

const isSameTotal = (one: { anForPay: number }, other: { anForPay: number } | null | undefined) =>
  !!other && roundToCents(one.anForPay) === roundToCents(other.anForPay);

const isSameSecond = (one: string | null, other: string | null | undefined) =>
  !!one && !!other && Math.trunc(readDateTime(one).getTime() / 1000) === Math.trunc(readDateTime(other).getTime() / 1000);

/** What the server has of a type and a day. A run of the queue asks for each list once, however many documents wait. */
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

/** They are listed by the time at which the server got them, so also those of later days count. */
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
