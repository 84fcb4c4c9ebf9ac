/*
 * Checks who receives the work and who pays for it as the user picks a customer, a buyer, a cost
 * bearer or an earlier work order. Each step takes the parties chosen so far and returns the new
 * ones, so the cases feed one result into the next. The table at the end checks which party is
 * asked for before the start.
 */
import { expect, test } from 'vitest';
import { customer } from '../../documents/drafts/testing.ts';
import type { DocumentType } from '../../session/user.ts';
import { ofType, state } from '../editor/testing.ts';
import type { CostBearer, NullWorkOrder } from '../editor/workOrder.ts';
import { payerOf } from './header.ts';
import { hasOtherBuyer, missingParty, withBearer, withChosenBuyer, withChosenCustomer, withNullWorkOrder } from './parties.ts';

const payer = customer({ acSubject: 'K9' });
const alone = customer({ acSubject: 'K1', anRebate: 5 });
/**
 * K2 has a payer of its own, K9, both as a code and as a record; the record becomes the buyer.
 */
const paidFor = customer({ acSubject: 'K2', acPayer: 'K9', acPayerNavigation: payer as never });
const bearer: CostBearer = { acCostDrv: 'T1', acName: null, acConsignee: 'K1', acStatus: 'I' };

/**
 * The recipient's code comes first, then the buyer's.
 */
const codes = ({ selectedCustomer, selectedBuyer }: Parameters<typeof payerOf>[0]) => [
  selectedCustomer?.acSubject,
  selectedBuyer?.acSubject,
];

test('a new recipient brings their own payer, unless the user keeps another one', () => {
  // There is no buyer to keep yet, so K9 comes along despite keepsBuyer.
  const chosen = withChosenCustomer({}, paidFor, { keepsBuyer: true });
  expect(codes(chosen)).toEqual(['K2', 'K9']);
  expect([hasOtherBuyer(chosen, alone), hasOtherBuyer(chosen, payer), hasOtherBuyer({}, alone)]).toEqual([true, false, false]);
  expect(codes(withChosenCustomer(chosen, alone, { keepsBuyer: true }))).toEqual(['K1', 'K9']);
  // K1 has no payer record, and so becomes the buyer too.
  expect(codes(withChosenCustomer(chosen, alone, { keepsBuyer: false }))).toEqual(['K1', 'K1']);
});

test('where no recipient can be chosen, the customer is the recipient, unless a cost bearer has named one', () => {
  const settings = { showReceiverOnWorkOrders: false };
  const first = withChosenBuyer({}, payer, settings);
  // K9 was recipient and buyer at once, so choosing K1 replaces both.
  expect([codes(first), codes(withChosenBuyer(first, alone, settings))]).toEqual([
    ['K9', 'K9'],
    ['K1', 'K1'],
  ]);
  // The bearer set K1 as recipient without a buyer; the two differ, so K1 stays when K9 is chosen
  // to pay.
  expect(codes(withChosenBuyer(withBearer({}, bearer, alone), payer, settings))).toEqual(['K1', 'K9']);
  // Only an explicit false hides the recipient: with null it can still be chosen, and stays open
  // here.
  expect(codes(withChosenBuyer({}, payer, { showReceiverOnWorkOrders: null }))).toEqual([undefined, 'K9']);
});

test('a cost bearer’s customer pays for themselves, and not for the one before them', () => {
  // K9 came along with K2, so it is dropped when K1 takes over, and payerOf falls back to K1's own
  // code.
  const followed = withBearer(withChosenCustomer({}, paidFor, { keepsBuyer: true }), bearer, alone);
  expect([...codes(followed), payerOf(followed), followed.selectedCustomer?.anRebate]).toEqual(['K1', undefined, 'K1', 5]);
  // K3 isn't the payer of K2 but was chosen separately, and therefore survives the change of
  // recipient.
  const chosen = withBearer({ selectedCustomer: paidFor, selectedBuyer: customer({ acSubject: 'K3' }) }, bearer, alone);
  expect(codes(chosen)).toEqual(['K1', 'K3']);
});

test('the work order that is continued says for whom, and whom to ask', () => {
  // The one contact fills both contact and signatory, trimmed, and a null note becomes an empty
  // text.
  const continued = { acKey: '1', acFieldSA: 'T1', acIssuer: 'K1', acContactPrsn: ' Iva ', acNote: null } as NullWorkOrder;
  const { entries, selectedBearer } = withNullWorkOrder({}, continued, alone);
  expect([selectedBearer.acCostDrv, entries]).toEqual(['T1', { contact: 'Iva', signatory: 'Iva', note: '' }]);
});

// Each row gives the expected text key, the document type's settings and the parties chosen. A
// buyer without a recipient is asked about before the type's settings are looked at.
test.each<[string | undefined, Partial<DocumentType>, object]>([
  [undefined, {}, { selectedBearer: bearer }],
  ['select_customer_or_bearer', {}, {}],
  [undefined, {}, { customerRequired: true, selectedCustomer: alone }],
  ['select_customer', { functionality: 'WORK_ORDERS_RECEPTION' }, { customerRequired: true, selectedBearer: bearer }],
  ['select_recipient', { functionality: 'WORK_ORDERS_RECEPTION' }, { customerRequired: true, selectedBuyer: alone }],
  ['select_recipient', { functionality: 'BASE_WORK_ORDERS' }, { customerRequired: true, selectedBearer: bearer }],
  ['select_customer', { functionality: 'BASE_WORK_ORDERS', showReceiverOnWorkOrders: false }, { customerRequired: true }],
  [
    'select_cost_bearer',
    { functionality: 'BASE_WORK_ORDERS', onlyCostBearerNoReceiverOrCustomerPickingAllowed: true },
    { customerRequired: true },
  ],
])('before the start the user still has to: %s', (missing, type, chosen) =>
  expect(missingParty(state(chosen), ofType(type))).toBe(missing),
);
