import { expect, onTestFinished, test, vi } from 'vitest';
import { http } from '../server/transport.ts';
import { type Session, useSession } from '../session/session.ts';
import { putText } from '../storage/drafts/keyValues.ts';
import { openTestData } from '../storage/testing.ts';
import { nextNumber, numberProblem, rememberKey } from './documentNumbers.ts';
import { findRoomForNumbers } from './numbersOnDevice.ts';

const type = { id: 7, type: '3100' };
const now = new Date(2026, 0, 5);

const waiting = (values: object, printTime = '2026-01-04T10:00:00Z', printedKey?: string) => ({
  isUnsavedButFinalized: true,
  docType: '3100',
  triedSubmittingGeneric: { printTime },
  serverModelTHeMoveMimic: { singleTHeMove: { acKey: printedKey } },
  ...values,
});

interface Known {
  /** The server's keys; nothing when it can't be reached. */
  onServer?: string[];
  onDevice?: string;
  waiting?: object[];
}

test.each<[string, Known, number | undefined]>([
  ['after the server’s last one', { onServer: ['2631000000123'], onDevice: '2631000000400' }, 124],
  ['after the last one that is known here', { onDevice: '2631000000123' }, 124],
  ['the first of the year', { onServer: ['2531000000123'] }, 1],
  ['the first of all', { onServer: [] }, 1],
  ['the first of the year, when only last year’s are known here', { onDevice: '2531000000123' }, 1],
  ['after the last one of its year, when the server has the next one already', { onServer: ['2631000000123', '2731000000001'] }, 124],
  ['the first of its year, when the server has only later ones', { onServer: ['2531000000123', '2731000000001'] }, 1],
  [
    'after the highest one that waits',
    {
      onServer: ['2631000000123'],
      waiting: [{ documentCounter: 120 }, { documentCounter: 127 }, { documentCounter: 125 }].map((each) => waiting(each)),
    },
    128,
  ],
  ['after one that waits, by its printed key', { waiting: [waiting({}, undefined, '2631000000041')] }, 42],
  ['known also beside a damaged document', { onDevice: '2631000000002', waiting: [waiting({}, undefined, '26-3100-0000041')] }, 3],
  [
    'not after drafts, other types, those of last year, and one of them that was changed in this one',
    {
      onDevice: '2631000000002',
      waiting: [
        waiting({ documentCounter: 90, isUnsavedButFinalized: false }),
        waiting({ documentCounter: 91, docType: '3000' }),
        waiting({ documentCounter: 92 }, '2025-12-31T10:00:00Z'),
        waiting({ documentCounter: 93 }, undefined, '2531000000093'),
      ],
    },
    3,
  ],
  ['none, when neither server nor device knows any', {}, undefined],
])('the next number is %s', async (_, known, number) => {
  const { db } = await openTestData();
  http.send = async (_, request) => {
    if (known.onServer === undefined) throw new TypeError('fetch failed');
    const { toAcKey = '9' } = JSON.parse(String(request?.body)).variables;
    const acKey = known.onServer.filter((key) => key <= toAcKey).at(-1);
    const move = acKey ? { acKey } : null;
    return Response.json({ data: { singleTHeMoveSortable: move, tHeMovePagedParametrizedDto: { nodes: [move] } } });
  };
  const { onDevice } = known;
  if (onDevice) await putText(db, { context: 'document_ackeys', key: `3100-${onDevice.slice(0, 2)}`, userDocId: 7 }, onDevice);
  for (const [index, draft] of (known.waiting ?? []).entries())
    await putText(db, { context: 'generic_documents', key: String(index), userDocId: 7 }, JSON.stringify(draft));
  expect(await nextNumber(type, now)).toBe(number);
});

test('the last number of a series is 9999999: after it the user reads why nothing is issued', () => {
  expect([undefined, 9_999_999, 10_000_000].map(numberProblem)).toEqual([
    'document_number_not_generated_try_again',
    undefined,
    'document_numbers_used_up',
  ]);
});

test.each([
  ['is waited for when the device knows none', undefined, 124],
  ['isn’t waited for when the device knows one', '2631000000120', 121],
])('the number of a slow server %s', async (_, onDevice, number) => {
  const { db } = await openTestData();
  if (onDevice) await putText(db, { context: 'document_ackeys', key: '3100-26', userDocId: 7 }, onDevice);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const answer = () => Response.json({ data: { singleTHeMoveSortable: { acKey: '2631000000123' } } });
  http.send = () => new Promise((resolve) => setTimeout(() => resolve(answer()), 5000));
  const asked = nextNumber(type, now);
  await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(1));
  await vi.advanceTimersByTimeAsync(5000);
  vi.useRealTimers();
  expect(await asked).toBe(number);
});

const signIn = () => {
  const user = { companySettings: { id: 7 } };
  useSession.setState({ session: { server: { basePath: 'https://company' }, user } as unknown as Session });
  onTestFinished(() => useSession.setState({ session: undefined }));
};

test.each([
  ['has no room for numbers', 'local_data_full', 'QuotaExceededError'],
  ['can’t remember numbers for another reason', undefined, 'UnknownError'],
])('before a sale on a device that %s the user reads %s', async (_, reason, name) => {
  signIn();
  vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementationOnce(() => {
    throw new DOMException('', name);
  });
  expect(await findRoomForNumbers().catch((error) => error.message)).toBe(reason);
});

test('the next number follows a document that was just saved, also while the server doesn’t list it yet and for whoever sells next', async () => {
  signIn();
  const { db } = await openTestData();
  http.send = async () => Response.json({ data: { singleTHeMoveSortable: { acKey: '2631000000123' } } });
  await rememberKey(db, type, '2631000000124');
  // This one has waited on the device.
  await rememberKey(db, type, '2631000000119');
  expect(await nextNumber(type, now)).toBe(125);
  await openTestData('next');
  expect(await nextNumber({ ...type, id: 8 }, now)).toBe(125);
});

test('production documents are numbered after the last one of them', async () => {
  await openTestData();
  http.send = async (_, request) => {
    const { operationName } = JSON.parse(String(request?.body));
    const nodes = [{ acKey: '2671000000012' }];
    return Response.json({
      data: operationName === 'LastTHfWoexAcKey' ? { tHfWoexPagedParametrized: { nodes } } : { singleTHeMoveSortable: null },
    });
  };
  expect(await nextNumber({ id: 9, type: '7100', functionality: 'WOEX' }, now)).toBe(13);
});
