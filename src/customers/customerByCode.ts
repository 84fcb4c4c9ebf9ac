import { handledQuery, unnoticed } from '../server/handled.ts';
import type { DocumentType } from '../session/user.ts';
import type { Customer } from './customer.ts';
import { THeSetSubjPagedQuery } from './customers.generated.ts';

/** The whole record of a customer whose code a document type names. */
export async function customerByCode(
  acSubject: string,
  { functionality, filterReceiversByAcFieldSa }: Pick<DocumentType, 'functionality' | 'filterReceiversByAcFieldSa'>,
): Promise<Customer | undefined> {
  const role = functionality === 'WAREHOUSE_RECEIPT' ? { acSupplier: 'T' } : { acBuyer: 'T' };
  const variables = { search: '', acFieldSa: filterReceiversByAcFieldSa ?? '', ...role, acSubject };
  const { tHeSetSubjPagedParametrizedDto: found } = await handledQuery(THeSetSubjPagedQuery, variables, {
    ...unnoticed,
    fetchPolicy: 'cache-first',
  });
  return found?.nodes?.find((customer) => customer !== null) ?? undefined;
}
