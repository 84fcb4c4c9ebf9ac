import { functionalityGroup } from '../documents/functionalities.ts';
import { changeToldByCaller, handledMutation, repeatable, toldByCaller } from '../server/handled.ts';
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
  if (await claim(order)) return true;
  await showError(byKey('order_reserved_by_somebody_else'));
  return false;
}

/** Reserves the order for the user, if nobody else has it. True: it is theirs. */
const claim = async (order: Reserved, how?: typeof toldByCaller) =>
  (await handledMutation(CheckIfDocumentIsReservedMutation, reserved(order), how)).checkIfDocumentIsReserved === true;

/** Ends an order's reservation: others may pick it again. A failure is thrown, after the user has tried again. */
export const release = (order: Reserved): Promise<void> =>
  repeatable(async (isRepeated) => {
    // It may have ended already. Then it is given back once more, unless somebody else has the order by now.
    if (isRepeated && !(await claim(order, toldByCaller))) return;
    await handledMutation(UnreserveDocumentMutation, reserved(order), changeToldByCaller);
  });
