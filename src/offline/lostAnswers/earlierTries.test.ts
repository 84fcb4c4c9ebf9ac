/*
 * Checks how the fate of a sent record is settled from what the server lists, what was there
 * before, what other drafts have taken and how a late request ended. A small in-memory kind of
 * record stands in for the server, so each table row needs only a list and the fields of the try
 * that differ. The last test calls `nameInTime` before `whatCameOf` with the same id, since the
 * first leaves its end in module state where the second looks it up.
 */
import { expect, test, vi } from 'vitest';
import { FailedAnswer, NoAnswer, UserHandlableException } from '../../server/failure.ts';
import { openTestData } from '../../storage/testing.ts';
import { nameInTime, type Outcome, type SentKind, type Try, whatCameOf } from './earlierTries.ts';
import { noteTaken } from './takenRecords.ts';
import { latestEnd, mayBeUnderWay, triedAtAfter } from './tries.ts';

interface Record {
  key: string;
  customer: string;
  goods: string;
  note?: string;
}

const sent = { key: '', customer: 'K1', goods: '3 hammers', note: 'ring the bell' };

/** Documents without a print time, in pages of two. */
const documents = (there: Record[] | null): SentKind<Record, Record> => ({
  // The cursor is the index of a page's first record. Of three records, '0' gives two and the next
  // cursor '2'; then 4 < 3 fails, and the missing cursor ends the reading.
  async list(_, cursor = '0') {
    if (!there) throw new NoAnswer('no list');
    const next = Number(cursor) + 2;
    return { records: there.slice(Number(cursor), next), next: next < there.length ? String(next) : undefined };
  },
  nameOf: ({ key }) => key,
  compare: (one, other) => (one.customer !== other.customer ? 'none' : one.goods === other.goods ? 'whole' : 'partly'),
  // Breaks the tie between 'same' and 'noted', which both agree as a whole: only the latter has
  // the note that was sent.
  isCloser: (one, other) => one.note === other.note,
  describe: ({ key }) => ({ title: key, text: undefined }),
});

const [same, noted, less, others]: [Record, Record, Record, Record] = [
  { key: 'same', customer: 'K1', goods: '3 hammers' },
  { key: 'noted', customer: 'K1', goods: '3 hammers', note: 'ring the bell' },
  { key: 'less', customer: 'K1', goods: '2 hammers' },
  { key: 'others', customer: 'K2', goods: '3 hammers' },
];
/**
 * `longAgo` must lie further back than the longest way, or the rows that expect 'missing' would
 * get 'underWay'.
 */
const [now, longAgo] = [latestEnd(0), latestEnd(-600_000)];
const underWay = { state: 'underWay', until: expect.any(Number) } as const;

test.each<[string, Record[], Partial<Try<Record>>, Outcome<Record>]>([
  ['is there', [others, less, same], {}, { state: 'there', name: 'same' }],
  ['isn’t there', [others], { triedAt: longAgo }, { state: 'missing' }],
  ['may still come', [others], {}, underWay],
  ['was refused on another device, or never sent there', [others], { triedAt: undefined }, { state: 'missing' }],
  ['is like one that was there before', [same, others], { before: ['same'], triedAt: longAgo }, { state: 'missing' }],
  ['is like one that came of another try', [{ ...same, key: 'taken' }], { triedAt: longAgo }, { state: 'missing' }],
  ['is like several', [same, others, noted], {}, { state: 'there', name: 'noted' }],
  ['was changed by the ERP', [others, less], { triedAt: longAgo }, { state: 'undecided', options: [less] }],
  ['can’t be told from one before', [same], { before: undefined }, { state: 'undecided', options: [same], until: expect.any(Number) }],
])('a document that %s', async (_, there, tried, outcome) => {
  const { db } = await openTestData();
  await noteTaken(db, 'taken', 'another draft');
  // A record noted for this very draft stays a candidate; only those of other drafts drop out.
  await noteTaken(db, 'same', 'this draft');
  // The spread lets a row's explicit undefined replace a default, and `toEqual` ignores an `until`
  // that is undefined.
  expect(await whatCameOf(documents(there), { id: 'this draft', sent, triedAt: now, before: [], ...tried })).toEqual(outcome);
});

test('an answer without a list doesn’t say that nothing is there', async () => {
  await openTestData();
  await expect(whatCameOf(documents(null), { id: 'a', sent, triedAt: longAgo, before: [] })).rejects.toThrow(NoAnswer);
});

test.each<[string, () => Promise<string>, Outcome<Record>]>([
  ['answers in the end', async () => 'late', { state: 'there', name: 'late' }],
  ['is refused in the end', () => Promise.reject(new UserHandlableException('Kupac je blokiran', [])), { state: 'missing' }],
  ['ends with an error', () => Promise.reject(new FailedAnswer([{ message: 'Baza nije dostupna' }])), { state: 'missing' }],
  ['goes on', () => new Promise(() => {}), underWay],
])('nobody waits any more for a request that %s', async (_, end, outcome) => {
  // Only the timers are faked: `Date` keeps real time, so advancing them doesn't age the try.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await openTestData();
  const saving = new Promise<string>((resolve) => setTimeout(() => resolve(end()), 70_000));
  // The failure is caught at once, since it arrives while the timers advance, before anything
  // awaits it.
  const waiting = nameInTime('a', saving, 60_000).catch((failure) => failure);
  await vi.advanceTimersByTimeAsync(60_000);
  const triedAt = triedAtAfter(await waiting);
  // Also when the app ends now, and knows only what it has noted.
  expect(mayBeUnderWay({ triedAt }, { now: new Date(Date.now() + 240_000) })).toBe(true);
  const tried = { id: 'a', sent, triedAt: longAgo, before: [] };
  // By `longAgo` alone this would be missing. The request that hasn't ended keeps it under way.
  expect(await whatCameOf(documents([]), tried)).toEqual(underWay);
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  // The list is still empty, so the name 'late' can come only from the request's own end.
  expect(await whatCameOf(documents([]), tried)).toEqual(outcome);
});
