import type { MobileSettingsUpdateDtoInput } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { readJson } from '../text/json.ts';
import { concat } from '../text/strings.ts';
import type { UserQuery } from './user.generated.ts';

export type User = NonNullable<UserQuery['user']>;
export type CompanySettings = NonNullable<User['companySettings']>;
export type MobileSettings = NonNullable<User['mobileSettings']>;
/** The settings that are the user's own to change: those that the server takes back. */
export type OwnSettings = Pick<MobileSettings, keyof MobileSettingsUpdateDtoInput>;
export type DocumentType = NonNullable<NonNullable<User['documentTypes']>[number]>;
/** How documents of one type are made from documents of another. */
export type DocumentTypePair = NonNullable<NonNullable<User['documentTypePairs']>[number]>;
/** A way in the menu of the new document flow: documents of some types lead to documents of others. */
export type DocumentTypeLink = NonNullable<NonNullable<User['documentTypeLinks']>[number]>;
type ApplicationPacket = NonNullable<NonNullable<CompanySettings['applicationPackets']>[number]>['packet'];

export const documentTypes = (user: User | undefined): DocumentType[] => withoutNulls(user?.documentTypes);

const outbound: DocumentType['functionality'][] = ['ORDERS', 'INVOICES', 'DELIVERY_NOTES', 'INVOICE_DELIVERY_NOTES', 'QOJ_INVOICE'];

/** Whether goods or services leave the company with documents of this type. */
export const isOutbound = (type: Pick<DocumentType, 'functionality'> | undefined) => !!type && outbound.includes(type.functionality);

export const hasPacket = (user: User | undefined, packet: ApplicationPacket) =>
  user?.companySettings?.applicationPackets?.some((entry) => entry?.packet === packet) ?? false;

export const hasRole = (user: User | undefined, role: 'Tester' | 'Admin' | 'Tenant') =>
  user?.userRoles?.some((entry) => entry?.role?.name === role) ?? false;

/** Whether the user sees the analysis of their company's business. */
export const seesAnalysis = (user: User | undefined) => hasPacket(user, 'BUSINESS_ANALYTICS') && hasRole(user, 'Tenant');

/** Whether the user has no documents to work with, and comes for the analysis alone. */
export const seesOnlyAnalysis = (user: User | undefined) => user?.documentTypes?.length === 0 && seesAnalysis(user);

/** Whether one of the user's document types is worked with offline, so that the codebooks belong on the device. */
export const needsOfflineCodebooks = (user: User | undefined) => documentTypes(user).some((type) => type.recommendToMakeCodebooksOffline);

/** An account that never had settings has the plainest ones. */
const plainSettings = { useDarkTheme: false, useListViewOnPickers: false, useOnlyShortcuts: false } as MobileSettings;

export const withSettings = (user: User, changes: Partial<MobileSettings> | undefined): User =>
  changes ? { ...user, mobileSettings: { ...plainSettings, ...user.mobileSettings, ...changes } } : user;

/** The company that somebody works for, also of a person of whom the server tells little else. */
export const companyName = (user: { companySettings?: Pick<CompanySettings, 'pantheonCompanyName'> | null } | undefined) =>
  user?.companySettings?.pantheonCompanyName?.trim() ?? '';

/** The currency in which a company's documents begin; EUR where its settings name none. */
export const companyCurrency = (company: Pick<CompanySettings, 'primaryCurrency'> | null | undefined) =>
  company?.primaryCurrency?.trim() || 'EUR';

/** A user's name in lists: "Ana Kovačević (demo)". */
export function userLabel(user: User | undefined) {
  if (!user?.userName?.trim()) return ' - ';
  return `${firstAndLastName(user)} (${user.userName})`;
}

export const firstAndLastName = ({ firstName, lastName }: Pick<User, 'firstName' | 'lastName'>) =>
  concat([firstName?.trim(), lastName?.trim()]) ?? '';

/** The user's record as this device stored it. An app update may have changed its shape: then it is fetched again. */
export function storedUser(text: string | undefined): User | undefined {
  const user = readJson(text);
  return looksLikeUser(user) ? user : undefined;
}

const looksLikeUser = (user: Partial<User> | undefined): user is User =>
  typeof user?.id === 'string' &&
  typeof user.isDeleted === 'boolean' &&
  typeof user.useNewDocumentFlow === 'boolean' &&
  (user.userName ?? '').constructor === String &&
  (user.documentTypes ?? []).constructor === Array &&
  documentTypes(user as User).every((type) => typeof type.id === 'number' && typeof type.functionality === 'string');
