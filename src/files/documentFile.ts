import { fileFromApi } from '../server/api.ts';

/** A file of a document in document management. */
interface DocumentFile {
  /** The server's number; one that was only added on the device has none. */
  anQid?: number | null;
  /** Changed on the device since the server got it. */
  isChanged?: boolean;
  /** What the device has of it. */
  content?: Blob | null;
}

/** What a document's file holds. The device has the newest content of what was added or changed there, the server that of the rest. */
export async function loadDocumentFile({ anQid, isChanged, content }: DocumentFile): Promise<Blob> {
  if (anQid && !isChanged) return fileFromApi('TMnFiles/File', { anQid });
  return content ?? new Blob();
}
