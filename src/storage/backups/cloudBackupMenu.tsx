import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import { handledMutation } from '../../server/handled.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, showActions } from '../../ui/actions.tsx';
import { confirm, showError, showToast } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { DeleteCloudBackedUpKeyValueStorageMutation } from './cloudBackup.generated.ts';
import { backUpDocuments, countDocumentsInCloudOnly, restoreDocuments } from './cloudBackup.ts';

const actions: Action[] = [
  { id: 'cloud_restore_all', run: restoreAll },
  { id: 'cloud_delete_all', run: deleteAll, icon: <DeleteIcon color="error" /> },
  { id: 'cloud_backup_all', run: backUpAll },
  { id: 'cancel', run: () => undefined },
];

/** Tells how many documents only the cloud has, and lets the user choose what to do. */
export async function openCloudBackup() {
  const missing = await countDocumentsInCloudOnly({ inBackground: false });
  if (!missing) showToast(byKey('no_missing_cloud_backed_up_documents_found'));
  await showActions('', actions, { text: byKey('youve_got_x_cloud_backed_up_documents_not_on_this_device', missing) });
}

async function restoreAll() {
  const restored = await withOverlay(restoreDocuments);
  showToast(byKey(restored ? 'documents_successfully_restored' : 'no_missing_cloud_backed_up_documents_found'));
}

async function deleteAll() {
  if (!(await confirm(byKey('are_you_sure_you_want_to_delete_all_cloud_backed_up_documents'), { destructive: true }))) return;
  const { deleteAllCloudBackedUpKeyValueStorageEntries: isDone } = await handledMutation(DeleteCloudBackedUpKeyValueStorageMutation);
  if (!isDone) await showError(byKey('unknown_error_occurred'));
}

async function backUpAll() {
  if (await backUpDocuments({ inBackground: false })) showToast(byKey('documents_successfully_backed_up'));
  else await showError(byKey('documents_not_backed_up'));
}
