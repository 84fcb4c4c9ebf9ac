/*
 * Applies changes to one sample customer and compares the people before and after as short texts,
 * with the company first, then the persons, each followed by their numbers.
 */
import { expect, test } from 'vitest';
import type { Contact, ContactAddress, Customer } from '../customer.ts';
import {
  addressesOf,
  type Change,
  companyContact,
  contactPersons,
  fullName,
  withNewAddress,
  withNewContact,
  withoutAddress,
  withoutContact,
  withUpdatedAddress,
  withUpdatedContact,
} from './record.ts';

const address = (anQid: number, acPhone: string) => ({ anQid, acPhone, acType: '1' }) as ContactAddress;
/**
 * Record numbers run ten above contact numbers: Krov has anNo 0 and anQid 10, Ivo has 2 and 12.
 * Changes find people by anQid, so mixing up the two would show.
 */
const contact = (anNo: number, acName: string, addresses: ContactAddress[] | null = null) =>
  ({ anNo, anQid: 10 + anNo, acName, addresses }) as Contact;

/** The customer's people, each with their numbers. */
const people = (customer: Customer) =>
  [companyContact(customer), ...contactPersons(customer)].map(
    (person) => person && [fullName(person), ...addressesOf(person).map(({ acPhone }) => acPhone)].join(' '),
  );

/**
 * The company stands last here but first in the expected texts, since it is found by its number 0
 * and not by its position.
 */
const customer = {
  tHeSetSubjContactAcSubjectNavigations: [contact(2, 'Ivo', [address(1, '091'), address(2, '092')]), contact(0, 'Krov')],
} as Customer;

test.each<[string, Change, string[]]>([
  ['a new person', withNewContact(contact(3, 'Ana')), ['Krov', 'Ivo 091 092', 'Ana']],
  ['another name', withUpdatedContact({ ...contact(2, 'Ivan'), acSurname: 'Krznar' }), ['Krov', 'Krznar Ivan 091 092']],
  ['a person who has left', withoutContact(12), ['Krov']],
  ['a first number', withNewAddress(10, address(3, '01')), ['Krov 01', 'Ivo 091 092']],
  ['another number', withUpdatedAddress(12, address(2, '099')), ['Krov', 'Ivo 091 099']],
  ['a number that is no longer theirs', withoutAddress(12, 1), ['Krov', 'Ivo 092']],
])('the card shows %s, and all others as they were', (_, change, shown) => {
  expect(people(change(customer))).toEqual(shown);
  // Fails if a change alters the record in place instead of copying it; the rows share this
  // sample, so one would spoil the next.
  expect(people(customer)).toEqual(['Krov', 'Ivo 091 092']);
});
