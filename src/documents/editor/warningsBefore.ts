import { isServerSilent } from '../../offline/documentRun.ts';
import { isPaidByCard } from '../../payments/settlePayment.ts';
import { reportError } from '../../reports/reports.ts';
import { handledQuery, type QueryOptions, toldByCaller } from '../../server/handled.ts';
import { customersPatience } from '../../server/silence.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import type { Goods } from '../copying/goodsChain.ts';
import { OrderProgressQuery } from '../copying/linkedDocuments.generated.ts';
import { described, keptDrafts, type LinkedDocument, readChains } from '../copying/linkedDocuments.ts';
import { readAcKey } from '../documentKeys.ts';
import { isBill } from '../documentTypes.ts';
import type { Draft } from '../drafts/draft.ts';
import { articleCode, type LineId, lineId, sourceOf, sourcesOf } from '../drafts/draftLine.ts';
import { quantityOf } from '../drafts/lines.ts';
import { isBeingIssued } from '../drafts/storedDraft.ts';
import { doingOf, functionalityGroup } from '../functionalities.ts';
import { draftTotals } from '../prices/totals.ts';
import { readableKey } from '../readableKey.ts';
import { type Done, goodsDone, type NewDocument } from './goodsDone.ts';
import type { OpenDocument } from './openDocument.ts';

type Editing = Pick<OpenDocument, 'type' | 'now'>;

/**
 * Tells what was done before, and would be done once more by concluding this document: its source was cancelled, billed or delivered already, or gave
 * money back. One sentence each; none when nothing was, or when neither this device nor the server can say.
 */
export async function warningsBefore(editing: Editing): Promise<string[]> {
  const { fromDocAcKeys = [], negateValues } = editing.now();
  if (functionalityGroup(editing.type) !== 'Move') return [];
  const orders = fromDocAcKeys.filter(isOrder);
  const [delivered, warnings] = await Promise.all([
    orders.length && !negateValues && canAsk() ? deliveredBefore(editing, orders).catch(reportError) : [],
    warningsBySource(fromDocAcKeys, editing),
  ]);
  return [...(delivered ?? []), ...refundedBefore(editing), ...[...warnings.values()].flat()];
}

export const canAsk = () => navigator.onLine && !isServerSilent();

/**
 * What was done with the goods of some goods moves that matters to another document made of all these, or to their change: one sentence each, by the key
 * of the goods move. The new one needn't have anything in it yet.
 */
export async function warningsBySource(
  acKeys: readonly string[],
  editing: Editing,
  how: Pick<QueryOptions, 'hideLoading'> = {},
): Promise<Map<string, string[]>> {
  const moves = acKeys.filter((acKey) => !isOrder(acKey));
  if (!moves.length || functionalityGroup(editing.type) !== 'Move') return new Map();
  const made = (await keptDrafts(editing.now().uid)).filter((draft) => draft.isUnsavedButFinalized || isBeingIssued(draft));
  const document = newDocument(moves, editing);
  const judge = (goods: Goods) => goodsDone(goods, document);
  const asking = { ...how, patience: canAsk() ? customersPatience : 0 };
  const { documents, found } = await readChains(judge, asking, { made, quantities: document.taken });
  // Before money goes back to a card, the user is asked about all that the customer has got back.
  const isAskedLater = document.way === 'takesBack' && isPaidByCard(editing) && draftTotals(editing.now(), editing.type).forPayTotal < 0;
  const sentences = ({ acKey, what, isWhole, by }: Done) => {
    const others = by.flatMap((key) => documents.get(key) ?? []).filter((other) => !(isAskedLater && gaveMoneyBack(other)));
    // Of a type that the user doesn't have, nobody can say that it is a bill.
    if (what === 'billed' && others.some(({ does }) => !does))
      return others.map((other) => byKey('goods_of_x_are_on_y', readableKey(acKey), described(other)));
    // Only a bill that is made of delivery notes can have their returns on it too.
    const [whole, part] = texts[what === 'cameBack' && !moves.includes(acKey) ? 'takenBack' : what];
    if (!isWhole) return others.map((other) => byKey(part, readableKey(acKey), described(other)));
    return others.length ? byKey(whole, readableKey(acKey), others.map(described).join('\n')) : [];
  };
  return new Map([...found].map(([acKey, done]) => [acKey, done.flatMap(sentences)]));
}

const texts = {
  billed: ['document_x_was_billed_by_y', 'part_of_x_was_billed_by_y'],
  takenBack: ['document_x_was_cancelled_by_y', 'part_of_x_came_back_with_y'],
  cameBack: ['document_x_was_cancelled_by_y', 'part_of_x_came_back_with_y_bill_it_too'],
  credited: ['document_x_was_credited_by_y', 'part_of_x_was_credited_by_y'],
  returnCredited: ['document_x_was_credited_by_y', 'part_of_x_was_credited_by_y'],
} satisfies Record<Done['what'], [whole: TextKey, part: TextKey]>;

const gaveMoneyBack = ({ saved, waiting }: LinkedDocument) => !!waiting?.cardPayment || (saved?.anForPay ?? 0) < 0;

function newDocument(acKeys: readonly string[], { type, now }: Editing): NewDocument {
  const { updateExisting, negateValues, sources } = now();
  const way = updateExisting ? 'changes' : negateValues ? 'takesBack' : sources ? 'goesOn' : 'repeats';
  return { acKeys, way, does: doingOf(type), taken: updateExisting ? undefined : takenBy(now()) };
}

/** How much of which lines a document has. Nothing where that can't be told: one of their articles was entered anew. */
function takenBy({ items, sources, negateValues }: Draft): Map<LineId, number> | undefined {
  const articles = sources?.flatMap(({ lines }) => lines.map(({ acIdent }) => acIdent));
  const taken = new Map<LineId, number>();
  for (const line of items) {
    const { quantity } = line.entered;
    const [id, ...others] = sourcesOf(line);
    if (id && !others.length) taken.set(id, sum([taken.get(id) ?? 0, negateValues ? -quantity : quantity]));
    else if (id || !articles || articles.includes(articleCode(line) ?? null)) return;
  }
  return taken.size ? taken : undefined;
}

/** A bill with which the customer got money back gives it back once more when it is repeated. By bank transfer (T) nothing has been handed over yet. */
function refundedBefore({ type, now }: Editing): string[] {
  const draft = now();
  if (draft.acPayMethodFiscalGroup?.trim() === 'T') return [];
  const { fromDocAcKeys = [], returnable, negateValues, updateExisting } = draft;
  if (negateValues || updateExisting || !isBill(type) || !returnable?.length || draftTotals(draft, type).forPayTotal >= 0) return [];
  const bills = fromDocAcKeys.filter(isOfBills);
  return bills.map((acKey) => byKey('money_went_back_with_x', readableKey(acKey)));
}

const typeOf = (acKey: string) => documentTypes(currentUser()).find(({ type }) => type === readAcKey(acKey).docType);
const isOrder = (acKey: string) => typeOf(acKey)?.functionality === 'ORDERS';
const isOfBills = (acKey: string) => {
  const type = typeOf(acKey);
  return !!type && isBill(type);
};

async function deliveredBefore({ type, now }: Editing, acKeys: string[]): Promise<string[]> {
  const { tHeOrderItem } = await handledQuery(OrderProgressQuery, { acKeys }, { ...toldByCaller, patience: customersPatience });
  const orderLines = withoutNulls(tHeOrderItem);
  const codes = new Map<LineId | undefined, string | undefined>(orderLines.map((line) => [lineId(line), line.acIdent?.trim()]));
  // Another article in an ordered one's place is delivered for that one.
  const taking = groupBy(now().items, (line) => codes.get(sourceOf(line)) ?? articleCode(line));
  const told = [...groupBy(orderLines, ({ acIdent }) => acIdent?.trim())].flatMap(([code, lines]) => {
    const [{ acName, acUm }] = lines;
    const ordered = sum(lines.map(({ anQty }) => anQty));
    const delivered = sum(lines.map(({ anQtyDispDoc }) => anQtyDispDoc));
    const taken = quantityOf(taking.get(code) ?? []);
    if (delivered <= 0 || taken <= Math.max(0, sum([ordered, -delivered]))) return [];
    const written = (quantity: number) => formatNumber(quantity, { decimalDigits: 0, exact: true, suffix: acUm?.trim() });
    const key = isBill(type) ? 'x_ordered_y_delivered_z_billed' : 'x_ordered_y_delivered_z_taken';
    return byKey(key, acName?.trim() ?? '', written(ordered), written(delivered), written(taken));
  });
  return told.length && isBill(type) ? [byKey('delivered_goods_are_billed_from_delivery_notes'), ...told] : told;
}
