import type {
  GetTPaUsersQuery_tHeSetSubjContactPaged_nodes,
  THeSetPostCodePagedQuery_tHeSetPostCodePaged_nodes,
  THeSetSubjPagedQuery_tHeSetSubjPagedParametrizedDto_nodes,
  WarehousesListQuery_tHeSetSubjPaged_nodes,
} from '../server/types.generated.ts';
import { concat, truthy } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';

export type Customer = THeSetSubjPagedQuery_tHeSetSubjPagedParametrizedDto_nodes;
/** The ERP keeps the company's own warehouses among its customers. */
export type Warehouse = WarehousesListQuery_tHeSetSubjPaged_nodes;
export type PostCode = THeSetPostCodePagedQuery_tHeSetPostCodePaged_nodes;
/** Users of the ERP are contacts with a user code. */
export type ErpUser = GetTPaUsersQuery_tHeSetSubjContactPaged_nodes;

/** Stands in the place of the name: the ERP knows nothing of this customer, who was written down for one document. */
export const oneOffMark = '--CUSTOM_CUSTOMER--';

export const isOneOff = (customer: Pick<Customer, 'acName2'> | undefined) => customer?.acName2 === oneOffMark;

export type Contact = NonNullable<NonNullable<Customer['tHeSetSubjContactAcSubjectNavigations']>[number]>;
/** A telephone number, an e-mail address or anything else by which a contact is reached. */
export type ContactAddress = NonNullable<NonNullable<Contact['addresses']>[number]>;

export const contactName = ({ acName, acSurname }: Pick<Contact, 'acName' | 'acSurname'>) => concat([acName?.trim(), acSurname?.trim()]);

/** The ERP's ways of sale. */
export const customerTypes = ['Z', 'I', 'E', 'K', 'N', 'O'] as const;

/** A way of sale as people call it; one that the app doesn't know has only its code. */
export function customerTypeName(code: string | null | undefined): string {
  const known = customerTypes.find((type) => type === code?.trim());
  return known ? byKey(`customer_type_${known}`) : (code?.trim() ?? '');
}

/** As much of a customer as tells who pays. */
export type Paying = Pick<Customer, 'acSubject' | 'acPayer'> & { acPayerNavigation: object | null };

/** Somebody else pays for this customer. */
export const hasPayer = (customer: Paying | undefined) =>
  truthy(customer?.acPayer) && customer.acPayer !== customer.acSubject && !!customer.acPayerNavigation;

export const payingSubject = (customer: Paying | undefined) => (hasPayer(customer) ? customer?.acPayer : customer?.acSubject) ?? '';

/** The code of the customer whose people are asked for as contacts: whoever pays. */
export const contactsOwner = (customer: Customer | undefined) => [customer?.acPayer, customer?.acSubject].find(truthy)?.trim();

/** The customer's code, and then the name. Some have only a code, which stands for the name too. */
export const codeAndName = (customer: Pick<Customer, 'acSubject' | 'acName2'> | undefined): string[] => [
  ...new Set([customer?.acSubject?.trim(), customer?.acName2?.trim()].filter(truthy)),
];
