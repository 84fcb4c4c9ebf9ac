import type {
  THeSetSubjPagedQuery_tHeSetSubjPagedParametrizedDto_nodes,
  WarehousesListQuery_tHeSetSubjPaged_nodes,
} from '../server/types.generated.ts';
import { truthy } from '../text/strings.ts';

export type Customer = THeSetSubjPagedQuery_tHeSetSubjPagedParametrizedDto_nodes;
/** The ERP keeps the company's own warehouses among its customers. */
export type Warehouse = WarehousesListQuery_tHeSetSubjPaged_nodes;

type Paying = Pick<Customer, 'acSubject' | 'acPayer'> & { acPayerNavigation: object | null };

/** Somebody else pays for this customer. */
export const hasPayer = (customer: Paying | undefined) =>
  truthy(customer?.acPayer) && customer.acPayer !== customer.acSubject && !!customer.acPayerNavigation;

export const payingSubject = (customer: Paying | undefined) => (hasPayer(customer) ? customer?.acPayer : customer?.acSubject) ?? '';
