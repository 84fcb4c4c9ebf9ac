import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../../../dev-server/core/asking.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../../server/testing.ts';
import { http } from '../../../server/transport.ts';
import { memory } from '../../../storage/memory.ts';
import { attach } from './attach.ts';

vi.mock('../../../ui/dialogs/messages.tsx', () => ({ confirm: async () => true }));

test('a file whose answer got lost is attached once, and the same file once more when the user wants it', async () => {
  const company = testCompany();
  const asked = connectTo(company);
  memory.set('auth_token', await tokenOf(company, 'demo'));
  const { send } = http;
  http.send = async (...request) => {
    const answer = await send(...request);
    if (asked.filter((name) => name === 'AddTHeDoc').length === 1 && asked.at(-1) === 'AddTHeDoc') throw new TypeError('Failed to fetch');
    return answer;
  };
  const photo = new Blob(['photo']);
  const attached = () => company.store.rows('VeskWorkOrderTHeDocs', { where: { acPhoneUID: 'receipt' } });
  expect(await attach(photo, 'receipt')).toBe(true);
  expect(attached()).toHaveLength(1);
  expect(await attach(photo, 'receipt')).toBe(true);
  expect(attached()).toHaveLength(2);
});
