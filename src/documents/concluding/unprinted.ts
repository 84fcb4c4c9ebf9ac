import { printInvoice } from '../../berths/concludeInvoice.ts';
import { countAsIssued, sendWaiting } from '../../offline/queue.ts';
import type { QueuePlace } from '../../offline/queuedRows.ts';
import { forgetUnprinted, takeInHand, type UnprintedBill, unprintedBill } from '../../offline/unprintedBills.ts';
import { reportError } from '../../reports/reports.ts';
import { inTime } from '../../server/inTime.ts';
import { customersPatience } from '../../server/silence.ts';
import { currentUser } from '../../session/session.ts';
import { documentTypes, type User } from '../../session/user.ts';
import { localData } from '../../storage/localData.ts';
import { formatMoney } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { concludedKinds, type SavedDocument, savedMove } from './concludedKinds.ts';
import { giveOutSaved } from './giveOut.ts';
import { deliveryNotesBehind } from './offlineMove.ts';

/** The bill as the server has booked it. While that can't be had, the device's own copy says the same, but for the key that the server gave it. */
export async function billToPrint(
  { place, printable, acKey, fromDocAcKeys }: UnprintedBill,
  user: User,
  patience = customersPatience,
): Promise<SavedDocument> {
  const saved = acKey && (await withOverlay(() => inTime(concludedKinds.Move.fetch(acKey), patience)).catch(reportError));
  // The device has given it its number, whether the server knows that by now or not.
  if (saved) return { ...saved, isNumbered: true };
  const { singleTHeMove } = printable;
  const move = { ...printable, singleTHeMove: singleTHeMove && { ...singleTHeMove, acKey: acKey ?? singleTHeMove.acKey } };
  return { ...savedMove(move, deliveryNotesBehind({ fromDocAcKeys }, user)), ...(!acKey && { unsent: { place } }) };
}

/**
 * The app has ended before these bills were printed. Their customers have paid, and a cashier who doesn't hear of them sells and charges again.
 */
export async function offerUnprinted(places: QueuePlace[]): Promise<void> {
  const left = places.filter(takeInHand);
  // The server may refuse one of which it has heard nothing yet: then it is a draft again, and there is nothing to print.
  await sendWaiting({ patience: customersPatience });
  for (const place of left) await offer(place);
}

async function offer(place: QueuePlace): Promise<void> {
  const { db } = localData();
  const user = currentUser();
  await countAsIssued(db, place);
  const bill = await unprintedBill(db, place);
  const type = documentTypes(user).find(({ id }) => id === place.userDocId);
  if (!bill || !user || !type) return;
  const { singleTHeMove: move, singleVHeMoveFiscalisation: fiscal } = bill.printable;
  const total = formatMoney(move?.anForPay ?? 0, move?.acCurrency);
  const isWanted = await confirm(byKey('bill_was_not_printed', fiscal?.acHrfiskalNumber, total));
  // Without an answer the next start asks again.
  if (isWanted === undefined) return;
  if (isWanted && place.context === 'qoj_invoices') await printInvoice(bill.printable, type, user);
  else if (isWanted) await giveOutSaved(await billToPrint(bill, user), type, user);
  await forgetUnprinted(db, place);
}
