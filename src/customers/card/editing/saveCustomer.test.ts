/*
 * Saves a customer through the test server and then looks into its store, to see that a change of
 * one field leaves other records as they were.
 */
import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../../../dev-server/core/asking.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../../server/testing.ts';
import { signIn } from '../../../session/session.ts';
import { latestCustomer } from '../useCustomer.ts';
import { dataOf } from './customerData.ts';
import { saveCustomer } from './saveCustomer.ts';

vi.mock('../../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn() }));

const company = testCompany();
const { store } = company;
connectTo(company);
await signIn(await tokenOf(company, 'maja'));

test('a new name leaves the e-mail addresses alone, also where the first one was emptied', async () => {
  const email = { acSubject: 'K00001', anNo: 0, acType: 'E' };
  // Leaves an empty address in front of a filled one, so that a mix-up between the two records
  // would be visible.
  store.update('THeSetSubjContactAddress', email, { acPhone: '' });
  store.insert('THeSetSubjContactAddress', { ...email, acPhone: 'nabava@krov.example' });
  // Read after both store changes, so the form starts from the two addresses as they now are.
  const start = dataOf((await latestCustomer('K00001')) ?? expect.fail());
  expect(await saveCustomer('K00001', start, { ...start, acName2: 'Krovovi' })).toBe(true);
  expect(store.row('THeSetSubj', { acSubject: 'K00001' })?.acName2).toBe('Krovovi');
  // Each save sends acEmail along, even if only the name was changed. That text must neither fill
  // the emptied record nor replace the second one.
  expect(store.rows('THeSetSubjContactAddress', { where: email }).map(({ acPhone }) => acPhone)).toEqual(['', 'nabava@krov.example']);
});
