import { dprint } from '../../reports/log.ts';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { countDocuments, refuseWhileDocumentsWait } from '../drafts/waitingDocuments.ts';
import { localData } from '../localData.ts';
import { LocalDataError } from '../trouble.ts';

/** Replaces the user's data on this device by those of a database file, if they agree. Answers whether it was done. */
export async function importDatabase(file: Blob): Promise<boolean> {
  try {
    const data = localData();
    await refuseWhileDocumentsWait(data.db);
    const arriving = await withOverlay(async () => data.tryImport(new Uint8Array(await file.arrayBuffer()))).catch(refuseFile);
    const { count } = await countDocuments(data.db).executeTakeFirstOrThrow();
    if (!(await confirm(byKey('import_replaces_documents', count, arriving), { destructive: true }))) return false;
    await withOverlay(() => data.replaceByImport());
    return true;
  } catch (error) {
    dprint('import refused', error);
    await showError(failureText(error));
    return false;
  }
}

/** Refuses a file in words of our own: those of SQLite tell the user nothing. */
function refuseFile(error: unknown): never {
  throw error instanceof LocalDataError ? error : new Error(byKey('import_file_unsuitable'), { cause: error });
}
