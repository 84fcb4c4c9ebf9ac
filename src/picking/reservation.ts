import { functionalityGroup } from '../documents/functionalities.ts';
import { reportError } from '../reports/reports.ts';
import { byItself, changeToldByCaller, handledMutation, repeatable, toldByCaller, unnoticed } from '../server/handled.ts';
import type { DocumentType } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { CheckIfDocumentIsReservedMutation, UnreserveDocumentMutation } from './picking.generated.ts';

interface Reserved {
  acKey: string;
  /** Its type. */
  from: DocumentType;
}

const reserved = ({ acKey, from }: Reserved) => ({ acKey, isMove: functionalityGroup(from) === 'Move' });

/** Reserves an order, so that two people don't pick the same goods. False: somebody else does, and the user knows it. */
export async function reserve(order: Reserved): Promise<boolean> {
  if (await claim(order)) return true;
  await showError(byKey('order_reserved_by_somebody_else'));
  return false;
}

/** The newest claim. An order that is given back before that has arrived would stay reserved. */
let claiming: Promise<unknown> = Promise.resolve();

/** Reserves the order for the user, if nobody else has it. True: it is theirs. */
export async function claim(order: Reserved, how?: typeof toldByCaller): Promise<boolean> {
  const answer = handledMutation(CheckIfDocumentIsReservedMutation, reserved(order), how);
  claiming = answer.catch(() => {});
  return (await answer).checkIfDocumentIsReserved === true;
}

/** In milliseconds. */
const betweenClaims = 10_000;

/**
 * Keeps an order reserved of which the server may book a document at any moment, which ends the reservation. `onLoss`: somebody else has it by now.
 * Call the answer to stop.
 */
export function keepReserved(order: Reserved, onLoss: () => unknown): () => void {
  let isWanted = true;
  const stop = () => {
    isWanted = false;
    clearInterval(timer);
  };
  const renew = async () => {
    const isOurs = await claim(order, byItself).catch(() => undefined);
    if (isOurs !== false || !isWanted) return;
    stop();
    onLoss();
  };
  const timer = setInterval(renew, betweenClaims);
  void renew();
  return stop;
}

/** Ends the reservation of an order of which nothing is picked any more. Nobody waits for that. */
export const letGo = (order: Reserved) => handledMutation(UnreserveDocumentMutation, reserved(order), unnoticed).catch(reportError);

/** Ends an order's reservation: others may pick it again. A failure is thrown, after the user has tried again. */
export async function release(order: Reserved): Promise<void> {
  await withOverlay(() => claiming);
  await repeatable(async () => {
    // It may have ended long ago. Then somebody else may have the order by now, and keeps it.
    if (!(await claim(order, toldByCaller))) return;
    await handledMutation(UnreserveDocumentMutation, reserved(order), changeToldByCaller);
  });
}
