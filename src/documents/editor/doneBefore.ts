import { isServerSilent } from '../../offline/documentRun.ts';
import type { MadeHere } from '../../offline/numbersOnDevice.ts';
import { isPaidByCard } from '../../payments/settlePayment.ts';
import { reportError } from '../../reports/reports.ts';
import { handledQuery, toldByCaller } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import { type DocumentType, documentTypes } from '../../session/user.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { formatDateTime, formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { concat } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { OrderProgressQuery } from '../copying/linkedDocuments.generated.ts';
import { described, documentsMadeOf, keptDraftsMadeOf, type MadeDocument } from '../copying/linkedDocuments.ts';
import { readAcKey } from '../documentKeys.ts';
import type { Draft } from '../drafts/draft.ts';
import { articleCode } from '../drafts/draftLine.ts';
import { quantityOf } from '../drafts/lines.ts';
import { isBeingIssued } from '../drafts/storedDraft.ts';
import { functionalityGroup } from '../functionalities.ts';
import { draftTotals } from '../prices/totals.ts';
import type { OpenDocument } from './openDocument.ts';

/** In milliseconds. The customer waits, and the document can be concluded without the answer. */
const patience = 3000;

/**
 * Tells what was done before, and would be done once more by concluding this document: its source was cancelled, billed or delivered already. One
 * sentence each; none when nothing was, or when neither this device nor the server can say.
 */
export async function doneBefore({ type, now }: Pick<OpenDocument, 'type' | 'now'>): Promise<string[]> {
  const { fromDocAcKeys = [], updateExisting } = now();
  if (!fromDocAcKeys.length || updateExisting || functionalityGroup(type) !== 'Move') return [];
  const here = await doneHere({ type, now });
  return navigator.onLine && !isServerSilent() ? [...(await doneOnServer({ type, now })), ...here] : here;
}

/** By bills that wait on this device: the server may not know of them for days. */
async function doneHere({ type, now }: Pick<OpenDocument, 'type' | 'now'>): Promise<string[]> {
  const { uid, fromDocAcKeys = [], negateValues: takesBack = false } = now();
  const isRefund = isRefundToCard({ type, now });
  const told = (takesBack ? fromDocAcKeys : toBeBilled(type, fromDocAcKeys)).map(async (acKey) => {
    const bills = (await keptDraftsMadeOf(acKey, uid)).filter(
      (draft) =>
        (draft.isUnsavedButFinalized || isBeingIssued(draft)) && !!draft.negateValues === takesBack && !(isRefund && draft.cardPayment),
    );
    const key = takesBack ? 'document_x_was_cancelled_by_y' : 'document_x_was_billed_by_y';
    return bills.map((bill) => byKey(key, asAcKey(acKey, currentUser()?.companySettings), describedHere(bill)));
  });
  return (await Promise.all(told)).flat();
}

function describedHere({ serverModelTHeMoveMimic: printed, triedSubmittingGeneric: sent, docType }: MadeHere): string {
  const acKey = printed?.singleTHeMove?.acKey;
  return (
    concat(
      [acKey ? asAcKey(acKey, currentUser()?.companySettings) : docType, formatDateTime(sent?.printTime), byKey('not_on_server_yet')],
      ' · ',
    ) ?? ''
  );
}

async function doneOnServer({ type, now }: Pick<OpenDocument, 'type' | 'now'>): Promise<string[]> {
  const draft = now();
  const { fromDocAcKeys = [], negateValues } = draft;
  const isOrder = (acKey: string) => typeOf(acKey)?.functionality === 'ORDERS';
  const orders = fromDocAcKeys.filter(isOrder);
  const moves = fromDocAcKeys.filter((acKey) => !isOrder(acKey));
  const notes = toBeBilled(type, moves);
  const isRefund = isRefundToCard({ type, now });
  // Goods that came back aren't billed, unless their return stands on the same bill.
  const isLeftOut = ({ acKey }: MadeDocument) => !fromDocAcKeys.includes(acKey ?? '');
  const told = negateValues
    ? moves.map((acKey) => tell(acKey, (move) => !(isRefund && move.anForPay < 0) && ofCancellation(move)))
    : [
        ...notes.map((acKey) => tell(acKey, (move) => (isLeftOut(move) && ofCancellation(move)) || ofBill(move))),
        ...(orders.length ? [deliveredBefore(draft, orders)] : []),
      ];
  return (await Promise.all(told.map((each) => each.catch(reportError)))).flatMap((sentences) => sentences ?? []);
}

/** Before money goes back to a card, the user is asked about all that the customer has got back. */
const isRefundToCard = ({ type, now }: Pick<OpenDocument, 'type' | 'now'>) =>
  isPaidByCard({ type, now }) && draftTotals(now(), type).forPayTotal < 0;

const typeOf = (acKey: string | null) => documentTypes(currentUser()).find(({ type }) => type === readAcKey(acKey ?? '').docType);
const isBill = (type: DocumentType | undefined) => !!type && ['INVOICES', 'INVOICE_DELIVERY_NOTES'].includes(type.functionality);

/** The documents whose goods a new one of this type bills. Those of a bill were billed by that one. */
const toBeBilled = (type: DocumentType, acKeys: readonly string[]) =>
  isBill(type) ? acKeys.filter((acKey) => !isBill(typeOf(acKey))) : [];

const ofCancellation = ({ takesBack }: MadeDocument) => takesBack && 'document_x_was_cancelled_by_y';

/** A type that the user doesn't have may well be one for bills. */
const ofBill = ({ takesBack, acKey }: MadeDocument) =>
  !takesBack && (!typeOf(acKey) || isBill(typeOf(acKey))) && 'document_x_was_billed_by_y';

/** One sentence for each document that was made of this one and still counts. `sentenceOf` answers its key, or false when it is of no matter here. */
async function tell(acKey: string, sentenceOf: (move: MadeDocument) => TextKey | false) {
  const made = (await documentsMadeOf(acKey, { patience })) ?? [];
  const told = made.map(async (move) => {
    const key = sentenceOf(move);
    if (!key || (await isUndone(move).catch(reportError))) return [];
    return byKey(key, asAcKey(acKey, currentUser()?.companySettings), described(move) ?? '');
  });
  return (await Promise.all(told)).flat();
}

/** Whether all of a document was taken back. */
async function isUndone({ acKey, anForPay }: MadeDocument): Promise<boolean> {
  const cancellations = (await documentsMadeOf(acKey ?? '', { patience }))?.filter(({ takesBack }) => takesBack) ?? [];
  return cancellations.length > 0 && sum([anForPay, ...cancellations.map((move) => move.anForPay)]) === 0;
}

async function deliveredBefore({ items }: Draft, acKeys: string[]) {
  const { tHeOrderItem } = await handledQuery(OrderProgressQuery, { acKeys }, { ...toldByCaller, patience });
  return [...groupBy(withoutNulls(tHeOrderItem), ({ acIdent }) => acIdent?.trim())].flatMap(([code, lines]) => {
    const [{ acName, acUm }] = lines;
    const ordered = sum(lines.map(({ anQty }) => anQty));
    const delivered = sum(lines.map(({ anQtyDispDoc }) => anQtyDispDoc));
    const taken = quantityOf(items.filter((line) => articleCode(line) === code));
    if (delivered <= 0 || taken <= Math.max(0, sum([ordered, -delivered]))) return [];
    const written = (quantity: number) => formatNumber(quantity, { decimalDigits: 0, exact: true, suffix: acUm?.trim() });
    return byKey('x_ordered_y_delivered_z_taken', acName?.trim() ?? '', written(ordered), written(delivered), written(taken));
  });
}
