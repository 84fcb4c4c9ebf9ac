/*
 * Checks the order in which a customer's documents are chosen: a named history first, then filed
 * documents, then a plain list.
 */
import { expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import { customerDocuments } from './openDocuments.ts';

const invoices = { functionality: 'INVOICES', subjectDocumentListDocumentType: null } as DocumentType;
const received = { functionality: 'TMN_DOCUMENTS_DIRECT', subjectDocumentListDocumentType: ' 1000 ' } as DocumentType;

// In the last row the code trims to nothing, so type 1000 is passed over and 'managed' remains, as
// it does for a blank type.
test.each<[string, DocumentType, string, unknown]>([
  ['the customer’s own documents', invoices, 'D1', { list: { types: [invoices], receiver: { acSubject: 'D1' } } }],
  ['those of another type', received, ' D1 ', { history: { docType: '1000', code: 'D1' } }],
  ['filed ones, where the type names no other', { ...received, subjectDocumentListDocumentType: ' ' }, 'D1', 'managed'],
  ['no history of nobody', received, ' ', 'managed'],
])('a customer leads to %s', (_, type, acSubject, documents) => {
  expect(customerDocuments(type, { acSubject })).toEqual(documents);
});
