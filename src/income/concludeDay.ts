import { sendWaiting } from '../offline/queue.ts';
import { queuedDocuments } from '../offline/queuedRows.ts';
import { printTicket } from '../printing/printTicket.ts';
import { NoAnswer } from '../server/failure.ts';
import { handledMutation, handledQuery, toldByCaller } from '../server/handled.ts';
import { currentUser } from '../session/session.ts';
import type { DocumentType } from '../session/user.ts';
import { localData } from '../storage/localData.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { FinalizeDailyIncomeMutation, THeMoveDailyIncomeQuery } from './cashRegisters.generated.ts';
import { type OpenDay, openDayTicket } from './incomeTickets.ts';

/** In milliseconds: so long the clerk waits for bills that the server doesn't have yet. */
const patience = 15_000;

/**
 * Concludes the cash register of a document type, and prints what was in it. The bills that wait on this device go out before: what the server
 * doesn't have by then is missing.
 */
export async function concludeDay(type: DocumentType): Promise<void> {
  const acDocType = type.type ?? '';
  await withOverlay(() => sendWaiting({ patience }));
  const waiting = (await queuedDocuments(localData().db)).filter(({ docType }) => docType === acDocType).length;
  const day = await openDayOf(acDocType);
  if (!day?.items?.length) return showError(byKey('nothing_to_conclude'));
  const question = byKey('are_you_sure_conclude_cash_register');
  if (!(await confirm(waiting ? `${question}\n\n${byKey('x_invoices_wait_and_will_be_missing', waiting)}` : question))) return;
  try {
    await handledMutation(FinalizeDailyIncomeMutation, { acDocType }, toldByCaller);
  } catch (failure) {
    // Without an answer it may be done all the same: the day tells.
    if (!(failure instanceof NoAnswer)) throw failure;
  }
  if (!wasConcluded(day, await openDayOf(acDocType))) return showError(byKey('cash_register_was_not_concluded'));
  const user = currentUser();
  if (user) await printTicket(openDayTicket(day, type, user, { isConcluded: true }));
}

const openDayOf = async (acDocType: string) =>
  (await handledQuery(THeMoveDailyIncomeQuery, { acDocType }, { allowRetry: true })).tHeMoveDailyIncomeSummary;

/** Then the day begins with another bill, if somebody has sold meanwhile: perhaps with the first one of a new year. */
export const wasConcluded = (before: Pick<OpenDay, 'fromDoc'>, after: Pick<OpenDay, 'fromDoc' | 'items'> | null) =>
  !after?.items?.length || after.fromDoc !== before.fromDoc;
