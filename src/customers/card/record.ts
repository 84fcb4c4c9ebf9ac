import { withoutNulls } from '../../server/withoutNulls.ts';
import { concat, truthy } from '../../text/strings.ts';
import type { Contact, ContactAddress, Customer } from '../customer.ts';

/** The code that names a customer, here and on the server. */
export const codeOf = ({ acSubject }: Pick<Customer, 'acSubject'>) => acSubject?.trim() ?? '';

/** The code of the customer's payer. Customers without one pay themselves. */
export const payerCode = (customer: Pick<Customer, 'acSubject' | 'acPayer'>) => customer.acPayer?.trim() || codeOf(customer);

const contactsOf = (customer: Customer): Contact[] => withoutNulls(customer.tHeSetSubjContactAcSubjectNavigations);

/** The company itself stands among its contacts, with number 0. */
export const companyContact = (customer: Customer) => contactsOf(customer).find(({ anNo }) => anNo === 0);

export const contactPersons = (customer: Customer) => contactsOf(customer).filter(({ anNo }) => anNo !== 0);

/** The company itself or somebody who works there, by record number. */
export const contactOf = (customer: Customer, anQid: number) => contactsOf(customer).find((contact) => contact.anQid === anQid);

export const fullName = ({ acSurname, acName }: Pick<Contact, 'acSurname' | 'acName'>) => concat([acSurname?.trim(), acName?.trim()]) ?? '';

/** All addresses, also those that somebody has emptied. */
const allAddressesOf = ({ addresses }: Contact): ContactAddress[] => withoutNulls(addresses);

/** All by which somebody is reached. */
export const addressesOf = (contact: Contact) => allAddressesOf(contact).filter(({ acPhone }) => truthy(acPhone));

/** Where the server keeps the customer's own e-mail: the first address of that kind of the company itself, even an empty one. */
export function ownEmail(customer: Customer): ContactAddress | undefined {
  const company = companyContact(customer);
  return company && allAddressesOf(company).find(({ acType }) => acType === 'E');
}

export const addressOf = (customer: Customer, contact: number, anQid: number) => {
  const owner = contactOf(customer, contact);
  return owner && addressesOf(owner).find((address) => address.anQid === anQid);
};

/** A change that the server has accepted, to be made in the record that the app holds. */
export type Change = (customer: Customer) => Customer;

const withContacts =
  (change: (contacts: Contact[]) => Contact[]): Change =>
  (customer) => ({ ...customer, tHeSetSubjContactAcSubjectNavigations: change(contactsOf(customer)) });

const withContact = (anQid: number, change: (contact: Contact) => Contact) =>
  withContacts((contacts) => contacts.map((contact) => (contact.anQid === anQid ? change(contact) : contact)));

const withAddresses = (contact: number, change: (addresses: ContactAddress[]) => ContactAddress[]) =>
  withContact(contact, (found) => ({ ...found, addresses: change(allAddressesOf(found)) }));

export const withNewContact = (added: Contact) => withContacts((contacts) => [...contacts, added]);

export const withUpdatedContact = ({ anQid, acName, acSurname, acFunction }: Contact) =>
  withContact(anQid, (contact) => ({ ...contact, acName, acSurname, acFunction }));

export const withoutContact = (anQid: number) => withContacts((contacts) => contacts.filter((contact) => contact.anQid !== anQid));

export const withNewAddress = (contact: number, added: ContactAddress) => withAddresses(contact, (addresses) => [...addresses, added]);

export const withUpdatedAddress = (contact: number, updated: ContactAddress) =>
  withAddresses(contact, (addresses) =>
    addresses.map((address) => (address.anQid === updated.anQid ? { ...address, ...updated } : address)),
  );

export const withoutAddress = (contact: number, anQid: number) =>
  withAddresses(contact, (addresses) => addresses.filter((address) => address.anQid !== anQid));

/** An address that the server had to make for the e-mail comes when the customer is loaded again. */
export const withOwnEmail =
  (acPhone: string): Change =>
  (customer) => {
    const [company, email] = [companyContact(customer), ownEmail(customer)];
    return company && email ? withUpdatedAddress(company.anQid, { ...email, acPhone })(customer) : customer;
  };
