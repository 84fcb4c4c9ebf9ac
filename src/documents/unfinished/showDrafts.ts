import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { countEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { draftBox } from '../functionalities.ts';

/** Opens the list of this type's drafts, or says that there are none. `using`: they are made from other documents in this way. */
export async function showDrafts(type: DocumentType, using?: DocumentTypePair['functionality']) {
  const context = draftBox(type.functionality, using);
  if (!context) return;
  // Also when all of them lie in the bin: from there the user can bring them back.
  const { count } = await countEntries(localData().db, { context, userDocId: type.id }).executeTakeFirstOrThrow();
  await (count ? open('drafts', { type, context }) : showInfo(byKey('no_unfinished_documents_description')));
}
