import type { DocumentType } from '../session/user.ts';

/** A document of document management on the screen, or several that are made at once: they take no files. */
export interface FileReceiver {
  type: DocumentType;
  acceptsFiles(): boolean;
  addFiles(files: File[]): void;
}

/** The newest is last. */
const open: FileReceiver[] = [];

const waiting: (() => void)[] = [];
/** Answers when the next document's page is there. */
export const nextOpenDocument = () => new Promise<void>((opened) => waiting.push(opened));

/** A document's page says that it is there, so that shared files can go into it. Call the answer when the page closes. */
export function registerFileReceiver(document: FileReceiver): () => void {
  open.push(document);
  for (const opened of waiting.splice(0)) opened();
  return () => void open.splice(open.lastIndexOf(document), 1);
}

/** The document that takes shared files. It is the one on top: the user doesn't see those below it. */
export function openDocumentAcceptingFiles(): FileReceiver | undefined {
  const newest = open.at(-1);
  return newest?.acceptsFiles() ? newest : undefined;
}
