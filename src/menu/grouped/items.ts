import { functionalityName } from '../../documents/functionalities.ts';
import type { DocumentType, MobileSettings } from '../../session/user.ts';
import { type Destination, toList } from '../destinations.ts';
import { canCreate } from '../kinds.ts';
import { choicesOf, type MenuItem, type SourceType } from './groups.ts';

/** The title of a document type on its card: the company's note, or else its name, its code or both, as the user has chosen. */
export function itemTitle(
  { documentNote, acName, functionality, type }: DocumentType,
  settings: Pick<MobileSettings, 'useDocumentTypeCodesInTitles'> | null | undefined,
): string {
  if (documentNote) return documentNote;
  if (!acName?.trim()) return functionalityName(functionality);
  const onlyCode = settings?.useDocumentTypeCodesInTitles;
  if (!type || onlyCode === false) return acName.trim();
  return onlyCode ? type : `${acName.trim()} (${type})`;
}

export const sourceTitle = ({ pair, type }: SourceType) =>
  pair.documentNote?.trim() || type.acName?.trim() || functionalityName(type.functionality);

/** The documents from which one of this type is made. */
export const toSources = ({ type }: MenuItem, sources: SourceType[]): Destination =>
  toList({ types: sources.map((source) => source.type), to: type, pair: sources[0]?.pair });

/** The place to which a tap on the card leads: the documents from which one is made, if the user needn't choose their type, or a new one. */
export function toItem(item: MenuItem): Destination | undefined {
  const { type, sources } = item;
  const isOneList = type.groupAllDocumentTypesAtThisPoint || !choicesOf(item).length;
  if (sources.length > 0 && isOneList) return toSources(item, sources);
  return canCreate(type) ? { page: 'newDocument', input: { type } } : undefined;
}
