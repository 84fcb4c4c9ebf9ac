import { expect, test } from 'vitest';
import type { DocumentType, User } from '../../session/user.ts';
import { chosenFilters, conditions, startValues } from '../../ui/lists/filters.ts';
import { type CustomerPurpose, customerFilters, customerPickerTitle, nextTristate } from './customerFilters.ts';

const user = {
  pantheonUser: { pantheonAnUserId: 7 },
  userArbitrarySettings: [{ alsoIncludeThisPantheonUserOfflineCodebooks: 9 }, {}],
} as User;
const type = (values: Partial<DocumentType>) => ({ type: '3000', functionality: 'INVOICES', ...values }) as DocumentType;
const receipt = type({ functionality: 'WAREHOUSE_RECEIPT', type: '1000' });
const limited = type({
  onlyShowSubjectsWhereLoggedInUserIsReferent: true,
  filterReceiversByAcFieldSa: 'GRADNJA',
  customerCodeFromAcSkis: true,
  defaultCustomerTypeFilter: 'H',
});

test.each<[string, CustomerPurpose, object, string]>([
  ['anybody who buys', {}, { acBuyer: 'T' }, 'picking_a_recipient'],
  [
    'who buys with an invoice',
    { type: type({}), role: 'receiver' },
    { acBuyer: 'T', acReceiverInDocTypes: ['3000'] },
    'picking_a_recipient',
  ],
  ['whom we order from', { type: type({ functionality: 'ORDERS', pantheonDirection: 'IN' }) }, { acSupplier: 'T' }, 'picking_a_supplier'],
  ['who sells to us', { type: receipt, role: 'receiver' }, { acSupplier: 'T', acIssuerInDocTypes: ['1000'] }, 'picking_a_supplier'],
  [
    'where our goods come from',
    { type: receipt, role: 'issuer' },
    { acSupplier: 'T', acReceiverInDocTypes: ['1000'] },
    'picking_a_supplier',
  ],
  [
    'another warehouse',
    { type: type({ acType: 'E' }), role: 'prsn3' },
    { acWarehouse: 'T', acPrsn3InDocTypes: ['3000'] },
    'picking_issue_warehouse',
  ],
  ['a department', { only: 'departments' }, { acBuyer: '', acSupplier: '', acDept: 'T' }, 'picking_a_recipient'],
  [
    'a department of the warehouse that gets the goods',
    { type: type({ acType: 'E' }), role: 'dept', only: 'departments' },
    { acBuyer: '', acSupplier: '', acDept: 'T', acDeptInDocTypes: ['3000'] },
    'picking_issue_warehouse',
  ],
  [
    'whichever of our places gets goods',
    { type: receipt, role: 'issuer', only: 'ownPlaces' },
    { acReceiverInDocTypes: ['1000'] },
    'picking_a_supplier',
  ],
  ['whom the hotel pays for', { payer: 'HOTEL' }, { acBuyer: 'T', acPayer: 'HOTEL' }, 'picking_a_recipient'],
  [
    'own customers',
    { type: type({ onlyShowSubjectsWhereLoggedInUserIsReferent: true }) },
    { acBuyer: 'T', anClerk: 7 },
    'picking_a_recipient',
  ],
  [
    'hotels',
    { type: type({ customerCodeFromAcSkis: true, defaultCustomerTypeFilter: 'H' }) },
    { acBuyer: 'T', byAcSkis: 'H' },
    'picking_a_recipient',
  ],
])('for a document the server looks for %s', (_, purpose, variables, title) => {
  const filters = customerFilters(purpose, user, async () => undefined);
  expect(conditions(filters, startValues(filters))).toEqual({ ...variables, anClerks: [9] });
  expect(customerPickerTitle(purpose)).toBe(title);
});

test.each<[CustomerPurpose['only'], string, object]>([
  ['ownPlaces', 'onlyWarehouses', { acWarehouse: 'T', acIssuerInDocTypes: ['3000'] }],
  ['departments', 'acDept', { acBuyer: '', acSupplier: '', acDept: 'T', acIssuerInDocTypes: ['3000'] }],
])('who sees only own customers finds all of the %s, and nobody else', (only, name, variables) => {
  const filters = customerFilters({ type: limited, role: 'issuer', only }, user, async () => undefined);
  const start = startValues(filters);
  expect(conditions(filters, start)).toEqual({ ...variables, anClerks: [9] });
  const row = chosenFilters(filters, start, () => {}).rows.find((each) => each.name === name);
  expect(row).toMatchObject({ isOn: true, choose: undefined, clear: undefined });
});

test('a truth of the ERP is yes, no, or of no matter', () => {
  expect([undefined, 'T', 'F', ''].map(nextTristate)).toEqual(['T', 'F', undefined, undefined]);
});
