import { isIssued } from '../../../fiscal/issued.ts';
import { THeMoveItemsQuery } from '../../../moves/moveLines.generated.ts';
import { ReplacedTHeMoveQuery, THeMovesQuery } from '../../../moves/moves.generated.ts';
import { hasEnded, hasRest } from '../../../orders/hasEnded.ts';
import { THeOrderItemsQuery } from '../../../orders/orderLines.generated.ts';
import { THeOrdersQuery } from '../../../orders/orders.generated.ts';
import { askForNumber, credits } from '../../../printing/papers/corrections.ts';
import { NoAnswer } from '../../../server/failure.ts';
import { handledQuery, type QueryOptions, toldByCaller } from '../../../server/handled.ts';
import type {
  THeMovesQuery_tHeMove as Move,
  THeMoveItemsQuery_tHeMoveItem as MoveLine,
  THeOrdersQuery_tHeOrder as Order,
  THeOrderItemsQuery_tHeOrderItem as OrderLine,
  THfWoexsQuery_tHfWoex as Woex,
  THfWoexItemsQuery_tHfWoexItem as WoexLine,
} from '../../../server/types.generated.ts';
import { withoutNulls } from '../../../server/withoutNulls.ts';
import type { DocumentType } from '../../../session/user.ts';
import type { Refusal } from '../../../text/refusal.ts';
import { truthy } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { THfWoexsQuery } from '../../../woex/woex.generated.ts';
import { THfWoexItemsQuery } from '../../../woex/woexLines.generated.ts';
import { type CopiedHeader, linesFromWoex, reservedBy } from '../../copying/conversion.ts';
import type { SourceDocument } from '../../copying/copyDocuments.ts';
import type { SourceTerms } from '../../copying/sourceContent.ts';
import { lineId } from '../../drafts/draftLine.ts';
import { MoveTermsQuery, OrderTermsQuery, WoexTermsQuery } from './sourceTerms.generated.ts';

export interface Headed {
  acKey: string | null;
  acCurrency?: string | null;
}

/** Documents of one kind, as far as another document is made from them. `patience` in milliseconds. */
export interface SourceKind<Header extends Headed, Line extends Headed> {
  headers(wanted: WantedHeaders, patience?: number): Promise<Header[]>;
  lines(wanted: WantedLines): Promise<Line[]>;
  /** The two partners of a document, such as receiver and payer. One of them has to be the same in all documents that become one. */
  persons(header: Header): [string | null, string | null];
  customer(header: Header, from: DocumentType, to: DocumentType): string | null | undefined;
  /** The department that stands in the customer's place, where the document's type wants it. */
  department?(header: Header, type: DocumentType): string | null | undefined;
  /** The company's own warehouse that the document names. */
  warehouse(header: Header): string | null | undefined;
  /** The one with which the document was entered, if that is another. */
  ownWarehouse?(header: Header, type: DocumentType): string | null | undefined;
  /** Whether nobody may change it any more. */
  isFinal?(header: Header): boolean;
  /** Whether it was ended before all that it wants was done. */
  hasRest?(header: Header, lines: readonly Line[]): boolean;
  asSource(header: Header, lines: readonly Line[], wanted: { negateValues?: boolean }): SourceDocument;
}

interface WantedHeaders {
  acKeys: readonly string[];
  /** The new document takes the place of the old one, and has to keep all that it says. */
  updateExisting?: boolean;
  /** It takes back what the old one did. */
  negateValues?: boolean;
  /** The new document's. */
  type?: DocumentType;
}

interface WantedLines {
  ackeys: string[];
  warehouse: string;
  scannedModifierChar?: string;
}

/**
 * The customer and warehouse of a document that is of the same kind as its sources. All sources have to be for the same partner, in one role
 * or the other. A department counts where another document comes of them, or if they name nobody else.
 */
export function beginAgain<Header extends Headed>(
  { persons, customer, department, warehouse, ownWarehouse = warehouse }: Omit<SourceKind<Header, never>, 'headers' | 'lines' | 'asSource'>,
  headers: readonly Header[],
  { from, to, preserveParties, isWhole }: { from: DocumentType; to?: DocumentType; preserveParties?: boolean; isWhole: boolean },
): CopiedHeader | Refusal {
  const [first] = headers;
  if (!first) return { refusal: 'no_data' };
  const place = (header: Header) => department?.(header, from)?.trim();
  const isSame = (role: 0 | 1) => new Set(headers.map((header) => place(header) || (persons(header)[role]?.trim() ?? ''))).size === 1;
  if (!isSame(0) && !isSame(1)) return { refusal: 'error_differentReceivers' };
  const own = preserveParties ? ownWarehouse(first, from) : undefined;
  const warehouses = [own, to?.acIssuer, warehouse(first), to?.warehouseName, from.acIssuer, from.warehouseName];
  const customers = [customer(first, from, to ?? from), place(first)];
  return { customer: (isWhole ? customers : customers.reverse()).find(truthy) ?? undefined, warehouse: warehouses.find(truthy) };
}

const department = (header: { acDept: string | null; acDeptOut?: string | null }, type: DocumentType) =>
  type.showDepartmentAsReceiver ? header.acDept : type.showDepartmentOutAsReceiver ? header.acDeptOut : undefined;

const isTransfer = ({ functionality }: DocumentType) => functionality === 'TRANSFER';
export const isReceipt = ({ functionality }: DocumentType) => functionality === 'WAREHOUSE_RECEIPT';

/** Only a list says that something isn't there. */
function listed<Entry>(answer: readonly (Entry | null)[] | null): Entry[] {
  if (!answer) throw new NoAnswer(byKey('no_data'));
  return withoutNulls(answer);
}

export const moveSource: SourceKind<Move, MoveLine> = {
  async headers({ acKeys, type, updateExisting, negateValues }, patience) {
    const moves = listed((await handledQuery(THeMovesQuery, { acKeys: [...acKeys] }, { ...toldByCaller, patience })).tHeMove);
    if (updateExisting) return Promise.all(moves.map(withRest));
    return Promise.all(moves.map((move) => (negateValues || credits(type, move.acKey) ? withNumber(move) : move)));
  },
  lines: async (wanted) => listed((await handledQuery(THeMoveItemsQuery, wanted, toldByCaller)).tHeMoveItem),
  persons: (move) => [move.acReceiver, move.acPrsn3],
  customer(move, from, to) {
    // The one that issues the goods stands in the customer's place.
    if (isTransfer(from) && (isTransfer(to) || isReceipt(to))) return move.acIssuer;
    return [move.acPrsn3, isReceipt(from) ? move.acIssuer : move.acReceiver].find(truthy);
  },
  department,
  warehouse: ({ acReceiverForWarehouse: receiver }) => (receiver?.acWarehouse === 'T' ? receiver.acSubject : undefined),
  ownWarehouse: (move, type) => (isTransfer(type) || isReceipt(type) ? move.acReceiver : move.acIssuer),
  isFinal: isIssued,
  asSource: (header, lines) => ({ kind: 'Move', header, lines }),
};

/** Lists don't tell how the goods are delivered, and what is still reserved for their orders. */
async function withRest(move: Move) {
  const { singleTHeMove } = await handledQuery(ReplacedTHeMoveQuery, { acKey: move.acKey ?? '' }, toldByCaller);
  const links = withoutNulls(singleTHeMove?.tHeMoveItem).flatMap((line) => withoutNulls(line.tHeLinkMoveItemOrderItem));
  // Several lines can be made of one.
  const ordered = new Map(links.flatMap(({ aNavigation: line }) => (line ? [[lineId(line), line]] : [])));
  const reserved = [...ordered.values()].flatMap((line) => reservedBy({ acWarehouse: null, ...line.acKeyNavigation }, [line]));
  return { ...move, delivery: singleTHeMove?.acDeliveryNavigation ?? undefined, reserved };
}

/** Without a connection, the new document's paper has to name this one too. */
async function withNumber(move: Move) {
  const corrected = await askForNumber(move.acKey ?? '', (operation, variables) => handledQuery(operation, variables, toldByCaller));
  return { ...move, corrected };
}

export const orderSource: SourceKind<Order, OrderLine> = {
  headers: async ({ acKeys }, patience) =>
    listed((await handledQuery(THeOrdersQuery, { acKeys: [...acKeys] }, { ...toldByCaller, patience })).tHeOrder),
  lines: async (wanted) => listed((await handledQuery(THeOrderItemsQuery, wanted, toldByCaller)).tHeOrderItem),
  persons: (order) => [order.acConsignee, order.acReceiver],
  // The other one may only pay for it.
  customer: (order) => [order.acReceiver, order.acConsignee].find(truthy),
  warehouse: ({ warehouse }) => warehouse?.acSubject,
  hasRest,
  asSource: (order, lines) => ({ kind: 'Order', header: { ...order, hasEnded: hasEnded(order) }, lines }),
};

export const woexSource: SourceKind<Woex, WoexLine> = {
  headers: async ({ acKeys }, patience) =>
    listed((await handledQuery(THfWoexsQuery, { acKeys: [...acKeys] }, { ...toldByCaller, patience })).tHfWoex),
  lines: async (wanted) => listed((await handledQuery(THfWoexItemsQuery, wanted, toldByCaller)).tHfWoexItem),
  persons: (woex) => [woex.acReceiver, woex.acConsignee],
  customer: (woex) => [woex.acConsignee, woex.acReceiver].find(truthy),
  department: (woex, type) => (type.showDepartmentAsReceiver ? woex.acDept : undefined),
  warehouse: ({ acDeptNavigation: department }) => (department?.acWarehouse === 'T' ? department.acSubject : undefined),
  asSource: (header, lines, wanted) => ({ kind: 'Woex', header, lines: linesFromWoex(lines, wanted) }),
};

interface WantedAgain extends WantedHeaders {
  modifierChar?: string;
}

interface FoundAgain extends SourceTerms {
  /** By now it has to stay as it is. */
  isFinal?: boolean;
}

const again =
  <Header extends Headed, Line extends Headed>(
    { headers, asSource, isFinal }: SourceKind<Header, Line>,
    termsOf: (wanted: WantedTerms, how: QueryOptions, taking: WantedAgain) => Promise<SourceTerms['lines']>,
  ) =>
  async (wanted: WantedAgain, patience?: number): Promise<FoundAgain[]> => {
    const { acKeys, updateExisting, modifierChar } = wanted;
    const [found, lines] = await Promise.all([
      headers({ acKeys, updateExisting }, patience),
      termsOf({ acKeys: [...acKeys], modifierChar }, { ...toldByCaller, patience }, wanted),
    ]);
    return found.map((header) => ({
      ...asSource(header, [], wanted),
      lines: lines.filter(({ acKey }) => acKey === header.acKey),
      isFinal: isFinal?.(header),
    }));
  };

interface WantedTerms {
  acKeys: string[];
  modifierChar?: string;
}

/** Loads documents once more, for one that was made of them before. Those that the server no longer has are missing. */
export const loadSources = {
  Order: again(orderSource, async (wanted, how) => listed((await handledQuery(OrderTermsQuery, wanted, how)).tHeOrderItem)),
  Move: again(moveSource, async (wanted, how) => listed((await handledQuery(MoveTermsQuery, wanted, how)).tHeMoveItem)),
  Woex: again(woexSource, async (wanted, how, taking) =>
    linesFromWoex(listed((await handledQuery(WoexTermsQuery, wanted, how)).tHfWoexItem), taking),
  ),
};
