/*
 * Tests `saveWork` when connections fail, answers get lost or the server falls silent. The first
 * two tests replace `http.send` by hand and check which error the technician reads, and that it is
 * one. The last runs against the test company of the dev server and checks which works are stored
 * after several tries, and after a colleague's change.
 */
import { expect, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { beginForm } from '../../offline/lostAnswers/sentForms.ts';
import { patience } from '../../server/silence.ts';
import { connectTo, loseAnswer } from '../../server/testing.ts';
import { http } from '../../server/transport.ts';
import { signIn } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { SelvardUpdateWorkMutation } from '../shipyard.generated.ts';
import { type EnteredWork, saveWork } from './enterWorks.ts';
import { type JobWork, presentWorks } from './jobs.ts';

// Vitest lifts these mocks above the imports, so `saveWork` gets them too. `showError` becomes a
// spy that the tests can count.
vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showInfo: vi.fn() }));
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn(), stayingHere: () => () => true }));
// Keeps the rest of the module and replaces just `openLocalData`, so that the tests open test
// data.
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const entered = { date: '2026-03-05T00:00:00Z', time: 'PT1H', note: '', materialUsages: [] };

// Columns: the case's name, the id of the work (0 for a new one), whether the browser says it is
// online, and the message expected.
test.each([
  ['a new work without a connection', 0, false, 'check_your_internet_connection'],
  ['a new work whose answer got lost', 0, true, 'may_be_done_already'],
  ['a changed work that was not sent yet', 7, true, 'vamo_server_not_reachable'],
] as const)('the technician reads once what became of %s', async (_, id, onLine, message) => {
  // Drops the calls recorded by earlier tests, which would spoil the exact comparison below.
  vi.clearAllMocks();
  vi.stubGlobal('navigator', { onLine });
  http.send = async (_, request) => {
    // Just in the case of the lost answer does the server reply to other requests, with an empty
    // list of works. The adding itself fails in each case.
    const isAnswered = message === 'may_be_done_already' && !String(request?.body).includes('"SelvardAddWork"');
    if (isAnswered) return Response.json({ data: { selvardWorkOrderItemWorks: [] } });
    throw new TypeError('Failed to fetch');
  };
  expect(await saveWork({ id, workOrderItemId: 1 } as never, entered, beginForm<EnteredWork, JobWork>())).toBe(false);
  // Compares the whole list of calls, so a second message would fail the test as much as a wrong
  // one.
  expect(vi.mocked(showError).mock.calls).toEqual([[byKey(message)]]);
});

test('who gets an error reads so soon, also when the server falls silent right after it', async () => {
  vi.clearAllMocks();
  vi.stubGlobal('navigator', { onLine: true });
  let isSilent = false;
  http.send = (_, request) => {
    // Never answers by itself; the request ends when its own signal is aborted.
    if (isSilent) return new Promise((_, reject) => request?.signal?.addEventListener('abort', () => reject(request.signal?.reason)));
    // Set while the request to add is being answered: that one still gets the error, and the
    // requests after it meet the silence.
    isSilent = String(request?.body).includes('"SelvardAddWork"');
    return Promise.resolve(Response.json(isSilent ? { errors: [{ message: 'Deadlock' }] } : { data: { selvardWorkOrderItemWorks: [] } }));
  };
  // Must come before `saveWork`, so that its timeouts run on the fake clock.
  vi.useFakeTimers();
  // Not awaited, because the clock has to be moved on while it runs. After `patience` the message
  // must have been shown, once.
  void saveWork({ id: 0, workOrderItemId: 1 } as never, entered, beginForm<EnteredWork, JobWork>());
  await vi.advanceTimersByTimeAsync(patience);
  vi.useRealTimers();
  expect(showError).toHaveBeenCalledOnce();
});

test('a work is there once and as it was entered last, whatever answers got lost; what a colleague has changed meanwhile stays', async () => {
  vi.stubGlobal('navigator', { onLine: true });
  const company = testCompany();
  connectTo(company);
  await signIn(await tokenOf(company, 'servis'));
  const { id: workOrderItemId } = company.store.row('SelvardUserMobileWorkOrderItemDto', { status: 'NOT_DONE' }) ?? expect.fail();
  const works = async () => (await presentWorks(workOrderItemId)).map(({ time, note }) => [time, note]);

  // One form for the next three saves, as when a technician tries again on the same page.
  const form = beginForm<EnteredWork, JobWork>();
  // Nor can the app look whether it has arrived.
  loseAnswer('SelvardAddWork', () => company.faults.add({ operation: 'GetSelvardUserWorkOrderItemWorks', kind: 'error' }));
  // The id stays 0 for all three tries, since the page never learns the new one. The add arrives
  // but its answer is lost, the update to 20 hours fails, and the last try leaves one work with 2
  // hours.
  const work = { id: 0, workOrderItemId } as never;
  expect(await saveWork(work, { ...entered, note: 'Trup opran' }, form)).toBe(false);
  company.faults.add({ operation: 'SelvardUpdateWork', kind: 'userHandlable' });
  expect(await saveWork(work, { ...entered, time: 'PT20H', note: 'Trup opran' }, form)).toBe(false);
  expect(await saveWork(work, { ...entered, time: 'PT2H', note: 'Trup opran' }, form)).toBe(true);
  expect(await works()).toEqual([['PT2H', 'Trup opran']]);

  // Read before the colleague's change, so `shown` still has the old note when it is saved below.
  const [shown = expect.fail()] = await presentWorks(workOrderItemId);
  const { id, date, time } = shown;
  const askColleague = await signedIn(company, 'demo');
  await answerOf(askColleague(SelvardUpdateWorkMutation.text, { work: { id, workOrderItemId, date, time, note: 'I obojan' } }));
  // The technician changes the time to 3 hours and leaves the note as shown. The new time is
  // stored, and the colleague's note isn't overwritten by the old one.
  expect(await saveWork(shown, { ...entered, time: 'PT3H', note: 'Trup opran' }, beginForm<EnteredWork, JobWork>())).toBe(true);
  expect(await works()).toEqual([['PT3H', 'I obojan']]);
});
