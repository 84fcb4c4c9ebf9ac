import { failureText } from '../../server/failure.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import { byKey } from '../../text/texts.ts';
import { GetTMnDocumentQuery } from '../documents.generated.ts';
import { GetTMnDocumentFilesQuery } from '../files.generated.ts';
import { GetTMnDocumentMetadataQuery } from '../metadata.generated.ts';
import { type ArchiveDocument, idOf, type Known } from './document.ts';
import { fileOf } from './documentFiles.ts';
import { inOrder } from './fields.ts';

const fresh = { ...unnoticed, fetchPolicy: 'network-only' } as const;

/** What the server has of a document now: a list may show how it was an hour ago. */
export async function readDocument(anQid: number): Promise<Known> {
  const [{ singleTMnDocumentsWithStatus: found }, { tMnDocumentMetaData: values }] = await Promise.all([
    handledQuery(GetTMnDocumentQuery, { byAnQid: anQid }, fresh),
    handledQuery(GetTMnDocumentMetadataQuery, { nQId: anQid }, fresh),
  ]);
  if (!found?.document) throw new Error(byKey('archive_document_is_gone'));
  const fields = values?.flatMap((value) => (value ? { ...value.anClassificationMetaQ, acValue: value.acValue } : [])) ?? [];
  return { document: found.document, statusName: found.status?.acName, fields: inOrder(fields) };
}

export async function readFiles({ type, state, anQid }: ArchiveDocument) {
  const byAnDocumentQId = idOf(state) ?? anQid ?? 0;
  const { allTMnDocumentFiles: files } = await handledQuery(GetTMnDocumentFilesQuery, { documentTypeId: type.id, byAnDocumentQId }, fresh);
  return files?.filter((file) => file !== null) ?? [];
}

/** Reads a document that was opened by its number, all of it at once. Answers why that can't be done. */
export async function load(document: ArchiveDocument): Promise<string | undefined> {
  if (document.state.known || !document.anQid) return;
  try {
    const [known, files] = await Promise.all([readDocument(document.anQid), readFiles(document)]);
    document.change(() => ({ known, files: files.map(fileOf) }));
  } catch (failure) {
    return failureText(failure);
  }
}

/** The files as the server has them. Whatever was done to them here is forgotten. */
export async function reloadFiles(document: ArchiveDocument): Promise<void> {
  const files = await readFiles(document);
  document.change(() => ({ files: files.map(fileOf) }));
}
