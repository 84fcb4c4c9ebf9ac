/*
 * Checks which stored drafts are found by a pallet code, and what stays on the disk once that code
 * is taken away from them. `drafts` opens a test store and writes each draft as JSON under its
 * uid. The tests then search by code, or clear it and compare the drafts that `read` parses back.
 */
import { expect, test } from 'vitest';
import { getText, putText } from '../storage/drafts/keyValues.ts';
import { openTestData } from '../storage/testing.ts';
import { clearPalletFromDrafts, draftsWithPallet } from './palletsOnDevice.ts';

const pallet = (shortCode: string) => ({ shortCode, createdAt: '2026-03-01T10:00:00.000' });
/**
 * The serial numbers stand in the fourth place, because the search looks for them at `line[3]`.
 */
const lineWith = (serials: object) => [1, { acIdent: 'vijak' }, null, { serials, usedSerials: [] }, {}];

async function drafts(...stored: { uid: string; [name: string]: unknown }[]) {
  const { db } = await openTestData();
  const place = (key: string) => ({ context: 'generic_documents', key, userDocId: 7 }) as const;
  for (const draft of stored) await putText(db, place(draft.uid), JSON.stringify(draft));
  const read = async (uid: string) => JSON.parse((await getText(db, place(uid))) ?? '');
  return { db, read };
}

test('a pallet code is found as the pallet of a draft and on its serial numbers, not in the document that asks', async () => {
  const { db } = await drafts(
    { uid: 'me', pallet: pallet('ZI0') },
    { uid: 'whole', pallet: pallet('ZI0') },
    { uid: 'packed', pallet: null, items: [[1, null, null, null, {}], lineWith({ 'S.1': { relatedPallet: pallet('ZI0') } })] },
    { uid: 'another', pallet: pallet('ZI1'), description: 'ZI0' },
  );
  // Contains the code with its quotation marks, so the text search in the database picks it up. It
  // has no uid, so it must drop out afterwards.
  await putText(db, { context: 'signatures' }, '"ZI0" but no draft');
  // The pallet matches here, but a null uid means that this is no draft.
  await putText(db, { context: 'last_pallet' }, JSON.stringify({ uid: null, pallet: pallet('ZI0') }));
  const found = await draftsWithPallet(db, 'ZI0', { except: 'me' });
  expect(found.map(({ draft }) => draft.uid)).toEqual(['whole', 'packed']);
});

test('taking a pallet away leaves everything else in the draft, and what is finished as it is', async () => {
  const other = { relatedPallet: pallet('ZI1'), quantity: 2 };
  const mine = { uid: 'me', pallet: pallet('ZI0') };
  const sent = { uid: 'b', pallet: pallet('ZI0'), isUnsavedButFinalized: true };
  // This draft is found through S1 alone, since the search compares codes exactly. Its own pallet,
  // with blanks around the code, goes as well, because the removal trims both sides.
  const { db, read } = await drafts(mine, sent, {
    uid: 'a',
    pallet: pallet(' ZI0 '),
    items: [lineWith({ S1: { relatedPallet: pallet('ZI0'), quantity: 1 }, S2: other })],
    addedLater: { by: 'a newer app' },
  });
  await clearPalletFromDrafts(db, 'ZI0', { except: 'me' });
  expect(await read('a')).toEqual({ uid: 'a', items: [lineWith({ S1: { quantity: 1 }, S2: other })], addedLater: { by: 'a newer app' } });
  expect(await read('me')).toEqual(mine);
  expect(await read('b')).toEqual(sent);
  // The finished draft is still found: the search reports it, and only the removal passes over it.
  expect((await draftsWithPallet(db, 'ZI0', { except: 'me' })).map(({ draft }) => draft.uid)).toEqual(['b']);
});
