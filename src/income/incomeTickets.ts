/*
 * Turns three different answers of the server, the open day, a concluded one and a recapitulation,
 * into the same list of takings, and builds the tickets from it. Each ticket is a function of the
 * paper, so its data is fixed when it is made, while the layout waits until the paper is known.
 * The sums are added up here from the takings, not read from the server. Nothing is requested or
 * stored.
 */
import { fiscalNumber } from '../documents/documentKeys.ts';
import type { Paper } from '../printing/columns.ts';
import { onPaper } from '../printing/papers/onPaper.ts';
import { bold, type Content, columns, feed, line, row, rule, type Ticket, title } from '../printing/ticket.ts';
import { issuerHead } from '../printing/tickets/issuerHead.ts';
import { dateTimeOn } from '../printing/tickets/parts.ts';
import type {
  DailyRecapQuery,
  THeCashRegItemQuery,
  THeMoveDailyIncomeQuery,
  THeMovePagedQuery,
  VOPCashRegsPagedQuery_vOpCashReg_nodes,
} from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import type { DocumentType, User } from '../session/user.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { formatDate, formatNumber } from '../text/format.ts';
import { sum } from '../text/round.ts';
import type { TextKey } from '../text/texts.ts';

/**
 * Without null: whoever asks for the day has to deal with a missing one before making a ticket.
 */
export type OpenDay = NonNullable<THeMoveDailyIncomeQuery['tHeMoveDailyIncomeSummary']>;
export type ConcludedDay = VOPCashRegsPagedQuery_vOpCashReg_nodes;
export type Recapitulation = NonNullable<DailyRecapQuery['dailyRecap']>;

/** The money that came in by one way of paying. */
export interface Taking {
  /**
   * Trimmed and not empty: "- " stands for a missing name.
   */
  name: string;
  amount: number;
}

/**
 * `||` also catches a name that is blank after trimming, which `??` would let through: " " with
 * null becomes "- " with 0.
 */
const taking = (name: string | null | undefined, amount: number | null | undefined): Taking => ({
  name: name?.trim() || '- ',
  amount: amount ?? 0,
});

/**
 * Missing items give an empty list. A null among them stays as a row with "- " and 0, so the list
 * is as long as the server's.
 */
export const takingsOf = ({ items }: Pick<OpenDay, 'items'>) => (items ?? []).map((item) => taking(item?.payMethodName, item?.anForPay));

export const takingsOfConcluded = ({ tHeCashRegItems: items }: THeCashRegItemQuery) =>
  (items ?? []).map((item) => taking(item?.acPayMethodNavigation?.acName, item?.anAmount));

export const takingsOfRecapitulation = ({ items }: Pick<Recapitulation, 'items'>) =>
  (items ?? []).map((item) => taking(item?.paymentType, item?.paid));

/**
 * The question to the clerk, the toast and the ticket take their deposit from here, so they agree
 * as long as they start from the same day.
 */
export const totalOf = (takings: readonly Taking[]) => sum(takings.map(({ amount }) => amount));

/**
 * The parts that `fiscalNumber` puts behind the number, as in 15/PP1/1.
 */
type Marks = Pick<DocumentType, 'acWorkPlace' | 'acFiscalDevice'>;
type Printing = Pick<User, 'companySettings' | 'pantheonUser'>;

/** The day that isn't concluded yet, or the one that just was. */
export const openDayTicket =
  (day: OpenDay, type: Marks, user: Printing, { isConcluded = false, waiting = 0, now = new Date() } = {}): Ticket =>
  (paper) => [
    issuerHead(user),
    rule,
    isConcluded ? title(onPaper('cashiers_conclusion')) : line(onPaper('concluded_invoices_by_payment_method')),
    rule,
    person('employee', user),
    rule,
    row(onPaper('date_from'), dateOf(day.fromDate)),
    row(onPaper('date_to'), dateOf(day.toDate)),
    rule,
    row(onPaper('from_number'), fiscalNumber(day.fromDoc, type)),
    row(onPaper('to_number'), fiscalNumber(day.toDoc, type)),
    rule,
    turnover(takingsOf(day), 'for_deposit', waiting),
    handedOver(now, paper),
  ];

/**
 * The takings come from the caller, because they belong to a query of their own. In place of a
 * range of bills this ticket has the date and the key of the conclusion, 2645000000007 printed as
 * 26-450-000007. It has no line for waiting bills.
 */
export const concludedDayTicket =
  (day: ConcludedDay, takings: readonly Taking[], user: Printing, now = new Date()): Ticket =>
  (paper) => [
    issuerHead(user),
    rule,
    line(onPaper('concluded_invoices_by_payment_method')),
    rule,
    person('employee', user),
    rule,
    row(onPaper('date'), dateOf(day.addate)),
    rule,
    row(onPaper('document'), asReadableKey(day.ackey, user.companySettings)),
    rule,
    turnover(takings, 'for_deposit'),
    handedOver(now, paper),
  ];

/** The documents of a recapitulation that its user sees. */
export interface SeenDocuments {
  /**
   * May contain nulls, which are taken out before the documents are listed or counted.
   */
  nodes: NonNullable<THeMovePagedQuery['tHeMovePagedParametrizedDto']>['nodes'];
  /** All that they entered themselves; otherwise the document type may leave out others too. */
  areAllOwn: boolean;
}

interface RecapitulationDetails {
  /**
   * Left out, the ticket has neither list nor note. An empty list of documents still prints its
   * heading.
   */
  documents?: SeenDocuments;
  /** So many bills of this device the server hasn't counted. */
  waiting?: number;
}

/** The money that came in within some days, also by others, perhaps with the documents that brought it. */
export const recapitulationTicket =
  (recapitulation: Recapitulation, user: Printing, { documents, waiting }: RecapitulationDetails = {}, now = new Date()): Ticket =>
  (paper) => {
    // 2630000000001 becomes 26-300-000001, and a missing key becomes a dash.
    const key = (acKey: string | null) => (acKey ? asReadableKey(acKey.trim(), user.companySettings) : '-');
    // These dashes carry spaces on both sides for the filter line, unlike those of `dateOf`, which
    // stand at the end of a row.
    const [from, to] = [formatDate(recapitulation.fromDate) || ' - ', formatDate(recapitulation.toDate) || ' - '];
    return [
      rule,
      title(onPaper('overview_by_payment_method')),
      line(`${onPaper('filter')}: ${from} - ${to}`),
      rule,
      person('printed_by', user),
      rule,
      row(onPaper('document_date_from'), dateOf(recapitulation.fromDate)),
      row(onPaper('document_date_to'), dateOf(recapitulation.toDate)),
      rule,
      row(onPaper('first_document'), key(recapitulation.fromDoc)),
      row(onPaper('last_document'), key(recapitulation.toDoc)),
      !!documents && [
        listed(
          [onPaper('document'), onPaper('recipient'), onPaper('total')],
          withoutNulls(documents.nodes).map((document) => [
            key(document.acKey),
            document.acReceiver ?? '',
            formatNumber(document.anForPay),
          ]),
        ),
        // The turnover below counts those too that the user doesn't see.
        withoutNulls(documents.nodes).length < withoutNulls(recapitulation.acKeys).length &&
          line(onPaper(documents.areAllOwn ? 'others_documents_are_not_listed' : 'some_documents_are_not_listed')),
      ],
      rule,
      turnover(takingsOfRecapitulation(recapitulation), 'total', waiting),
      rule,
      printedAt(now, paper),
      feed(3),
    ];
  };

/** Numbers and amounts stand in one piece; the recipients have the room that is left. */
function listed(head: DocumentCells, rows: readonly DocumentCells[]): Content {
  // The head is measured along with the rows, so a column is never narrower than its heading, and
  // `Math.max` has a number to work with even when there are no rows.
  const widthOf = (column: 0 | 2) => Math.max(...[head, ...rows].map((cells) => cells[column].length));
  // Made once for the head and the rows, so that the columns stand exactly below each other. A
  // recipient that is too long wraps within its own column, and the amounts line up on the right.
  const three = columns([{ width: widthOf(0) }, { wrap: true }, { width: widthOf(2), align: 'right' }], ' ');
  return [bold(three(...head)), rule, rows.map((cells) => three(...cells))];
}

/**
 * The positions count: `listed` measures the first and the last cell and lets the middle one wrap.
 * Another order needs other columns there.
 */
type DocumentCells = [key: string, recipient: string, amount: string];

const dateOf = (date: string | null | undefined) => formatDate(date) || ' -';

/**
 * A user without a name leaves the value empty, and the label is printed all the same.
 */
const person = (label: TextKey, { pantheonUser }: Printing) => row(onPaper(label), pantheonUser?.pantheonAcName?.trim() ?? '');

/**
 * Without takings the two rules follow each other and the total is still printed. The note comes
 * below the total because its bills aren't part of it. `waiting > 0` gives false for none, where
 * `waiting &&` would put a 0 into the content.
 */
const turnover = (takings: readonly Taking[], total: TextKey, waiting = 0): Content => [
  bold(row(onPaper('turnover'), onPaper('value'))),
  rule,
  takings.map(({ name, amount }) => row(name, formatNumber(amount))),
  rule,
  row(onPaper(total), formatNumber(totalOf(takings))),
  waiting > 0 && line(`${onPaper('bills_not_counted_yet')}: ${waiting}`),
];

/** The money changes hands: the other one signs. */
const handedOver = (now: Date, paper: Paper): Content => [
  rule,
  line(onPaper('he_handed_over')),
  feed(3),
  rule,
  printedAt(now, paper),
  feed(3),
];

/**
 * How date and time are written depends on the paper, which is why the tickets pass it down to
 * here.
 */
const printedAt = (now: Date, paper: Paper) => row(onPaper('date_and_time_of_print_short'), dateTimeOn(paper, now));
