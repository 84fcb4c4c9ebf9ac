import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import ShareIcon from '@mui/icons-material/Share';
import UploadFileIcon from '@mui/icons-material/UploadFile';
import { pickFile } from '../../device/pickFile.ts';
import { shareFile } from '../../device/sharing/share.ts';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, showActions } from '../../ui/actions.tsx';
import { confirm, showError, showToast } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { localData } from '../localData.ts';
import { importDatabase } from './importDatabase.ts';

/** Answers whether the user has other data here now. */
type DataAction = Action<Promise<boolean>>;

const actions: DataAction[] = [
  { id: 'delete_data', icon: <DeleteIcon color="error" />, run: deleteData },
  { id: 'share_database', icon: <ShareIcon />, run: () => shareDatabase().then(() => false) },
  { id: 'import_database', icon: <UploadFileIcon />, run: importFromDevice },
];

/** Offers the actions for all the user's data on this device, and `more` after them. Answers whether the data are others now. */
export async function openDatabaseMenu(more: readonly DataAction[] = []): Promise<boolean> {
  return (await showActions(byKey('db'), [...actions, ...more])) ?? false;
}

async function deleteData() {
  const data = localData();
  if (!(await confirm(byKey('are_you_sure_you_want_to_delete_all_data'), { destructive: true }))) return false;
  try {
    await withOverlay(() => data.deleteAll());
    return true;
  } catch (error) {
    await showError(failureText(error));
    return false;
  }
}

/** Hands the user's database, or one of the copies that were kept of it, to somebody who can help. */
export async function shareDatabase(name?: string) {
  try {
    await withOverlay(async () => {
      const file = new File([await localData().read(name)], name ?? 'offline.db3', { type: 'application/vnd.sqlite3' });
      await shareFile(file, byKey('db'));
    });
  } catch (error) {
    await showError(failureText(error));
  }
}

async function importFromDevice() {
  const file = await pickFile();
  const isImported = !!file && (await importDatabase(file));
  if (isImported) showToast(byKey('database_imported'));
  return isImported;
}
