import { create } from 'zustand';
import { type SharedEntry, sharedFiles } from '../device/sharing/sharedFiles.ts';
import { useSession } from '../session/session.ts';

/** Files that were shared together; none when it was only a text. */
export interface Batch {
  id: string;
  files: File[];
}

/** Files that other apps have shared and nobody has taken care of yet, the oldest first. */
export const useShareInbox = create<{ waiting: readonly Batch[] }>(() => ({ waiting: [] }));

// Files that one user has shared are never offered to the next. Files that came while nobody was signed in wait for the next user who signs in.
useSession.subscribe(({ session }, { session: before }) => {
  if (!before || session?.mark === before.mark) return;
  useShareInbox.setState({ waiting: [] });
  sharedFiles.forget();
});

const seen = new Set<string>();

export function receiveShared(entries: readonly SharedEntry[]) {
  const batches = [...new Set(entries.map(({ batchId }) => batchId))]
    .filter((id) => !seen.has(id))
    .map((id) => ({ id, files: entries.flatMap(({ batchId, file }) => (batchId === id && file ? [withExtension(file)] : [])) }));
  for (const { id } of batches) seen.add(id);
  if (batches.length) useShareInbox.setState(({ waiting }) => ({ waiting: [...waiting, ...batches] }));
}

export function nextBatch(): Batch | undefined {
  const [next, ...waiting] = useShareInbox.getState().waiting;
  if (next) useShareInbox.setState({ waiting });
  return next;
}

const extensions: Record<string, string> = {
  'application/pdf': 'pdf',
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/heic': 'heic',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'application/xml': 'xml',
  'text/xml': 'xml',
  'text/plain': 'txt',
  'text/csv': 'csv',
  'application/msword': 'doc',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/zip': 'zip',
};

/** Some apps share a file without the end of its name, by which everybody later knows what it is. */
function withExtension(file: File): File {
  const extension = extensions[file.type.toLowerCase()];
  const hasOne = /.\.[^.]+$/.test(file.name);
  return hasOne || !extension ? file : new File([file], `${file.name}.${extension}`, { type: file.type });
}
