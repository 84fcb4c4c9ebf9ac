/*
 * Follows a customer's data from the card into the form, on to the server's input, and back to the
 * card after saving.
 */
import { expect, test } from 'vitest';
import type { UpdateSubjectMutation } from '../../../server/types.generated.ts';
import type { Contact, Customer } from '../../customer.ts';
import { changesOf, customerInput, dataOf, withSavedData } from './customerData.ts';

const company = { anNo: 0, anQid: 11, addresses: [{ acType: 'E', acPhone: 'info@krov.example', anQid: 21 }] } as Contact;
/**
 * The blanks after 'Krov' and 'Z' are there on purpose: dataOf has to drop them.
 */
const known = {
  acSubject: 'K1',
  acName2: 'Krov ',
  acPin: 'SI12345679',
  acPhone: '01 555',
  anDaysForPayment: 30,
  acWayOfSale: 'Z ',
  tHeSetSubjContactAcSubjectNavigations: [company],
} as Customer;
const start = dataOf(known);

test('only what the user enters anew counts as a change', () => {
  const named = (acSubject: string) => ({ acSubject }) as Customer['acPayerNavigation'];
  // Both sides are compared as server input: ' Krov  ' becomes 'Krov' and '30 ' becomes 30, the
  // same as at the start.
  expect(changesOf(start, { ...start, acName2: ' Krov  ', anDaysForPayment: '30 ' })).toEqual({});
  // An emptied number of days becomes NaN, which differs from 30 and so counts as a change.
  expect(changesOf(start, { ...start, acPhone: '', anDaysForPayment: '', acPayer: named('K2') })).toEqual({
    acPhone: '',
    anDaysForPayment: '',
    acPayer: named('K2'),
  });
});

test('what was emptied is sent as such, and what nobody ever chose is left out', () => {
  // JSON drops fields that are undefined, so the round trip shows what would really be sent: ''
  // stays, an unchosen payer disappears.
  const input = JSON.parse(JSON.stringify(customerInput({ ...start, acPhone: '' })));
  expect(input).toEqual({
    acName2: 'Krov',
    acPin: 'SI12345679',
    acPhone: '',
    acEmail: 'info@krov.example',
    acAddress: '',
    anDaysForPayment: 30,
    acWayOfSale: 'Z',
  });
});

test('the card shows what the server has saved, with an e-mail address only where it has a record', () => {
  const saved = { acName2: 'Krovovi', anDaysForPayment: 15 } as NonNullable<UpdateSubjectMutation['updateSubject']>;
  const save = withSavedData(saved, { ...start, acEmail: 'novi@krov.example ' });
  expect(dataOf(save(known))).toMatchObject({ acName2: 'Krovovi', anDaysForPayment: '15', acEmail: 'novi@krov.example', acWayOfSale: 'Z' });
  // Without any contacts there is no record to hold the address, and none may be made up.
  const lonely = { ...known, tHeSetSubjContactAcSubjectNavigations: null };
  expect(save(lonely).tHeSetSubjContactAcSubjectNavigations).toBeNull();
});
