import { create } from 'zustand';
import { pickAnyFiles } from '../../../files/pickAnyFiles.tsx';
import { dprint } from '../../../reports/log.ts';
import { byKey, type TextKey } from '../../../text/texts.ts';
import { discard, UploadRefused, upload } from './upload.ts';

const most = 5;

/** A file for a message that is being written. It goes to the server at once: with `uploadId` it is there, with a `problem` it never will be. */
export interface Attachment {
  number: number;
  file: File;
  uploadId?: string;
  problem?: string;
}

export type Attachments = ReturnType<typeof newAttachments>;

/** The files of one message. The server keeps none that isn't sent. */
export function newAttachments() {
  const use = create<{ files: readonly Attachment[] }>(() => ({ files: [] }));
  const files = () => use.getState().files;
  const isThere = (number: number) => files().some((file) => file.number === number);
  let last = 0;
  let onTheirWay: readonly string[] = [];

  const discardUnsent = ({ uploadId }: Attachment) => uploadId && !onTheirWay.includes(uploadId) && discard(uploadId);

  const change = (number: number, change: Partial<Attachment>) =>
    use.setState({ files: files().map((file) => (file.number === number ? { ...file, ...change } : file)) });

  async function add(file: File) {
    const number = last++;
    use.setState({ files: [...files(), { number, file }] });
    try {
      const uploadId = await upload(file);
      if (isThere(number)) change(number, { uploadId });
      else discard(uploadId);
    } catch (error) {
      if (!(error instanceof UploadRefused)) dprint('Portal upload failed', error);
      change(number, { problem: error instanceof UploadRefused ? error.message : byKey('portal_upload_failed') });
    }
  }

  return {
    /** For the screen. */
    use,

    add,

    /** Lets the user choose more. Answers what they should know. */
    async pick(): Promise<TextKey | undefined> {
      if (files().length >= most) return 'portal_upload_too_many';
      const picked = await pickAnyFiles();
      const free = most - files().length;
      for (const file of picked.slice(0, free)) void add(file);
      return picked.length > free ? 'portal_upload_too_many' : undefined;
    },

    remove(number: number) {
      const removed = files().find((file) => file.number === number);
      use.setState({ files: files().filter((file) => file !== removed) });
      if (removed) discardUnsent(removed);
    },

    /** A message with them was sent; until it is certain that it didn't arrive, they may belong to it. */
    setOnTheirWay(uploadIds: readonly string[]) {
      onTheirWay = uploadIds;
    },

    /** They belong to a message now. */
    forget(uploadIds: readonly string[]) {
      use.setState({ files: files().filter(({ uploadId = '' }) => !uploadIds.includes(uploadId)) });
    },

    /** The user has left the message. */
    discardAll() {
      const left = files();
      use.setState({ files: [] });
      left.forEach(discardUnsent);
    },
  };
}

/** The numbers of the uploaded files: a message can take these along. */
export const uploadIdsOf = (files: readonly Attachment[]) => files.flatMap(({ uploadId }) => uploadId ?? []);

/** Why a message with these files can't be sent yet. */
export function attachmentProblem(files: readonly Attachment[]): TextKey | undefined {
  if (files.some(({ uploadId, problem }) => !uploadId && !problem)) return 'portal_upload_in_progress';
  if (files.some(({ problem }) => problem)) return 'portal_upload_remove_failed';
}
