/*
 * Lists a document's files as cards and lets the user open them, mark them for removal, take that
 * back, or reload them by pulling down. The cards are drawn from the document's own state, so a
 * change made through document.change comes back to them through useDocument. Reloading goes by
 * the document's id and asks first if there are unsent files.
 */
import RestoreIcon from '@mui/icons-material/RestoreFromTrash';
import { type ArchiveDocument, idOf, useDocument } from '../../files/document/document.ts';
import { type DocumentFile, fileRights, isUnsent, withRemovalTurned } from '../../files/document/documentFiles.ts';
import { reloadFiles } from '../../files/document/load.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { useUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { useAppearance } from '../../ui/appearance.ts';
import { classes } from '../../ui/classes.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import { open } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { VerdictButtons } from '../approval/VerdictButtons.tsx';
import { FileState } from '../previews/FileState.tsx';
import { FileThumbnail } from '../previews/FileThumbnail.tsx';
import type { DocumentTabProps } from './documentTabs.tsx';
import css from './FilesTab.module.css';

/** A document's files, with what still has to happen to each. */
export function FilesTab({ document, close }: DocumentTabProps) {
  const files = useDocument(document, (state) => state.files);
  // The appearance setting for pickers also decides here whether the cards stand in one column.
  const inOneColumn = useAppearance((look) => look.useListViewOnPickers);
  return (
    <>
      <PullToRefresh onRefresh={() => refresh(document)}>
        {!files.length && <PaneHint text={byKey('document_has_no_files')} />}
        <div className={classes(css.files, inOneColumn && css.inOneColumn)}>
          {files.map((file) => (
            <FileCard key={file.id} document={document} file={file} />
          ))}
        </div>
      </PullToRefresh>
      <VerdictButtons document={document} close={close} />
    </>
  );
}

function FileCard({ document, file }: { document: ArchiveDocument; file: DocumentFile }) {
  // The right to remove depends on the document's type and on who is signed in, and is then asked
  // for the single file.
  const { mayRemove } = fileRights(document.type, useUser()?.pantheonUser?.pantheonAnUserId);
  // One function both marks a file and takes the mark back, which is why deleting and the cancel
  // button share it. It works on the files as they are at the time of the change, not on those of
  // the last render.
  const turn = () => document.change(({ files }) => ({ files: withRemovalTurned(files, file.id) }));
  return (
    <ListItem
      data-testid="archive-file"
      onClick={() => open('archiveFile', { document, file: file.id })}
      noBodyPadding
      body={
        <div className={css.file}>
          <div>
            <strong>{file.name || ' - '}</strong>
            <FileState file={file} />
          </div>
          <FileThumbnail file={file} />
        </div>
      }
      onDelete={mayRemove(file) ? turn : undefined}
      name={file.name}
      // One that the server has is only marked, until the document is saved.
      skipDeleteQuestion={!!file.anQid}
      sideAction={file.isRemoved ? { label: byKey('cancel_deleting'), icon: <RestoreIcon />, color: '#2e7d32', run: turn } : undefined}
    />
  );
}

async function refresh(document: ArchiveDocument) {
  // A snapshot for the checks below; nothing needs to be redrawn here, so the state is read
  // without subscribing.
  const state = document.now();
  const anQid = idOf(state);
  // Without an id there is nothing on the server to reload from, and during a save the files are
  // left alone.
  if (!anQid || state.saving) return;
  const question = byKey('tmn_document_files_have_unsaved_changes_are_you_sure_reload');
  // The question comes up only if at least one file is unsent; a refusal keeps the list as it is.
  if (state.files.some(isUnsent) && !(await confirm(question, { destructive: true }))) return;
  // A failure is told to the user and ends here, so the pull finishes normally either way.
  await reloadFiles(document, anQid).catch(tellFailure);
}
