import { truthy } from '../text/strings.ts';
import type { Contact, Customer } from './customer.ts';

/** The first e-mail address of a contact. The ERP keeps it among the telephone numbers. */
export const contactEmail = (contact: Contact): string | undefined =>
  contact.addresses?.find((address) => address?.acType === 'E' && truthy(address.acPhone))?.acPhone?.trim();

export const customerEmail = (customer: Customer | undefined): string | undefined =>
  customer?.tHeSetSubjContactAcSubjectNavigations?.map((contact) => contact && contactEmail(contact)).find(truthy) ?? undefined;
