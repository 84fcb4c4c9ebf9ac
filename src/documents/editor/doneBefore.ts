import { isServerSilent } from '../../offline/documentRun.ts';
import type { MadeHere } from '../../offline/numbersOnDevice.ts';
import { isPaidByCard } from '../../payments/settlePayment.ts';
import { reportError } from '../../reports/reports.ts';
import { handledQuery, type QueryOptions, toldByCaller } from '../../server/handled.ts';
import { customersPatience } from '../../server/silence.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { formatDateTime, formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { OrderProgressQuery } from '../copying/linkedDocuments.generated.ts';
import { described, keptDraftsMadeOf, standingDocuments } from '../copying/linkedDocuments.ts';
import { readAcKey } from '../documentKeys.ts';
import { isBill } from '../documentTypes.ts';
import { articleCode } from '../drafts/draftLine.ts';
import { quantityOf } from '../drafts/lines.ts';
import { isBeingIssued } from '../drafts/storedDraft.ts';
import { functionalityGroup } from '../functionalities.ts';
import { draftTotals } from '../prices/totals.ts';
import { readableKey } from '../readableKey.ts';
import type { OpenDocument } from './openDocument.ts';

type Editing = Pick<OpenDocument, 'type' | 'now'>;

/**
 * Tells what was done before, and would be done once more by concluding this document: its source was cancelled, billed or delivered already, or gave
 * money back. One sentence each; none when nothing was, or when neither this device nor the server can say.
 */
export async function doneBefore({ type, now }: Editing): Promise<string[]> {
  const { fromDocAcKeys = [], negateValues } = now();
  if (functionalityGroup(type) !== 'Move') return [];
  const orders = fromDocAcKeys.filter(isOrder);
  const told = fromDocAcKeys.map(async (acKey) => doneByOthers(await doneWith(acKey, { type, now }), fromDocAcKeys));
  const delivered = orders.length && !negateValues && canAsk() ? [deliveredBefore({ type, now }, orders).catch(reportError)] : [];
  return [...refundedBefore({ type, now }), ...(await Promise.all([...told, ...delivered])).flatMap((sentences) => sentences ?? [])];
}

export const canAsk = () => navigator.onLine && !isServerSilent();

interface Done {
  /** The key of the document that has done it. */
  by?: string | null;
  sentence: string;
}

/** The sentences that count for a document made of all these: goods that came back aren't billed, unless their return stands on the same bill. */
export const doneByOthers = (done: readonly Done[], acKeys: readonly string[]): string[] =>
  done.flatMap(({ by, sentence }) => (acKeys.includes(by ?? '') ? [] : sentence));

/** What was done with a goods move that matters to another one made of it, or to its change. The new one needn't have anything in it yet. */
export async function doneWith(acKey: string, editing: Editing, how: Pick<QueryOptions, 'hideLoading'> = {}): Promise<Done[]> {
  if (isOrder(acKey) || functionalityGroup(editing.type) !== 'Move') return [];
  const known = canAsk() ? await doneOnServer(acKey, editing, how).catch(reportError) : [];
  return [...(known ?? []), ...(await doneHere(acKey, editing))];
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

/** By bills that wait on this device: the server may not know of them for days. */
async function doneHere(acKey: string, { type, now }: Editing): Promise<Done[]> {
  const isRefund = isRefundToCard({ type, now });
  return (await keptDraftsMadeOf(acKey, now().uid)).flatMap((draft) => {
    const isDone = (draft.isUnsavedButFinalized || isBeingIssued(draft)) && !(isRefund && draft.cardPayment);
    const made = { takesBack: !!draft.negateValues, docType: draft.docType };
    const sentence = isDone && sentenceOf(acKey, made, describedHere(draft), { type, now });
    return sentence ? { sentence } : [];
  });
}

function describedHere({ serverModelTHeMoveMimic: printed, triedSubmittingGeneric: sent, docType }: MadeHere): string {
  const acKey = printed?.singleTHeMove?.acKey;
  return concat([acKey ? readableKey(acKey) : docType, formatDateTime(sent?.printTime), byKey('not_on_server_yet')], ' · ') ?? '';
}

async function doneOnServer(acKey: string, { type, now }: Editing, how: Pick<QueryOptions, 'hideLoading'>): Promise<Done[]> {
  const isRefund = now().negateValues && isRefundToCard({ type, now });
  return (await standingDocuments(acKey, { ...how, patience: customersPatience })).flatMap((move) => {
    const { acKey: by, takesBack, anForPay } = move;
    const made = { takesBack, docType: readAcKey(by ?? '').docType };
    const sentence = !(isRefund && anForPay < 0) && sentenceOf(acKey, made, described(move) ?? '', { type, now });
    return sentence ? { by, sentence } : [];
  });
}

/** Before money goes back to a card, the user is asked about all that the customer has got back. */
const isRefundToCard = ({ type, now }: Editing) => isPaidByCard({ type, now }) && draftTotals(now(), type).forPayTotal < 0;

const typeWith = (code: string | undefined) => documentTypes(currentUser()).find(({ type }) => type === code);
const typeOf = (acKey: string) => typeWith(readAcKey(acKey).docType);
const isOrder = (acKey: string) => typeOf(acKey)?.functionality === 'ORDERS';
const isOfBills = (acKey: string) => {
  const type = typeOf(acKey);
  return !!type && isBill(type);
};

interface Made {
  takesBack: boolean;
  /** The code of its type. */
  docType?: string;
}

/** Tells of a document that was made of a source, where that matters to the one that is being concluded. */
function sentenceOf(acKey: string, { takesBack, docType }: Made, document: string, { type, now }: Editing): string | undefined {
  const { negateValues, updateExisting, sources } = now();
  const source = readableKey(acKey);
  // The goods of a bill were billed by that one.
  const isToBeBilled = !isOfBills(acKey) && (isBill(type) || !!updateExisting);
  if (takesBack) return negateValues || isToBeBilled || sources ? byKey('document_x_was_cancelled_by_y', source, document) : undefined;
  // A type that the user doesn't have may well be one for bills.
  const other = typeWith(docType);
  return !negateValues && isToBeBilled && (!other || isBill(other)) ? byKey('document_x_was_billed_by_y', source, document) : undefined;
}

async function deliveredBefore({ type, now }: Editing, acKeys: string[]): Promise<string[]> {
  const { tHeOrderItem } = await handledQuery(OrderProgressQuery, { acKeys }, { ...toldByCaller, patience: customersPatience });
  const { items } = now();
  const told = [...groupBy(withoutNulls(tHeOrderItem), ({ acIdent }) => acIdent?.trim())].flatMap(([code, lines]) => {
    const [{ acName, acUm }] = lines;
    const ordered = sum(lines.map(({ anQty }) => anQty));
    const delivered = sum(lines.map(({ anQtyDispDoc }) => anQtyDispDoc));
    const taken = quantityOf(items.filter((line) => articleCode(line) === code));
    if (delivered <= 0 || taken <= Math.max(0, sum([ordered, -delivered]))) return [];
    const written = (quantity: number) => formatNumber(quantity, { decimalDigits: 0, exact: true, suffix: acUm?.trim() });
    const key = isBill(type) ? 'x_ordered_y_delivered_z_billed' : 'x_ordered_y_delivered_z_taken';
    return byKey(key, acName?.trim() ?? '', written(ordered), written(delivered), written(taken));
  });
  return told.length && isBill(type) ? [...told, byKey('delivered_goods_are_billed_from_delivery_notes')] : told;
}
