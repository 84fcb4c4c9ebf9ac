/*
 * Ticks tasks and jobs off as the technician 'servis' while 'demo' acts as the colleague. What
 * came of it is read from the company's store, not from the app's answers. Both tests work on the
 * same company, which keeps what was done before.
 */
import { expect, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { signIn } from '../../session/session.ts';
import { SelvardToggleItemItemFinishedMutation, ToggleSelvardItemStatusMutation } from '../shipyard.generated.ts';
import { toggleStatus, toggleTask } from './ticking.ts';

vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn() }));
vi.stubGlobal('navigator', { onLine: true });
// The factory runs before the imports above it, so it imports what it needs itself. The rest of
// the module stays real.
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
const { store } = company;
connectTo(company);
await signIn(await tokenOf(company, 'servis'));
const askColleague = await signedIn(company, 'demo');

test('a technician ticks off a task, and takes the tick back; what a colleague has done meanwhile stays done', async () => {
  const { id, workOrderItemId } = store.row('SelvardWorkOrderItemItem', { finished: false }) ?? expect.fail();
  // `finished` is what the user sees before the tap, not what they want; what comes back is how
  // the store has it afterwards.
  const toggleShown = async (finished: boolean) => {
    await toggleTask({ id: workOrderItemId }, { id, finished });
    return store.row('SelvardWorkOrderItemItem', { id })?.finished;
  };
  expect([await toggleShown(false), await toggleShown(true)]).toEqual([true, false]);
  await answerOf(askColleague(SelvardToggleItemItemFinishedMutation.text, { id }));
  // The user still sees false, but the server says true by now, so nothing is sent. A blind toggle
  // would have undone the colleague's tick.
  expect(await toggleShown(false)).toBe(true);
});

test('a job that a colleague has finished meanwhile stays finished', async () => {
  const { id, status } = store.row('SelvardUserMobileWorkOrderItemDto', { status: 'IN_PROGRESS' }) ?? expect.fail();
  await answerOf(askColleague(ToggleSelvardItemStatusMutation.text, { id }));
  // `status` is still the IN_PROGRESS from before the colleague's call.
  await toggleStatus({ id, status });
  expect(store.row('SelvardUserMobileWorkOrderItemDto', { id })?.status).toBe('DONE');
});
