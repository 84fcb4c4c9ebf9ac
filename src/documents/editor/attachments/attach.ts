import { dprint } from '../../../reports/log.ts';
import { failureMessages, isRequestBodyTooLargeMessage } from '../../../server/failure.ts';
import { handledMutation, handledQuery } from '../../../server/handled.ts';
import { byKey } from '../../../text/texts.ts';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { AddTHeDocMutation, GetTHeDocsAcPhoneUIDQuery } from '../../attachments.generated.ts';

const toldHere = { silentErrorHandling: true } as const;

/**
 * Adds a file to the document of this name, once: whoever tries again because an answer got lost finds that it is there. False: it isn't, and
 * the user knows so.
 */
export async function attach(file: Blob, acPhoneUID: string): Promise<boolean> {
  const acPicture = [...new Uint8Array(await file.arrayBuffer())];
  let before: number | undefined;
  do {
    try {
      const { tHeDocs } = await handledQuery(GetTHeDocsAcPhoneUIDQuery, { acPhoneUID }, toldHere);
      const count = tHeDocs?.length ?? 0;
      before ??= count;
      if (count === before) await handledMutation(AddTHeDocMutation, { acPicture, acPhoneUID }, { ...toldHere, mustBeDone: true });
      return true;
    } catch (failure) {
      dprint('The file was not attached', failure);
      // No further try would change that, and the user has read it.
      if (failureMessages(failure).some(isRequestBodyTooLargeMessage)) return false;
    }
  } while (await confirm(byKey('error_retry')));
  return false;
}
