import { StaleAnswer } from '../../../server/failure.ts';
import {
  addOnce,
  changeToldByCaller,
  endsSession,
  handledMutation,
  handledQuery,
  repeatable,
  toldByCaller,
} from '../../../server/handled.ts';
import { AddTHeDocMutation, DeleteTHeDocMutation, GetTHeDocsAcPhoneUIDQuery } from '../../attachments.generated.ts';

/** The numbers of the files that the document of this name has. */
async function attached(acPhoneUID: string) {
  const { tHeDocs } = await handledQuery(GetTHeDocsAcPhoneUIDQuery, { acPhoneUID }, toldByCaller);
  return tHeDocs?.flatMap((entry) => entry?.anQid ?? []) ?? [];
}

/** Adds files to the document of this name, each once. One that is refused holds up no other: the user has read why. `onAdded` follows each. */
export async function attach(files: readonly File[], acPhoneUID: string, onAdded: () => unknown): Promise<void> {
  for (const file of files) {
    const add = async () => {
      const acPicture = [...new Uint8Array(await file.arrayBuffer())];
      await handledMutation(AddTHeDocMutation, { acPicture, acPhoneUID }, changeToldByCaller);
    };
    try {
      await addOnce(async () => (await attached(acPhoneUID)).length, add, file.name);
    } catch (failure) {
      if (failure instanceof StaleAnswer || endsSession(failure)) throw failure;
      continue;
    }
    await onAdded();
  }
}

export const detach = (anQId: number, acPhoneUID: string): Promise<void> =>
  repeatable(async (isRepeated) => {
    if (isRepeated && !(await attached(acPhoneUID)).includes(anQId)) return;
    await handledMutation(DeleteTHeDocMutation, { anQId }, changeToldByCaller);
  });
