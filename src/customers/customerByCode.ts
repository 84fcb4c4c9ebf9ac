/*
 * Looks a customer up by code through the paged customer query, narrowed by what the document type
 * allows, and takes the first row of the answer.
 */
import { codebookQuery, offlineOrGraphql } from '../codebooks/codebookQuery.ts';
import { unnoticed } from '../server/handled.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import type { DocumentType } from '../session/user.ts';
import type { Customer } from './customer.ts';
import { THeSetSubjPagedQuery } from './customers.generated.ts';

/** The whole record of a customer whose code a document type names. */
export async function customerByCode(acSubject: string, type: DocumentType): Promise<Customer | undefined> {
  // A warehouse receipt asks with the supplier flag, any other document with the buyer flag.
  const role = type.functionality === 'WAREHOUSE_RECEIPT' ? { acSupplier: 'T' } : { acBuyer: 'T' };
  const variables = { search: '', acFieldSa: type.filterReceiversByAcFieldSa ?? '', ...role, acSubject };
  // An empty answer leaves this undefined, which the caller has to expect.
  const [customer] = await offlineOrGraphql(type, async (type) => {
    const answer = await codebookQuery(THeSetSubjPagedQuery, variables, type, { ...unnoticed, fromMemory: true });
    return withoutNulls(answer.tHeSetSubjPagedParametrizedDto?.nodes);
  });
  return customer;
}
