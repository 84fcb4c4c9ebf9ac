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
import { inThisSession, thisSession } from '../../../server/transport.ts';
import { holdUnsaved } from '../../../ui/unsaved.ts';
import { AddTHeDocMutation, DeleteTHeDocMutation, GetTHeDocsAcPhoneUIDQuery } from '../../attachments.generated.ts';
import type { OpenDocument } from '../openDocument.ts';

/** The numbers of the files that the document of this name has. */
async function attached(acPhoneUID: string) {
  const { tHeDocs } = await handledQuery(GetTHeDocsAcPhoneUIDQuery, { acPhoneUID }, toldByCaller);
  return tHeDocs?.flatMap((entry) => entry?.anQid ?? []) ?? [];
}

/** Adds files to a document, each once. One that is refused holds up no other: the user has read why. `onAdded` follows each. */
export async function attach(
  files: readonly File[],
  { now, markAsOwn }: Pick<OpenDocument, 'now' | 'markAsOwn'>,
  onAdded: () => unknown,
): Promise<void> {
  // Who goes back while they are on their way is asked whether to keep the document.
  if (files.length) markAsOwn();
  const missing = new Set(files);
  const release = holdUnsaved(() => (missing.size ? { name: [...missing].map(({ name }) => name).join(', ') } : undefined));
  const added = (file: File) => {
    missing.delete(file);
    return onAdded();
  };
  await attachEach(files, now().uid ?? '', added).finally(release);
}

async function attachEach(files: readonly File[], acPhoneUID: string, onAdded: (file: File) => unknown): Promise<void> {
  const session = thisSession();
  for (const file of files) {
    session.throwIfAborted();
    const add = async () => {
      const acPicture = [...new Uint8Array(await inThisSession(file.arrayBuffer()))];
      await handledMutation(AddTHeDocMutation, { acPicture, acPhoneUID }, changeToldByCaller);
    };
    try {
      await addOnce(async () => (await attached(acPhoneUID)).length, add, file.name);
    } catch (failure) {
      if (failure instanceof StaleAnswer || endsSession(failure)) throw failure;
      continue;
    }
    await onAdded(file);
  }
}

export const detach = (anQId: number, acPhoneUID: string): Promise<void> =>
  repeatable(async (isRepeated) => {
    if (isRepeated && !(await attached(acPhoneUID)).includes(anQId)) return;
    await handledMutation(DeleteTHeDocMutation, { anQId }, changeToldByCaller);
  });
