import { handledQuery } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { open, stayingHere } from '../../ui/navigation.tsx';
import { GetClassificationMetadataQuery } from '../metadata.generated.ts';
import { pickAnyFiles } from '../pickAnyFiles.tsx';
import { newDocument } from './document.ts';

/** New documents of this type, from files that the user picks now. */
export const pickForNewDocuments = async (type: DocumentType): Promise<void> => createDocuments(type, await pickAnyFiles());

/** Makes one document of the files, or one of each: the user decides. `decided` is called before these open, or when the user has closed the question. */
export async function createDocuments(type: DocumentType, files: readonly File[], decided = () => {}): Promise<void> {
  if (!files.length) return;
  const isHere = stayingHere();
  const template = await templateOf(type);
  if (!template || !isHere()) return;
  const mode = files.length > 1 ? await pickMode() : 'one_document';
  decided();
  if (!mode) return;
  const me = currentUser()?.pantheonUser?.pantheonAnUserId;
  if (mode === 'document_per_file') {
    await open('archiveBatch', { type, documents: files.map((file) => newDocument(type, [file], template, me)) });
    return;
  }
  await open('archiveDocument', { type, document: newDocument(type, files, template, me) });
}

/** The fields that the type's documents usually have. Nothing when they couldn't be had, and the user doesn't want to try again. */
async function templateOf({ tMNAnClassifIcationQid: nQId }: DocumentType) {
  if (!nQId) return [];
  try {
    const { tMnClassificationMetaData: fields } = await handledQuery(GetClassificationMetadataQuery, { nQId }, { allowRetry: true });
    return withoutNulls(fields);
  } catch {
    // The user has read why.
  }
}

const pickMode = () =>
  showOptionPicker(
    byKey('tmn_multifile_mode_title'),
    ['one_document', 'document_per_file'] as const,
    (mode) => byKey(`tmn_multifile_mode_${mode}`),
    { mapToSubtitle: (mode) => byKey(`tmn_multifile_mode_${mode}_description`), mapToKey: (mode) => mode, showDismiss: true },
  );
