import { expect, test } from 'vitest';
import type { DocumentType, User } from '../../session/user.ts';
import { emptyCustomer, newCustomerInput } from './newCustomer.ts';

test('a new customer is what the document type demands', () => {
  const user = { pantheonUser: { pantheonAnUserId: 7 } } as User;
  const type = {
    id: 3,
    whenAddingSubjectSetAnClerkToCurrentUser: true,
    defaultCustomerType: 'K',
    defaultSubjectPaymentMethodOnAdd: ' G ',
  } as DocumentType;
  const entered = { code: 'NOVI ', name: 'Novi d.o.o.', pin: '1' };
  const always = { acSubject: 'NOVI', acName2: 'Novi d.o.o.', acPin: '1', acBuyer: 'T', acSupplier: 'F', acSkis: '' };
  expect([
    newCustomerInput({ ...emptyCustomer(undefined), ...entered }, undefined, user),
    newCustomerInput({ ...emptyCustomer(type), ...entered }, type, user),
  ]).toEqual([
    { ...always, acWayOfSale: 'Z' },
    { ...always, anClerk: 7, docId: 3, acWayOfSale: 'K', acPayMethod: 'G' },
  ]);
});
