import { filesOf } from '../device/zip.ts';
import { dprint } from '../reports/log.ts';
import { reportError } from '../reports/reports.ts';
import { fileFromApi } from '../server/api.ts';
import { importDatabase } from '../storage/backups/importDatabase.ts';
import { byKey } from '../text/texts.ts';
import { showToast } from '../ui/dialogs/messages.tsx';
import { open } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';

/** Goes on with a database that the user has sent in with a problem report. Answers whether it was done. */
export async function importSentDatabase(): Promise<boolean> {
  const sent = await open('problemReportPicker');
  if (!sent) return false;
  const database = await withOverlay(async () => {
    const archive = await fileFromApi('SavedFile/Preview', { id: sent.id });
    const [copy] = filesOf(new Uint8Array(await archive.arrayBuffer())).values();
    return copy?.().blob();
  }).catch((error) => {
    dprint(`database ${sent.id} could not be fetched`, error);
    reportError(error);
  });
  const isImported = !!database && (await importDatabase(database));
  if (isImported || !database) showToast(byKey(isImported ? 'database_imported' : 'error_importing_database'));
  return isImported;
}
