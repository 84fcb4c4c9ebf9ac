import { expect, test } from 'vitest';
import { FailedAnswer, lastingReason, NoAnswer, NotSent, UserHandlableException } from '../../server/failure.ts';
import { LocalDataError } from '../../storage/trouble.ts';
import type { QueuedDraft } from '../queuedRows.ts';
import { afterFailure, mayBeUnderWay, type News, type Reach, triedAtAfter, underWayUntil } from './tries.ts';

const now = new Date('2027-01-01T00:00:30Z');

test.each([
  ['that was never sent', undefined, 0],
  ['sent 40 seconds ago', '2026-12-31T23:59:50Z', 80],
  ['sent two minutes ago', '2026-12-31T23:58:30Z', 0],
  ['sent just before the clock was corrected a little', '2027-01-01T00:00:40Z', 120],
  ['sent when the clock was a day ahead', '2027-01-02T00:00:30Z', 0],
])('the server may be busy with a document %s for %i seconds more', (_, triedAt, seconds) => {
  const until = underWayUntil({ triedAt }, { now, startedAt: now.getTime() });
  expect(((until ?? now.getTime()) - now.getTime()) / 1000).toBe(seconds);
});

const refusal = new UserHandlableException('Kupac je blokiran', []);
const trouble = new FailedAnswer([{ message: 'Baza nije dostupna' }]);
const silence = new NoAnswer('Veza je prekinuta');
const triedAt = '2026-12-31T23:59:59.000Z';
/** An error doesn't say what the server has done before it: the next try looks, and needn't wait. */
const looked = '2026-12-31T23:58:30.000Z';

test.each<[string, QueuedDraft, Error, Reach, QueuedDraft, News | undefined]>([
  ['nobody has and the server refuses is a draft again', { isIssued: false }, refusal, 'answered', {}, 'bills_are_drafts_again'],
  ['the customer has waits on, and the user hears of the refusal', {}, refusal, 'answered', { told: 'refusal' }, 'server_refuses_bills'],
  ['was refused before is told once', { told: 'refusal' }, trouble, 'answered', { told: 'refusal', triedAt: looked }, undefined],
  [
    'the server can’t take waits on',
    { isIssued: false },
    trouble,
    'answered',
    { isIssued: false, told: 'trouble', triedAt: looked },
    'server_refuses_bills',
  ],
  ['had trouble before is told when it is refused', { told: 'trouble' }, refusal, 'answered', { told: 'refusal' }, 'server_refuses_bills'],
  ['may have arrived is held back from now on', {}, silence, 'unclear', { triedAt: now.toISOString() }, undefined],
  ['has not arrived can go at any time', {}, silence, 'not arrived', {}, undefined],
  ['could not be looked for stays as it was', {}, silence, 'not sent', { triedAt }, undefined],
])('a bill that %s', (_, before, failure, reach, after, told) => {
  const waiting = { isUnsavedButFinalized: true, triedAt };
  const isFree = told === 'bills_are_drafts_again';
  expect(afterFailure({ ...waiting, ...before }, failure, reach, now)).toEqual({
    draft: { ...(!isFree && { isUnsavedButFinalized: true }), ...after, syncError: lastingReason(failure) },
    told,
  });
});

test.each([
  ['was refused', refusal, undefined, false],
  ['found no connection', new NotSent('Nema veze'), undefined, false],
  ['had no room on the device', new LocalDataError('full'), undefined, false],
  ['got no answer', silence, now.toISOString(), true],
  ['was answered with an error', trouble, looked, false],
])('a try that %s: the next one looks for the document, and may have to wait', (_, failure, triedAt, waits) => {
  expect(triedAtAfter(failure, now)).toBe(triedAt);
  expect(mayBeUnderWay({ triedAt }, { now, startedAt: now.getTime() })).toBe(waits);
});
