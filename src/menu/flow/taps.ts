import { documentTypeTitle } from '../../documents/documentTypes.ts';
import { belongTogether } from '../../documents/functionalities.ts';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { goTo, toFeature, toList } from '../destinations.ts';
import type { Feature } from '../kinds.ts';
import { type FlowEntry, isOnItsOwn } from './entries.ts';

/** A new document: of a type on its own, or out of documents that the user chooses from a list. */
export async function openEntry(entry: FlowEntry) {
  const { from, to, link } = entry;
  if (isOnItsOwn(entry) && to[0]) return goTo({ page: 'newDocument', input: { type: to[0], from: from[0] } });
  const sources = await sourcesOf(entry);
  if (!sources) return;
  const isTogether = link?.useLinkSettings && link.groupAllCreatingDocumentTypesAtThisPoint;
  const targets = await takingPart(to, isTogether, 'pick_end_document_type');
  if (targets?.[0]) await goTo(toList({ types: sources, to: targets[0], link }));
}

/** A new document of one of the types to which the entry leads, out of documents that the user chooses from a list. */
export async function openTarget(entry: FlowEntry, to: DocumentType) {
  const types = await sourcesOf(entry);
  if (types) await goTo(toList({ types, to, link: entry.link }));
}

export async function openFeature(feature: Feature, types: DocumentType[], { link }: FlowEntry) {
  const isOneList = feature === 'List' && link?.groupAllDocumentTypesAtThisPoint && belongTogether(types);
  const chosen = types.length < 2 || isOneList ? types : await pick(types, 'select_document_type');
  if (chosen) await goTo(toFeature(feature, chosen, { link }));
}

const sourcesOf = ({ from, link }: FlowEntry) =>
  takingPart(from, link?.useLinkSettings && link.groupAllDocumentTypesAtThisPoint, 'pick_start_document_type');

/** The types that go on: all of them where the company works on them together, otherwise the one that the user picks. */
async function takingPart(types: DocumentType[], isTogether: boolean | undefined, question: TextKey) {
  if (types.length < 2) return types;
  if (!isTogether) return pick(types, question);
  if (belongTogether(types)) return types;
  await showError(byKey('invalid_settings_not_possible_to_combine_different_document_types'));
}

async function pick(types: DocumentType[], question: TextKey) {
  const settings = currentUser()?.mobileSettings;
  const picked = await showOptionPicker(byKey(question), types, (type) => documentTypeTitle(type, settings));
  return picked && [picked];
}
