import type { DocumentType, DocumentTypeLink, DocumentTypePair, User } from '../session/user.ts';

/** A document type with all rights; its code is its id. */
export const aType = (id: number, functionality: DocumentType['functionality'], more: Partial<DocumentType> = {}) =>
  ({ id, type: String(id), functionality, create: true, read: true, update: true, delete: true, ...more }) as DocumentType;

export const readOnly = { create: false, update: false, delete: false };

export const aPair = (
  fromId: number,
  toId: number,
  functionality: DocumentTypePair['functionality'] = 'COPY',
  more: Partial<DocumentTypePair> = {},
) => ({ id: fromId * 100 + toId, fromId, toId, functionality, ...more }) as DocumentTypePair;

export const aLink = (from: number[], to: number[], more: Partial<DocumentTypeLink> = {}) =>
  ({
    id: 1,
    functionality: 'COPY',
    linkFrom: from.map((id) => ({ id })),
    linkTo: to.map((id) => ({ id })),
    ...more,
  }) as DocumentTypeLink;

export const aUser = (documentTypes: DocumentType[] | null, more: Partial<User> = {}) =>
  ({ documentTypes, documentTypePairs: [], documentTypeLinks: [], ...more }) as User;

/** Somebody who sees the analysis of their company's business. */
export const tenant = {
  companySettings: { applicationPackets: [{ packet: 'BUSINESS_ANALYTICS' }] },
  userRoles: [{ role: { name: 'Tenant' } }],
} as Partial<User>;
