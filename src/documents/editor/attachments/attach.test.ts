import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../../../dev-server/core/asking.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import { connectTo, loseAnswer } from '../../../server/testing.ts';
import { memory } from '../../../storage/small/memory.ts';
import { attach, detach } from './attach.ts';

vi.mock('../../../ui/dialogs/messages.tsx', () => ({ confirm: async () => true }));

test('a file whose answer got lost is attached once, and removed once', async () => {
  const company = testCompany();
  connectTo(company);
  memory.set('auth_token', await tokenOf(company, 'demo'));
  const attached = () => company.store.rows('VeskWorkOrderTHeDocs', { where: { acPhoneUID: 'receipt' } });
  const photo = new Blob(['photo']);
  loseAnswer('AddTHeDoc');
  await attach(photo, 'receipt');
  expect(attached()).toHaveLength(1);
  await attach(photo, 'receipt');
  expect(attached()).toHaveLength(2);
  loseAnswer('DeleteTHeDoc');
  await detach(Number(attached()[0]?.anQid), 'receipt');
  expect(attached()).toHaveLength(1);
});
