import { beforeEach, expect, test, vi } from 'vitest';
import { askingAs, tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { forgetAnswers } from '../../server/answers.ts';
import { http } from '../../server/transport.ts';
import { deleteForGood, moveToBin, putText, selectEntries } from '../drafts/keyValues.ts';
import { type LocalData, useLocalData } from '../localData.ts';
import { memory } from '../small/memory.ts';
import { openTestData } from '../testing.ts';
import { backUpDocuments, countDocumentsInCloudOnly, restoreDocuments } from './cloudBackup.ts';

const company = testCompany();

let requests = 0;
const answer: typeof fetch = (_, request) => {
  requests++;
  return company.fetch('http://company.example/graphql', request);
};

beforeEach(async () => {
  forgetAnswers();
  http.send = answer;
  memory.set('auth_token', await tokenOf(company, 'prodaja'));
  await emptyCloud();
  vi.useFakeTimers({ toFake: ['Date'] });
  return () => void vi.useRealTimers();
});

const emptyCloud = () => askingAs(company, memory.get('auth_token'))('mutation { deleteAllCloudBackedUpKeyValueStorageEntries }');
const minuteLater = () => void vi.setSystemTime(Date.now() + 60_000);
const use = (data: LocalData) => useLocalData.setState({ data });
const draft = (key: string) => ({ context: 'orders', key, userDocId: 7 }) as const;
/** Two of them don't fit into one request. */
const photo = 'x'.repeat(130_000);

async function textsOn({ db }: LocalData) {
  const entries = await selectEntries(db, { context: 'orders' }).execute();
  return entries.map(({ key, text, deletedAt }) => `${key}: ${text}${deletedAt ? ' (bin)' : ''}`).sort();
}

async function restoredElsewhere() {
  http.send = answer;
  const tablet = await openTestData();
  await restoreDocuments();
  return textsOn(tablet);
}

test('drafts get to another device, with what was changed, thrown away and deleted since', async () => {
  const phone = await openTestData();
  for (const key of ['a', 'b', 'c', 'd']) await putText(phone.db, draft(key), 'first');
  await putText(phone.db, { context: 'document_ackeys' }, 'stays here');
  expect(await backUpDocuments()).toBe(true);
  minuteLater();
  await putText(phone.db, draft('a'), 'šđ');
  await moveToBin(phone.db, draft('b'));
  await deleteForGood(phone.db, draft('c'));
  expect(await backUpDocuments()).toBe(true);

  const tablet = await openTestData();
  expect(await countDocumentsInCloudOnly()).toBe(3);
  expect(await restoreDocuments()).toBe(3);
  expect(await textsOn(tablet)).toEqual(['a: šđ', 'b: first (bin)', 'd: first']);
  expect(await countDocumentsInCloudOnly()).toBe(0);
});

test('what could not be sent goes with the next backup, and nothing goes twice', async () => {
  const { db } = await openTestData();
  await putText(db, draft('a'), '');
  await backUpDocuments();
  await deleteForGood(db, draft('a'));
  for (const key of ['b', 'c', 'd']) await putText(db, draft(key), photo);
  let left = 2;
  http.send = (...request) => (left-- ? answer(...request) : Promise.reject(new TypeError('offline')));
  expect(await backUpDocuments()).toBe(false);
  http.send = answer;
  minuteLater();
  expect(await backUpDocuments()).toBe(true);
  requests = 0;
  expect(await backUpDocuments()).toBe(true);
  expect(requests).toBe(0);

  await openTestData();
  expect(await restoreDocuments()).toBe(3);
});

test('a draft that is too large for the server keeps no other from getting there', async () => {
  const { db } = await openTestData();
  await putText(db, draft('with photos'), photo + photo);
  await putText(db, draft('small'), '');
  http.send = (address, request) => (String(request?.body).length > 1_000_000 ? Promise.reject(new TypeError()) : answer(address, request));
  expect(await backUpDocuments()).toBe(false);
  expect(await restoredElsewhere()).toEqual(['small: ']);
});

test('what the server has taken goes again only when it has changed, also while it refuses another draft', async () => {
  const { db } = await openTestData();
  let sent: string[] = [];
  http.send = (address, request) => {
    const { dto } = JSON.parse(String(request?.body)).variables;
    sent.push(...dto.updated.map(({ key }: { key: string }) => key), ...dto.deleted);
    return sent.includes('refused') ? Promise.reject(new TypeError()) : answer(address, request);
  };
  const sentNow = async () => {
    sent = [];
    minuteLater();
    await backUpDocuments();
    return sent;
  };
  await putText(db, draft('refused'), photo + photo);
  for (const key of ['a', 'b']) await putText(db, draft(key), '');
  await db.insertInto('deletedKeyValueIds').values({ id: 'deleted' }).execute();
  expect(await sentNow()).toEqual(['a', 'b', 'deleted', 'refused']);
  await putText(db, draft('b'), 'newer');
  expect(await sentNow()).toEqual(['b', 'refused']);
});

test('a user who asks for a backup gets all drafts saved, also after emptying the cloud', async () => {
  const { db } = await openTestData();
  await putText(db, draft('a'), '');
  await backUpDocuments();
  minuteLater();
  await emptyCloud();
  expect(await backUpDocuments({ inBackground: false })).toBe(true);
  expect(await restoredElsewhere()).toEqual(['a: ']);
});

test('an older version of a draft never overtakes a newer one, and what is empty is not sent', async () => {
  const { db } = await openTestData();
  const sent: { value: number[] }[] = [];
  http.send = vi.fn(async (_, request) => {
    const isFirst = !sent.length;
    await new Promise((resolve) => setTimeout(resolve, isFirst ? 20 : 0));
    sent.push(...JSON.parse(String(request?.body)).variables.dto.updated);
    return Response.json({ data: { submitKeyValueStorageChangeLog: true } });
  });
  await putText(db, draft('a'), '1');
  const first = backUpDocuments();
  await vi.waitFor(() => expect(http.send).toHaveBeenCalled());
  await putText(db, draft('a'), '2');
  await Promise.all([first, backUpDocuments()]);
  expect(sent.map(({ value }) => String.fromCharCode(...value))).toEqual(['1', '2']);
  expect(Object.keys(sent[0] ?? {})).toEqual(['id', 'key', 'context', 'userDocId', 'value', 'isDeletable', 'createdAt', 'updatedAt']);
});

test('restoring takes the newer version, but never a finished document that waits for the server', async () => {
  const phone = await openTestData();
  const tablet = await openTestData();
  const onBoth = async (key: string, text: string, isDeletable?: boolean) => {
    await putText(tablet.db, { ...draft(key), isDeletable }, `${text} on the tablet`);
    minuteLater();
    await putText(phone.db, draft(key), `${text} on the phone`);
  };
  await onBoth('a', 'older');
  await onBoth('b', 'finished', false);
  await onBoth('c', 'older');
  minuteLater();
  await putText(tablet.db, draft('c'), 'newer on the tablet');
  use(phone);
  await backUpDocuments();
  use(tablet);
  expect(await restoreDocuments()).toBe(1);
  expect(await textsOn(tablet)).toEqual(['a: older on the phone', 'b: finished on the tablet', 'c: newer on the tablet']);
});

test('what was entered after the clock was set back is newer all the same', async () => {
  const data = await openTestData();
  await putText(data.db, draft('a'), 'older');
  await backUpDocuments();
  vi.setSystemTime(Date.now() - 3_600_000);
  await putText(data.db, draft('a'), 'newer');
  expect(await restoreDocuments()).toBe(0);
  expect(await textsOn(data)).toEqual(['a: newer']);
});

test('what was concluded or deleted here since the last backup is neither counted nor brought back', async () => {
  const data = await openTestData();
  await putText(data.db, draft('a'), 'concluded');
  await backUpDocuments();
  await deleteForGood(data.db, draft('a'));
  expect([await countDocumentsInCloudOnly(), await restoreDocuments(), await textsOn(data)]).toEqual([0, 0, []]);
  await backUpDocuments();
  expect(await restoredElsewhere()).toEqual([]);
});

test('what is concluded while the drafts are on their way from the cloud isn’t brought back, also when the cloud hears of it first', async () => {
  const data = await openTestData();
  await putText(data.db, draft('a'), 'concluded');
  await backUpDocuments();
  const isAsked = vi.fn();
  http.send = async (...request) => {
    http.send = answer;
    const drafts = await answer(...request);
    isAsked();
    await new Promise((resolve) => setTimeout(resolve, 200));
    return drafts;
  };
  const restored = restoreDocuments();
  await vi.waitFor(() => expect(isAsked).toHaveBeenCalled());
  await deleteForGood(data.db, draft('a'));
  await Promise.all([restored, backUpDocuments()]);
  expect(await textsOn(data)).toEqual([]);
});

test('a newer version that takes the place of the one here stays in the cloud', async () => {
  const phone = await openTestData();
  await putText(phone.db, draft('a'), 'older');
  await backUpDocuments();
  const tablet = await openTestData();
  await restoreDocuments();
  minuteLater();
  await putText(phone.db, draft('a'), 'newer');
  use(phone);
  await backUpDocuments();
  use(tablet);
  await restoreDocuments();
  await backUpDocuments();
  expect(await restoredElsewhere()).toEqual(['a: newer']);
});

test('drafts never go to the cloud of somebody who signs in meanwhile', async () => {
  const first = await openTestData('ana');
  for (const key of ['a', 'b']) await putText(first.db, draft(key), photo);
  requests = 0;
  http.send = async (...request) => {
    await openTestData('ivo');
    return answer(...request);
  };
  expect(await backUpDocuments()).toBe(false);
  expect(requests).toBe(1);
});

test.each([
  ['of an earlier version, in local time', '2026-03-01T10:00:00.123456', ['after']],
  ['from before the clock was set right', '2099-01-01T00:00:00.000Z', ['after', 'before']],
  ['unreadable', 'yesterday', ['after', 'before']],
])('the time of the last backup is %s', async (_, time, sent) => {
  const { db } = await openTestData();
  for (const [key, changed] of Object.entries({ before: '2026-03-01T08:30Z', after: '2026-03-01T09:30Z' })) {
    vi.setSystemTime(changed);
    await putText(db, draft(key), '');
  }
  vi.useRealTimers();
  await putText(db, { context: 'last_key_value_sync_time', key: 'last_key_value_sync_time' }, time);
  await backUpDocuments();
  expect(await restoredElsewhere()).toEqual(sent.map((key) => `${key}: `));
});
