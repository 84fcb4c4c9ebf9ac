import { asCounter } from '../documents/documentKeys.ts';
import { sendWaiting } from '../offline/queue.ts';
import { queuedDocuments } from '../offline/queuedRows.ts';
import { printTicket } from '../printing/printTicket.ts';
import { reportError } from '../reports/reports.ts';
import { mayBeDone, NoAnswer, StaleAnswer } from '../server/failure.ts';
import { handledMutation, handledQuery, repeatable, toldByCaller } from '../server/handled.ts';
import type { InvoicesOfClerkQuery_tHeMovePagedParametrizedDto_nodes as Invoice } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { currentUser } from '../session/session.ts';
import { companyCurrency, type DocumentType } from '../session/user.ts';
import { localData } from '../storage/localData.ts';
import { formatMoney, formatNumber } from '../text/format.ts';
import { roundToCents, sum } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showToast } from '../ui/dialogs/messages.tsx';
import { stayingHere } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import {
  FinalizeDailyIncomeMutation,
  InvoicesOfClerkQuery,
  THeCashRegItemQuery,
  THeMoveDailyIncomeQuery,
  VOPCashRegsPagedQuery,
} from './cashRegisters.generated.ts';
import { type ConcludedDay, type OpenDay, openDayTicket, takingsOf, totalOf } from './incomeTickets.ts';

/** In milliseconds: so long the clerk waits for bills that the server doesn't have yet. */
const patience = 15_000;

/** Sends the bills that wait on this device, before money is counted. The user reads how many could not go. */
export const sendBills = () => withOverlay(() => sendWaiting({ patience }).catch(reportError));

/** A clerk's cash register at one moment. */
interface Register {
  day: OpenDay | null;
  lastConclusion: ConcludedDay | undefined;
  /** So many bills of this device the server doesn't have yet. */
  waiting: number;
}

type OpenRegister = Register & { day: OpenDay };

/**
 * Concludes the cash register of a document type, and prints what was in it. The bills that wait on this device go out before: what the server
 * doesn't have by then is missing. The server concludes whatever it has at that moment, also what another device has sold since the clerk agreed.
 */
export async function concludeDay(type: DocumentType): Promise<void> {
  const before = await agreedRegister(type);
  if (!before) return;
  const end = await finalize(type);
  try {
    const after = await registerOf(type);
    if (!wasConcluded(before.day, after.day))
      return showError(end === 'unclear' ? mayBeConcluded() : byKey('cash_register_was_not_concluded'));
    const day = await concludedDay(type, before, after);
    // A bill that came in right after the conclusion waits no longer, and is missing all the same.
    const { waiting } = day === before.day ? before : after;
    const user = currentUser();
    if (!user) return;
    const deposit = formatMoney(totalOf(takingsOf(day)), companyCurrency(user.companySettings));
    // Perhaps another device was faster, and has printed the ticket.
    if (end !== 'done' && !(await confirm(byKey('cash_register_is_concluded_print', deposit)))) return;
    const title = byKey('cash_register_is_concluded_with_x', deposit);
    // Users who go on without the ticket have read it in that question.
    if (await printTicket(openDayTicket(day, type, user, { isConcluded: true, waiting }), title)) showToast(title);
  } catch (failure) {
    // A clerk who only reads that the connection is lost would conclude again.
    if (end === 'not done' || failure instanceof StaleAnswer) throw failure;
    await showError(end === 'done' ? byKey('cash_register_is_concluded', byKey('concluded')) : mayBeConcluded());
  }
}

const mayBeConcluded = () => byKey('cash_register_may_be_concluded', byKey('concluded'));

/** Unclear: the server hasn't answered. It may have concluded all the same, or be still at it. */
async function finalize({ type }: DocumentType): Promise<'done' | 'not done' | 'unclear'> {
  try {
    const { finalizeDailyIncome } = await handledMutation(FinalizeDailyIncomeMutation, { acDocType: type ?? '' }, toldByCaller);
    return finalizeDailyIncome ? 'done' : 'not done';
  } catch (failure) {
    if (!(failure instanceof NoAnswer)) throw failure;
    return mayBeDone(failure) ? 'unclear' : 'not done';
  }
}

/** The register to which the clerk has said yes: asked anew until it hasn't changed meanwhile. Nothing when they went back. */
async function agreedRegister(type: DocumentType): Promise<OpenRegister | undefined> {
  const isHere = stayingHere();
  await sendBills();
  for (let agreed: string | undefined; ; ) {
    const { day, ...rest } = await registerOf(type);
    if (!isHere()) return void (agreed && showError(byKey('cash_register_was_not_concluded')));
    if (!day?.items?.length) return void showError(byKey('nothing_to_conclude'));
    const register = { day, ...rest };
    const found = JSON.stringify(register);
    if (found === agreed) return register;
    const question = questionOf(register);
    if (!(await confirm(agreed ? `${byKey('cash_register_has_changed')}\n\n${question}` : question))) return;
    agreed = found;
  }
}

function questionOf({ day, waiting }: OpenRegister): string {
  const takings = takingsOf(day);
  const amounts = [...takings, { name: byKey('deposit'), amount: totalOf(takings) }];
  const told = [amounts.map(({ name, amount }) => `${name}: ${formatNumber(amount)}`).join('\n')];
  if (waiting) told.push(byKey('x_invoices_wait_and_will_be_missing', waiting));
  return [...told, byKey('are_you_sure_conclude_cash_register')].join('\n\n');
}

async function registerOf({ type }: DocumentType): Promise<Register> {
  const acDocType = type ?? '';
  const subject = currentUser()?.pantheonUser?.pantheonAcWorker ?? '';
  const [{ tHeMoveDailyIncomeSummary }, { vOpCashReg }] = await repeatable(() =>
    Promise.all([
      handledQuery(THeMoveDailyIncomeQuery, { acDocType }, toldByCaller),
      handledQuery(VOPCashRegsPagedQuery, { acDocType, subject, first: 1 }, toldByCaller),
    ]),
  );
  const waiting = (await queuedDocuments(localData().db)).filter(({ docType }) => docType === acDocType).length;
  return { day: tHeMoveDailyIncomeSummary, lastConclusion: vOpCashReg?.nodes?.[0] ?? undefined, waiting };
}

/** Then the day begins with another bill, if somebody has sold meanwhile: perhaps with the first one of a new year. */
export const wasConcluded = (before: Pick<OpenDay, 'fromDoc'>, after: Pick<OpenDay, 'fromDoc' | 'items'> | null) =>
  !after?.items?.length || after.fromDoc !== before.fromDoc;

/** The day as the server has concluded it: mostly as the clerk has agreed to it, perhaps with a bill that came in between. */
async function concludedDay({ type }: DocumentType, before: OpenRegister, after: Register): Promise<OpenDay> {
  const { lastConclusion } = after;
  if (!lastConclusion?.ackey || lastConclusion.ackey === before.lastConclusion?.ackey) return before.day;
  const { tHeCashRegItems } = await handledQuery(THeCashRegItemQuery, { acKey: lastConclusion.ackey }, { allowRetry: true });
  const items = withoutNulls(tHeCashRegItems).map(({ acPayMethodNavigation: method, anAmount }) => ({
    payMethodName: method?.acName ?? null,
    anForPay: anAmount,
  }));
  if (amountsOf({ items }) === amountsOf(before.day)) return before.day;
  const anUserIns = currentUser()?.pantheonUser?.pantheonAnUserId;
  const { tHeMovePagedParametrizedDto: newest } = await handledQuery(
    InvoicesOfClerkQuery,
    { acDocType: type ?? '', anUserIns },
    { allowRetry: true },
  );
  return { ...spanOf(concludedInvoices(withoutNulls(newest?.nodes), lastConclusion, after.day)), items };
}

const amountsOf = (day: Pick<OpenDay, 'items'>) =>
  takingsOf(day)
    .map(({ name, amount }) => `${name} ${formatNumber(amount)}`)
    .toSorted()
    .join();

/** The invoices of a conclusion, found among all of the clerk's, the newest first: they follow the open ones, as many as come to its sum. */
function concludedInvoices(invoices: readonly Invoice[], { anPaid }: ConcludedDay, open: OpenDay | null): readonly Invoice[] {
  const closed = invoices.slice(invoices.findIndex(({ acKey }) => numberOf(acKey) === open?.fromDoc) + 1);
  const last = closed.findIndex((_, index) => !roundToCents(sum(closed.slice(0, index + 1).map(({ anForPay }) => anForPay)) - anPaid));
  return closed.slice(0, last + 1);
}

const numberOf = (acKey: string | null | undefined) => (acKey ? asCounter(acKey) - 1 : null);

function spanOf(invoices: readonly Invoice[]): Omit<OpenDay, 'items'> {
  const dates = invoices.map(({ adDate }) => adDate).toSorted();
  return {
    fromDate: dates.at(0) ?? null,
    toDate: dates.at(-1) ?? null,
    fromDoc: numberOf(invoices.at(-1)?.acKey),
    toDoc: numberOf(invoices.at(0)?.acKey),
  };
}
