import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { activeSettings } from '../documentTypes.ts';
import { functionalityName, kindOf } from '../functionalities.ts';
import type { ListInput, Party } from './listing.ts';

/** Opens the list that documents of these types have. Answers a document's key when the user was to choose one. */
export async function openList(input: ListInput): Promise<string | undefined> {
  const { functionality } = activeSettings(input.types);
  const list = input.party ? 'moveList' : kindOf(functionality).list;
  if (!list) await showError(byKey('unknown_functionality_try_upgrading_the_application', functionalityName(functionality)));
  else return open(list, input) as Promise<string | undefined>;
}

/** Shows the documents that a customer got from the company, or a supplier sent it. The direction of `type` says which of the two it is. */
export async function openPartyHistory(type: DocumentType, { docType, code, title }: Party): Promise<void> {
  const party = { docType: docType.trim(), code: code.trim(), title: title?.trim() || undefined };
  if (!party.docType || !party.code) throw new Error('A history needs a document type and a customer');
  await openList({ types: [type], isHistory: true, party });
}
