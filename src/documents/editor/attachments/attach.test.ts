import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../../dev-server/core/asking.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import { connectTo, loseAnswer } from '../../../server/testing.ts';
import { memory } from '../../../storage/small/memory.ts';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { attach, detach } from './attach.ts';

vi.mock('../../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn() }));

const company = testCompany();
const attached = () => company.store.rows('VeskWorkOrderTHeDocs', { where: { acPhoneUID: 'receipt' } });
const document = { now: () => ({ uid: 'receipt', items: [] }), markAsOwn: () => {} };
const photo = (name: string) => new File([name], name);

beforeEach(async () => {
  connectTo(company);
  memory.set('auth_token', await tokenOf(company, 'demo'));
  company.store.remove('VeskWorkOrderTHeDocs', { acPhoneUID: 'receipt' });
});

test('a file whose answer got lost is attached once, and removed once', async () => {
  vi.mocked(confirm).mockResolvedValue(true);
  loseAnswer('AddTHeDoc');
  await attach([photo('one')], document, () => {});
  expect(attached()).toHaveLength(1);
  await attach([photo('one')], document, () => {});
  expect(attached()).toHaveLength(2);
  loseAnswer('DeleteTHeDoc');
  await detach(Number(attached()[0]?.anQid), 'receipt');
  expect(attached()).toHaveLength(1);
});

test('a file that the server refuses holds up no other one, and the user reads why', async () => {
  const onAdded = () => {
    if (attached().length === 1) company.faults.add({ operation: 'AddTHeDoc', kind: 'userHandlable', message: 'Datoteka je zaražena.' });
  };
  vi.mocked(confirm).mockReset().mockResolvedValue(false);
  await attach(['one', 'two', 'three'].map(photo), document, onAdded);
  expect(attached()).toHaveLength(2);
  expect(vi.mocked(confirm).mock.calls).toEqual([[expect.stringContaining('two: Datoteka je zaražena.')]]);
});

test('who goes back while a photo is on its way is asked whether to keep the document', async () => {
  const there: number[] = [];
  await attach([photo('one')], { ...document, markAsOwn: () => there.push(attached().length) }, () => {});
  expect(there).toEqual([0]);
});
