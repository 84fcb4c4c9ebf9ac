import type { Customer } from '../../customers/customer.ts';
import { type DocumentType, type DocumentTypeLink, type DocumentTypePair, documentTypes, type User } from '../../session/user.ts';
import { activeSettings, isHistoryIgnored } from '../documentTypes.ts';

/** What a list of documents is opened with. */
export interface ListInput {
  /** Documents of these types are listed. */
  types: DocumentType[];
  /** All documents, not only those that are still to be worked on. */
  isHistory?: boolean;
  /** The user chooses documents there to make one of this type, by the pair or the link. */
  to?: DocumentType;
  pair?: DocumentTypePair;
  link?: DocumentTypeLink;
  /** Only these documents. */
  acKeys?: string[];
  /** Only documents for him; he can be taken out of the filters. */
  receiver?: Customer;
  /** The same for whom an order is delivered to. */
  consignee?: Customer;
  /** The user only chooses a document's key, for another list that stands so. */
  picksKeyFor?: object;
}

/** A list while it is open. */
export interface Listing extends ListInput {
  /**
   * The settings that decide about the list as a whole: those of the type that is to be made, else of the first listed one. What is said about a
   * single document goes by its own type: `typeOf`.
   */
  settings: DocumentType;
  user: User | undefined;
  now: Date;
}

export const listing = (input: ListInput, user: User | undefined, now: Date): Listing => ({
  ...input,
  settings: activeSettings([input.to, ...input.types]),
  user,
  now,
});

/** The document's own type. The server may answer one that the user doesn't have: then the list's settings hold. */
export const typeOf = ({ acDocType }: { acDocType: string | null | undefined }, { types, user, settings }: Listing): DocumentType =>
  [...types, ...documentTypes(user)].find(({ type }) => type === acDocType) ?? settings;

/** Does the list heed this setting? Histories leave some out. */
export const heeds = ({ isHistory = false, settings }: Pick<Listing, 'isHistory' | 'settings'>, setting: string) =>
  !isHistoryIgnored(setting, isHistory, settings.historyViewIgnoredFilters);

/** What a setting says to the list, if anything. */
export const setting = <Name extends keyof DocumentType>(list: Listing, name: Name): NonNullable<DocumentType[Name]> | undefined =>
  (heeds(list, name) ? list.settings[name] : undefined) ?? undefined;

/** One new document can be made of several here. */
export const takesSeveral = ({ to, pair, isHistory, picksKeyFor }: ListInput) =>
  !!to && !!pair?.allowSelectingMultipleDocumentsToCreateFrom && !isHistory && !picksKeyFor;
