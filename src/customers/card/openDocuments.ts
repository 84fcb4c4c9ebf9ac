import { kindOf } from '../../documents/functionalities.ts';
import { openList, openPartyHistory } from '../../documents/lists/openList.ts';
import type { DocumentType } from '../../session/user.ts';
import { open } from '../../ui/navigation.tsx';
import type { Customer } from '../customer.ts';
import { codeOf } from './record.ts';

/** Documents that are scanned or received, and filed. */
export const isManaged = ({ functionality }: Pick<DocumentType, 'functionality'>) => kindOf(functionality).menu === 'DMSDocuments';

/** The documents of a customer to which a document type leads; a history that the type names comes first. */
export function customerDocuments(type: DocumentType, customer: Pick<Customer, 'acSubject'>) {
  const docType = type.subjectDocumentListDocumentType?.trim();
  const code = codeOf(customer);
  if (docType && code) return { history: { docType, code } };
  return isManaged(type) ? 'managed' : { list: { types: [type], receiver: customer } };
}

/** Opens the documents that were scanned for a customer or received from them. */
export const openArchive = (type: DocumentType, customer: Pick<Customer, 'acSubject'>) =>
  open('archiveList', { types: [type], partner: { acSubject: codeOf(customer) } });

export async function openDocuments(type: DocumentType, customer: Customer): Promise<void> {
  const documents = customerDocuments(type, customer);
  if (documents === 'managed') await openArchive(type, customer);
  else if (documents.history) await openPartyHistory(type, documents.history);
  else await openList(documents.list);
}
