import { addOnce, changeToldByCaller, handledMutation, handledQuery, repeatable, toldByCaller } from '../../../server/handled.ts';
import { AddTHeDocMutation, DeleteTHeDocMutation, GetTHeDocsAcPhoneUIDQuery } from '../../attachments.generated.ts';

/** The numbers of the files that the document of this name has. */
async function attached(acPhoneUID: string) {
  const { tHeDocs } = await handledQuery(GetTHeDocsAcPhoneUIDQuery, { acPhoneUID }, toldByCaller);
  return tHeDocs?.flatMap((entry) => entry?.anQid ?? []) ?? [];
}

/** Adds a file to the document of this name, once. */
export async function attach(file: Blob, acPhoneUID: string): Promise<void> {
  const acPicture = [...new Uint8Array(await file.arrayBuffer())];
  await addOnce(
    async () => (await attached(acPhoneUID)).length,
    () => handledMutation(AddTHeDocMutation, { acPicture, acPhoneUID }, changeToldByCaller),
  );
}

export const detach = (anQId: number, acPhoneUID: string): Promise<void> =>
  repeatable(async (isRepeated) => {
    if (isRepeated && !(await attached(acPhoneUID)).includes(anQId)) return;
    await handledMutation(DeleteTHeDocMutation, { anQId }, changeToldByCaller);
  });
