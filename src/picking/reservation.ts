import { functionalityGroup } from '../documents/functionalities.ts';
import { handledMutation } from '../server/handled.ts';
import type { DocumentType } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { CheckIfDocumentIsReservedMutation, UnreserveDocumentMutation } from './picking.generated.ts';

interface Reserved {
  acKey: string;
  /** Its type. */
  from: DocumentType;
}

const reserved = ({ acKey, from }: Reserved) => ({ acKey, isMove: functionalityGroup(from) === 'Move' });

/** Reserves an order, so that two people don't pick the same goods. False: somebody else does, and the user knows it. */
export async function reserve(order: Reserved): Promise<boolean> {
  const { checkIfDocumentIsReserved: isMine } = await handledMutation(CheckIfDocumentIsReservedMutation, reserved(order));
  if (!isMine) await showError(byKey('order_reserved_by_somebody_else'));
  return isMine === true;
}

/** Ends an order's reservation: others may pick it again. A failure is thrown, after the user has read it and tried again. */
export const release = (order: Reserved) =>
  handledMutation(UnreserveDocumentMutation, reserved(order), { allowRetry: true, mustBeDone: true });
