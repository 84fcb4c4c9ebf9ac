import type { Customer } from '../../customers/customer.ts';
import type { THeMovePagedQueryVariables, THeOrderPagedQueryVariables } from '../../server/types.generated.ts';
import { type DocumentType, type DocumentTypeLink, type DocumentTypePair, documentTypes, type User } from '../../session/user.ts';
import { isSameText } from '../../text/strings.ts';
import { activeSettings, isHistoryIgnored } from '../documentTypes.ts';

type Subject = Pick<Customer, 'acSubject'>;

/** A customer or supplier, with the code of the document type for which their documents are looked at. */
export interface Party {
  docType: string;
  code: string;
  title?: string;
}

/** The values with which a list of documents is opened. */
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
  /** The customer whose documents are shown; the user can take this filter away. */
  receiver?: Subject;
  /** The same for whom an order is delivered to. */
  consignee?: Subject;
  /** The customer or supplier whose documents are shown, in place of those of the listed types. */
  party?: Party;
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
  /** Which goods of a source are meant, when a filter says so. */
  modifierChar?: string;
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

/** The value of a setting for this list; nothing where it isn't heeded. */
export const setting = <Name extends keyof DocumentType>(list: Listing, name: Name): NonNullable<DocumentType[Name]> | undefined =>
  (heeds(list, name) ? list.settings[name] : undefined) ?? undefined;

/** The documents that a list is about. Where the settings don't let users see those of others, they see what they entered themselves. */
export function listedDocuments(list: Listing) {
  const { types, acKeys = [], settings, user } = list;
  const onlyOwn = heeds(list, 'showAllDocumentsNotOnlyAnUserIns') && !settings.showAllDocumentsNotOnlyAnUserIns;
  return {
    docTypes: acKeys.length ? undefined : types.flatMap(({ type }) => type ?? []),
    acKeyIn: acKeys,
    anUserIns: onlyOwn ? (user?.pantheonUser?.pantheonAnUserId ?? 0) : undefined,
  };
}

/** Stands for a user whom the ERP doesn't know: no document is theirs. */
export const nobody = ' - ';

/** The code by which documents name the user as the one that gets the goods, or gives them out. */
export const codeOf = (user: User | undefined): string => user?.pantheonUser?.pantheonAcUserId?.trim() || nobody;

/** Who gets the goods of a document and who gives them out, as far as pairs of document types ask for it. */
export interface Parties {
  acReceiver?: string | null;
  acIssuer?: string | null;
}

/** Whether another document may be made of one between these parties: some pairs take only the user's own, and their lists show no others. */
export function mayBecome({ acReceiver, acIssuer }: Parties, pair: DocumentTypePair, user: User | undefined): boolean {
  const isUsers = (code: string | null | undefined) => code === undefined || isSameText(code, codeOf(user));
  return (!pair.filterByUserOnAcReceiver || isUsers(acReceiver)) && (!pair.filterByUserOnAcIssuer || isUsers(acIssuer));
}

/** By these a list shows only what is the user's own. */
const ownOnly = [
  'anUserIns',
  'showOnlyDocumentsWhereAnClerkIs',
  'showOnlyDocumentsWhereAnNoteClerkIs',
  'showOnlyDocumentsWhereAnClerkIsOnReceiverOrIssuer',
  'filterByCurrentUserIdIsAnSigner1',
] satisfies (keyof THeMovePagedQueryVariables | keyof THeOrderPagedQueryVariables)[];

/** Whether the documents of such a user are wanted. The server isn't asked for them: it would answer everybody's. */
export const isForNobody = (variables: object, user: User | undefined): boolean =>
  Object.values(variables).includes(nobody) ||
  (!user?.pantheonUser?.pantheonAnUserId &&
    Object.entries(variables).some(([name, value]) => value != null && value !== false && (ownOnly as string[]).includes(name)));

/** The last documents come first, unless the settings want it otherwise; documents that were asked for one by one stand from first to last. */
export function startOrder<Kind extends 'Move' | 'Order' | 'Woex'>(list: Listing, kind: Kind) {
  const ascending = setting(list, `default${kind}DocumentSortAscending`);
  const field = setting(list, `default${kind}DocumentSortField`) ?? 'AC_KEY';
  type Field = Exclude<NonNullable<DocumentType[`default${Kind}DocumentSortField`]>, '%future added value'>;
  return { field: field as Field, descending: !ascending && !list.acKeys?.length };
}

/** One new document can be made of several here. */
export const takesSeveral = ({ to, pair, isHistory, picksKeyFor }: ListInput) =>
  !!to && !!pair?.allowSelectingMultipleDocumentsToCreateFrom && !isHistory && !picksKeyFor;
