import { failureText } from '../../server/failure.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { GetTMnDocumentQuery } from '../documents.generated.ts';
import { GetTMnDocumentFilesQuery } from '../files.generated.ts';
import { GetTMnDocumentMetadataQuery } from '../metadata.generated.ts';
import type { ArchiveDocument, Known } from './document.ts';
import { fileOf, withServerFiles } from './documentFiles.ts';
import { type Field, inOrder } from './fields.ts';

/** Reads the document as the server has it now: a list may show how it was an hour ago. */
export async function readDocument(anQid: number): Promise<Known> {
  const now = await findDocument(anQid);
  if (!now) throw new Error(byKey('archive_document_is_gone'));
  return now;
}

/** The same; nothing when the server no longer has it. */
export async function findDocument(anQid: number): Promise<Known | undefined> {
  const [{ singleTMnDocumentsWithStatus: found }, fields] = await Promise.all([
    handledQuery(GetTMnDocumentQuery, { byAnQid: anQid }, unnoticed),
    readFields(anQid),
  ]);
  return found?.document ? { document: found.document, statusName: found.status?.acName, fields } : undefined;
}

export async function readFields(anQid: number): Promise<Field[]> {
  const { tMnDocumentMetaData: values } = await handledQuery(GetTMnDocumentMetadataQuery, { nQId: anQid }, unnoticed);
  return inOrder(withoutNulls(values).map(({ anClassificationMetaQ, acValue }) => ({ ...anClassificationMetaQ, acValue })));
}

export async function readFiles({ id: documentTypeId }: DocumentType, byAnDocumentQId: number) {
  const { allTMnDocumentFiles: files } = await handledQuery(GetTMnDocumentFilesQuery, { documentTypeId, byAnDocumentQId }, unnoticed);
  return withoutNulls(files);
}

/** Reads a document that was opened by its number, all of it at once. Answers why that can't be done. */
export async function loadDocument(document: ArchiveDocument): Promise<string | undefined> {
  const { type, anQid } = document;
  if (document.now().known || !anQid) return;
  try {
    const [known, files] = await Promise.all([readDocument(anQid), readFiles(type, anQid)]);
    document.change(() => ({ known, files: files.map(fileOf) }));
  } catch (failure) {
    return failureText(failure);
  }
}

/** The files as the server has them. Whatever was done to them here before is forgotten. */
export async function reloadFiles(document: ArchiveDocument, anQid: number): Promise<void> {
  const { files: before } = document.now();
  const onServer = await readFiles(document.type, anQid);
  document.change(({ files }) => ({ files: withServerFiles(files, before, onServer) }));
}
