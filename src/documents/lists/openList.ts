import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { showNotAvailable } from '../../ui/notAvailable.ts';
import { activeSettings } from '../documentTypes.ts';
import { functionalityName, type ListPage, listPage } from '../functionalities.ts';
import type { ListInput, Party } from './listing.ts';

/** How to open the lists that exist. Whoever builds another one adds it here. */
const lists: { [Page in ListPage]?: (input: ListInput) => Promise<string | undefined> } = {
  moveList: (input) => open('moveList', input),
  orderList: (input) => open('orderList', input),
  woexList: (input) => open('woexList', input),
};

/** Opens the list that documents of these types have. Answers a document's key when the user was to choose one. */
export async function openList(input: ListInput): Promise<string | undefined> {
  const { functionality } = activeSettings(input.types);
  const page = listPage(functionality);
  if (!page) await showError(byKey('unknown_functionality_try_upgrading_the_application', functionalityName(functionality)));
  else if (!lists[page]) await showNotAvailable();
  else return lists[page](input);
}

/** What a customer had from the company, or a supplier sent it. The direction of `type` says which of the two he is. */
export async function openPartyHistory(type: DocumentType, { docType, code, title }: Party): Promise<void> {
  const party = { docType: docType.trim(), code: code.trim(), title: title?.trim() || undefined };
  if (!party.docType || !party.code) throw new Error('A history needs a document type and a customer');
  await open('moveList', { types: [type], isHistory: true, party });
}
