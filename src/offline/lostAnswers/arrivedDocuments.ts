import { readableKey } from '../../documents/readableKey.ts';
import { NoAnswer } from '../../server/failure.ts';
import { byItself, handledQuery } from '../../server/handled.ts';
import type { CreateGenericDocumentFromAnotherDtoInput as Input } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import { readDateTime, startOfDay } from '../../text/dates.ts';
import { formatDateTime, formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { concat, isAlike, truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import type { QueuedDraft } from '../queuedRows.ts';
import {
  ArrivedBerthInvoicesQuery,
  ArrivedMoveQuery,
  ArrivedMovesQuery,
  ArrivedOrderQuery,
  ArrivedOrdersQuery,
  ArrivedWoexDocumentQuery,
  ArrivedWoexDocumentsQuery,
} from './arrivedDocuments.generated.ts';
import { type Agreement, everyRecord, type Listed, listedIn, type SentKind } from './earlierTries.ts';
import { areSameNotes, mayBeSameNote } from './notes.ts';
import { longestWay } from './tries.ts';

// How documents of each kind are listed, and by what one is known again that the server may have made of what was sent. The total never counts: ERPs
// price in their own way.

/** A document as it was sent. */
export interface SentDocument {
  /** The code of its type. */
  docType: string;
  input: Input;
}

/** A document of the server, as far as its list tells. */
interface There {
  acKey: string | null;
  adTimeIns?: string | null;
  acNote?: string | null;
}

/** What only the document itself tells. */
interface Details {
  partnerName?: string | null;
  printTime?: string | null;
  lines: readonly DetailLine[];
}

interface DetailLine {
  acIdent: string | null;
  acName?: string | null;
  acUm?: string | null;
  anQty: number | null;
  /** Of what is produced, either the planned quantity was sent, or the one that was made. */
  anPlanQty?: number | null;
}

type SentDocuments<Node extends There> = SentKind<SentDocument, Node>;

/** The days that a document may bear, with one more on both sides: this device's clock may be wrong. */
function period({ documentDate, adDate, printTime }: Input) {
  const days = [documentDate, adDate, printTime].flatMap((date) => (date ? readDateTime(date).getTime() : []));
  const [first, last] = [Math.min(...days), Math.max(...days)].map((day) => new Date(day)) as [Date, Date];
  return { from: startOfDay(first, -1).toISOString(), to: endOfDay(last, 1) };
}

const endOfDay = (day: Date, daysLater = 0) => new Date(startOfDay(day, daysLater + 1).getTime() - 1).toISOString();

/** The user's own documents of this type in that time. */
const asked = ({ docType, input }: SentDocument, cursor: string | undefined) => ({
  docTypes: [docType],
  ...period(input),
  userNumber: currentUser()?.pantheonUser?.pantheonAnUserId,
  cursor,
});

const customersOf = ({ pantheonReceiverAcSubject, pantheonPayerAcSubject }: Input) => [pantheonReceiverAcSubject, pantheonPayerAcSubject];

/** One of these customers is a partner of the document. Without any customer, every document fits. */
function isForOneOf(partners: (string | null | undefined)[], customers: (string | null | undefined)[]): boolean {
  const codes = customers.filter(truthy);
  return !codes.length || partners.some((partner) => codes.some((code) => isAlike(partner, code)));
}

function isSameSecond(one: string | null | undefined, other: string | null | undefined): boolean {
  const [first, second] = [one, other].map((time) => time && Math.trunc(readDateTime(time).getTime() / 1000));
  return !!first && first === second;
}

interface Line {
  acIdent?: string | null;
  anQty: number | null;
}

/** The document has as much of each article as was sent, in however many lines. */
function hasGoods(there: readonly Line[], sent: readonly Line[]): boolean {
  const open = [...sent, ...there.map((line) => ({ ...line, anQty: -(line.anQty ?? 0) }))];
  const isLeft = (lines: Line[]) => Math.abs(sum(lines.map(({ anQty }) => anQty ?? 0))) >= 0.01;
  return ![...groupBy(open, ({ acIdent }) => acIdent?.trim().toLowerCase()).values()].some(isLeft);
}

function hasSentGoods({ lines }: Details, { items }: Input): boolean {
  const sent = (items ?? []).map((line) => ({ acIdent: line?.pantheonAcIdent, anQty: line?.quantity ?? 0 }));
  const planned = lines.map(({ acIdent, anPlanQty = null }) => ({ acIdent, anQty: anPlanQty }));
  return hasGoods(lines, sent) || (planned.some(({ anQty }) => anQty !== null) && hasGoods(planned, sent));
}

/** By its number, customer, time, goods and note people know a document again. */
async function describe({ acKey, adTimeIns, acNote }: There, details: Details) {
  const goods = details.lines.map(({ acIdent, acName, acUm, anQty }) => {
    const quantity = formatNumber(anQty ?? 0, { decimalDigits: 0, exact: true, suffix: acUm?.trim() });
    return `${quantity} ${concat([acName]) ?? acIdent?.trim()}`;
  });
  const [shown, more] = [goods.slice(0, 4), goods.length > 4 ? '…' : undefined];
  return {
    title: readableKey(acKey),
    text: concat([details.partnerName, formatDateTime(adTimeIns), concat([...shown, more], ', '), acNote?.trim()], ' · '),
  };
}

const acKeyOf = ({ acKey }: There) => acKey ?? '';

/** Each look lists the documents anew, and asks only once what one of them has: to compare it, and to describe it to the user. */
function onceForEach(ask: (acKey: string) => Promise<Details>): (listed: There) => Promise<Details> {
  const answers = new WeakMap<There, Promise<Details>>();
  return (listed) => {
    const details = answers.get(listed) ?? ask(acKeyOf(listed));
    answers.set(listed, details);
    details.catch(() => answers.delete(listed));
    return details;
  };
}

/** Of a document that was listed, an empty answer doesn't say that it has other goods. */
function found<Document>(document: Document | null): Document {
  if (!document) throw new NoAnswer(byKey('server_gave_no_list'));
  return document;
}

const moveDetails = onceForEach(async (acKey) => {
  const move = found((await handledQuery(ArrivedMoveQuery, { acKey }, byItself)).singleTHeMove);
  const partnerName = [move.acPrsn3Navigation, move.acReceiverNavigation].map((partner) => partner?.acName2).find(truthy);
  return { partnerName, printTime: move.adDateTimePrint, lines: withoutNulls(move.tHeMoveItem) };
});

type ListedMove = Awaited<ReturnType<typeof movesIn>>['records'][number];

const movesIn = async (variables: Parameters<typeof askForMoves>[0]) =>
  listedIn((await askForMoves(variables)).tHeMovePagedParametrizedDto);

const askForMoves = (variables: ReturnType<typeof asked>) => handledQuery(ArrivedMovesQuery, variables, byItself);

const partnersOf = ({ acReceiver, acPrsn3, acIssuer }: ListedMove) => [acReceiver, acPrsn3, acIssuer];

/** Whoever changes a document gives it another print time, after it was saved, and perhaps other goods: nothing tells any more as what it was sent. */
const isChanged = ({ adTimeIns, adDateTimePrint }: ListedMove): boolean =>
  !!adTimeIns && !!adDateTimePrint && readDateTime(adDateTimePrint).getTime() - readDateTime(adTimeIns).getTime() > longestWay;

export const sentMoves: SentDocuments<ListedMove> = {
  list: (sent, cursor) => movesIn(asked(sent, cursor)),
  nameOf: acKeyOf,
  async compare(move, { input }) {
    if (!isForOneOf(partnersOf(move), customersOf(input))) return 'none';
    if (isSameSecond(move.adDateTimePrint, input.printTime)) return 'whole';
    return isChanged(move) || hasSentGoods(await moveDetails(move), input) ? 'partly' : 'none';
  },
  isCloser: async (move, { input }) => hasSentGoods(await moveDetails(move), input),
  describe: async (move) => describe(move, await moveDetails(move)),
};

/** The change of a saved document. Only a goods move tells, by its print time, whether it has that change. */
export const sentChange: SentDocuments<There & Pick<Details, 'printTime'>> = {
  async list({ input }) {
    const acKey = input.originPantheonAcKey ?? '';
    const { singleTHeMove: move } = await handledQuery(ArrivedMoveQuery, { acKey }, byItself);
    return { records: move ? [{ acKey, printTime: move.adDateTimePrint }] : [] };
  },
  nameOf: acKeyOf,
  compare: ({ printTime }, { input }) => (isSameSecond(printTime, input.printTime) ? 'whole' : 'none'),
};

/** Orders and woex documents know no print time: customer, goods and note tell which it is. */
const withoutPrintTime = <Node extends There & { acReceiver: string | null; acConsignee: string | null }>(
  list: SentDocuments<Node>['list'],
  detailsOf: (listed: There) => Promise<Details>,
): SentDocuments<Node> => ({
  list,
  nameOf: acKeyOf,
  async compare(document, { input }): Promise<Agreement> {
    if (!isForOneOf([document.acReceiver, document.acConsignee], customersOf(input))) return 'none';
    return mayBeSameNote(document.acNote, input.note) && hasSentGoods(await detailsOf(document), input) ? 'whole' : 'partly';
  },
  isCloser: ({ acNote }, { input }) => areSameNotes(acNote, input.note),
  describe: async (document) => describe(document, await detailsOf(document)),
});

export const sentOrders = withoutPrintTime(
  async (sent, cursor) => listedIn((await handledQuery(ArrivedOrdersQuery, asked(sent, cursor), byItself)).tHeOrderPagedParametrizedDto),
  onceForEach(async (acKey) => {
    const order = found((await handledQuery(ArrivedOrderQuery, { acKey }, byItself)).singleTHeOrder);
    return { partnerName: order.acConsigneeNavigation?.acName2, lines: withoutNulls(order.tHeOrderItem) };
  }),
);

export const sentWoexDocuments = withoutPrintTime(
  async (sent, cursor) => listedIn((await handledQuery(ArrivedWoexDocumentsQuery, asked(sent, cursor), byItself)).tHfWoexPagedParametrized),
  onceForEach(async (acKey) => {
    const document = found((await handledQuery(ArrivedWoexDocumentQuery, { acKey }, byItself)).singleTHfWoex);
    const lines = withoutNulls(document.tHfWoexItems).map((line) => ({ ...line, acName: line.acIdentNavigation?.acName }));
    return { partnerName: document.acConsigneeNavigation?.acName2, lines };
  }),
);

/** The server's documents, by type and day. A run of the queue asks for each list once, however many documents wait. */
export type AskedLists = Map<string, Listed<unknown>>;

async function onceFor<Node>(
  lists: AskedLists,
  docType: string | undefined,
  date: string | null | undefined,
  load: (docType: string, day: Date, cursor?: string) => Promise<Listed<Node>>,
): Promise<Listed<Node>> {
  if (!docType || !date) throw new Error('Type or date is missing');
  const day = startOfDay(readDateTime(date));
  const name = `${docType} ${day.toISOString()}`;
  const known = lists.get(name) as Listed<Node> | undefined;
  const list = known ?? (await everyRecord({ list: (_, cursor) => load(docType, day, cursor) }, undefined));
  lists.set(name, list);
  return list;
}

/** A bill is known by its protective code, which the list may lack while the tax office hasn't answered. The queue asks nobody. */
export const sentBills = (lists: AskedLists): SentKind<QueuedDraft, ListedMove> => ({
  list: ({ docType, triedSubmittingGeneric: sent }) =>
    onceFor(lists, docType, sent?.adDate ?? sent?.printTime, (type, day, cursor) =>
      movesIn({ docTypes: [type], from: day.toISOString(), to: endOfDay(day), userNumber: undefined, cursor }),
    ),
  nameOf: acKeyOf,
  async compare(move, { triedSubmittingGeneric: sent }) {
    const [code, listed] = [sent?.zKI, move.tHeMoveFiscalisation?.acZik].map((each) => each?.trim());
    if (code && listed) return isAlike(code, listed) ? 'whole' : 'none';
    if (!sent || !isSameSecond(move.adDateTimePrint, sent.printTime) || !isForOneOf(partnersOf(move), customersOf(sent))) return 'none';
    return hasSentGoods(await moveDetails(move), sent) ? 'whole' : 'none';
  },
});

type ListedInvoice = NonNullable<NonNullable<NonNullable<ArrivedBerthInvoicesQuery['qOJInvoiceListItems']>['nodes']>[number]>;

/** A port's invoice may have got any number: the server numbers them as they arrive. */
export const sentBerthInvoices = (lists: AskedLists): SentKind<QueuedDraft, ListedInvoice> => ({
  list: ({ docType, triedSubmitting: sent }) =>
    // They are listed by the time at which the server got them. So those of later days count too.
    onceFor(lists, docType, sent?.printTime, async (type, day, cursor) => {
      const variables = { docTypes: [type], from: day.toISOString(), to: endOfDay(new Date()), cursor };
      return listedIn((await handledQuery(ArrivedBerthInvoicesQuery, variables, byItself)).qOJInvoiceListItems);
    }),
  nameOf: acKeyOf,
  async compare(invoice, { triedSubmitting: sent, serverModelMimic: printed }) {
    const isSameSale =
      isAlike(invoice.acPrsn3, sent?.customer?.acSubject) &&
      isAlike(invoice.acDoc1, sent?.boatName) &&
      isAlike(invoice.acDoc2, sent?.berth) &&
      isAlike(invoice.acDept, sent?.department) &&
      isAlike(invoice.acPayMethod, sent?.payMethod);
    if (!isSameSale) return 'none';
    const { printTime, lines } = await moveDetails(invoice);
    const goods = (sent?.moveItems ?? []).map((line) => ({ acIdent: line?.acIdent, anQty: line?.quantity ?? 0 }));
    if (printTime) return isSameSecond(printTime, sent?.printTime) && hasGoods(lines, goods) ? 'whole' : 'none';
    const { singleTHeMove: move, singleVHeMoveFiscalisation: fiscal } = printed ?? {};
    const isSameBill = isAlike(invoice.acHrFiskalNumber, fiscal?.acHrfiskalNumber);
    // The server rounds in its own way, odd rebates most of all.
    return isSameBill && Math.abs(invoice.anForPay - (move?.anForPay ?? 0)) < 0.2 ? 'whole' : 'none';
  },
});
