import { thisSession } from '../../server/transport.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { countEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo, showSnackBar } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import type { DraftPlace } from '../drafts/keeper.ts';
import { draftBox } from '../functionalities.ts';

/** Opens the list of this type's drafts, or says that there are none. `using`: they are made from other documents in this way. */
export async function showDrafts(type: DocumentType, using?: DocumentTypePair['functionality']) {
  const context = draftBox(type.functionality, using);
  if (!context) return;
  // Also when all of them lie in the bin: from there the user can bring them back.
  const { count } = await countEntries(localData().db, { context, userDocId: type.id }).executeTakeFirstOrThrow();
  await (count ? open('drafts', { type, context }) : showInfo(byKey('no_unfinished_documents_description')));
}

/** Says that this document lies in the bin now, with the way there: for types whose drafts the menu doesn't lead to. */
export async function offerBin({ type, place }: { type: DocumentType; place: DraftPlace }) {
  const { count } = await countEntries(localData().db, { ...place, inBin: true }).executeTakeFirstOrThrow();
  const run = () => open('drafts', { type, context: place.context, inBin: true });
  const action = { label: byKey('show_deleted_unfinished_documents'), run };
  if (!count) return;
  const hide = showSnackBar(byKey('document_is_in_bin'), { action, duration: 8000 });
  // The bin is this user's own.
  thisSession().addEventListener('abort', hide);
}
