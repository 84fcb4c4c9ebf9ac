/*
 * Shows the pictures of one work and lets the user add one from the camera or gallery, or delete
 * one. Adding reads and prepares the picture first, then sends it through `addOnce`; deleting asks
 * first. Both end by invalidating the queries of saved files, so the list is fetched again.
 */
import CameraIcon from '@mui/icons-material/PhotoCameraOutlined';
import GalleryIcon from '@mui/icons-material/PhotoLibraryOutlined';
import { useQueryClient } from '@tanstack/react-query';
import { useRef } from 'react';
import { chooseFiles } from '../../device/chooseFiles.ts';
import { SavedFileTile } from '../../files/SavedFileTile.tsx';
import { AddSavedFileMutation, RemoveSavedFileMutation, SavedFilesQuery } from '../../files/savedFiles.generated.ts';
import { filesOfWork } from '../../files/savedFiles.ts';
import { reportError } from '../../reports/reports.ts';
import { addOnce, changeToldByCaller, handledMutation, handledQuery, toldByCaller } from '../../server/handled.ts';
import { thisSession } from '../../server/transport.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { QueryList } from '../../ui/frames/QueryList.tsx';
import { type PageTable, useBackGuard } from '../../ui/navigation.tsx';
import { savedPicture } from './savedPicture.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** A work that isn't saved yet has the number 0; then the client's id ties its pictures to it. */
    workImages: PageProps<{ workId: number; uniqueClientId: string }>;
  }
}

export default function WorkImagesPage({ workId, uniqueClientId }: PageTable['workImages']) {
  const client = useQueryClient();
  // The same filter serves the list and the count in `add`, so both look at the same pictures.
  const ofWork = filesOfWork(workId, uniqueClientId);
  // Matches by the query's name alone, so lists of saved files with other variables become stale
  // as well.
  const refresh = () => client.invalidateQueries({ predicate: ({ queryKey }) => queryKey[0] === SavedFilesQuery.name });
  // After a failure the user is asked here whether to send the picture again.
  const isSending = useRef(false);
  // Going back is refused while a picture is being sent.
  useBackGuard(async () => !isSending.current);
  const add = (source: 'camera' | 'gallery') => async () => {
    // Taken before the picker opens, since the user may stay there for long. If this session has
    // ended meanwhile, `throwIfAborted` stops here and the picture isn't sent under another one.
    const session = thisSession();
    let file: Awaited<ReturnType<typeof savedPicture>> | undefined;
    try {
      // Takes the first file, even if more were chosen. Without a photo `file` stays undefined and
      // `add` ends quietly below.
      const [photo] = await chooseFiles(source, { within: { width: 800, height: 800 } });
      file = photo && (await savedPicture(photo, workId, uniqueClientId));
    } catch (error) {
      // Covers choosing and reading the picture; failures in sending don't get here.
      reportError(error);
      return showError(byKey('picture_not_read'));
    }
    if (!file) return;
    session.throwIfAborted();
    isSending.current = true;
    try {
      // The first function counts the pictures that the server has for this work, the second sends
      // the new one. Both are marked as told by the caller, so that `addOnce` deals with their
      // failures.
      await addOnce(
        async () => (await handledQuery(SavedFilesQuery, ofWork, toldByCaller)).savedFiles?.length ?? 0,
        () => handledMutation(AddSavedFileMutation, { file }, changeToldByCaller),
      );
    } finally {
      // Also after a failure, or the user could no longer go back.
      isSending.current = false;
    }
    await refresh();
  };
  // Tells the tile whether the picture was deleted: false when the user declines, true after the
  // list was refreshed.
  const remove = async (fileId: number) => {
    if (!(await confirm(byKey('are_you_sure_you_want_to_delete_this_image'), { destructive: true }))) return false;
    await handledMutation(RemoveSavedFileMutation, { fileId });
    await refresh();
    return true;
  };
  return (
    <PageFrame
      data-testid="work-images-page"
      title={byKey('images')}
      bottom={
        <>
          <BigMaterialButton
            text={byKey('gallery')}
            icon={<GalleryIcon />}
            color="inherit"
            data-testid="add-image"
            onClick={add('gallery')}
          />
          <BigMaterialButton text={byKey('camera')} icon={<CameraIcon />} data-testid="add-photo" onClick={add('camera')} />
        </>
      }
    >
      <QueryList operation={SavedFilesQuery} variables={ofWork} items={({ savedFiles }) => withoutNulls(savedFiles)} keyOf={({ id }) => id}>
        {(file) => <SavedFileTile file={file} onDelete={() => remove(file.id)} />}
      </QueryList>
    </PageFrame>
  );
}
