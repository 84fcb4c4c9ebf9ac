import { beforeAll, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { signIn } from '../../session/session.ts';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { pickSubjectType } from './subjectTypes.ts';

vi.mock('../../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn() }));
vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn() }));
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async () => (await import('../../storage/testing.ts')).openTestData(),
}));

const company = testCompany();
connectTo(company);
beforeAll(async () => signIn(await tokenOf(company, 'demo')));

const all = company.store.rows('Subjektski').map(({ skis }) => skis);

test.each([
  [null, all],
  [' ', all],
  [`${all[1]}; ${all[0]};`, all.slice(0, 2)],
])('the kinds of customers that %j allows', async (customerCodeAllowedKeys, allowed) => {
  await pickSubjectType({ customerCodeAllowedKeys });
  const [, offered = []] = vi.mocked(showOptionPicker).mock.lastCall ?? [];
  expect(offered).toMatchObject(allowed.map((skis) => ({ skis })));
});
