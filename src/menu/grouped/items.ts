import { functionalityName } from '../../documents/functionalities.ts';
import type { DocumentType, MobileSettings } from '../../session/user.ts';
import { type Destination, toList } from '../destinations.ts';
import { canCreate } from '../kinds.ts';
import { choicesOf, type MenuItem, type SourceType } from './groups.ts';

/** What a document type is called on its card. A note of the company counts more than whether the user wants to see codes. */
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

/** Where a tap on the card leads: to the documents from which one is made, when the user needn't choose their type, or to a new one. */
export function toItem(item: MenuItem): Destination | undefined {
  const { type, sources } = item;
  const isOneList = type.groupAllDocumentTypesAtThisPoint || !choicesOf(item).length;
  if (sources.length > 0 && isOneList) return toSources(item, sources);
  return canCreate(type) ? { page: 'newDocument', input: { type } } : undefined;
}
