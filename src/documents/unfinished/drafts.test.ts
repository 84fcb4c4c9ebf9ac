import { expect, test } from 'vitest';
import { putText, selectEntries } from '../../storage/keyValues.ts';
import { openTestData } from '../../storage/testing.ts';
import { removeDrafts, withCustomerNumbers } from './drafts.ts';

test('emptying a list never touches documents that would be lost, nor the lists beside it', async () => {
  const { db } = await openTestData();
  const list = { context: 'generic_documents', userDocId: 7 } as const;
  const store = (key: string, text = '{}', place = {}) => putText(db, { ...list, key, ...place }, text);
  await store('draft');
  await store('waiting', '{}', { isDeletable: false });
  await store('waiting since an older version', '{"isUnsavedButFinalized":true}');
  await store('paid, damaged', '{"cardPayment":{"paid"');
  await store('neighbour', '{}', { userDocId: 8 });
  await removeDrafts(db, { ...list, inBin: false });
  await store('new');
  await removeDrafts(db, { ...list, inBin: true, key: 'another' });
  const all = async () => (await selectEntries(db, { context: 'generic_documents' }).execute()).map(({ key }) => key);
  const kept = ['waiting', 'waiting since an older version', 'paid, damaged', 'neighbour', 'new'];
  expect(await all()).toEqual(['draft', ...kept]);
  await removeDrafts(db, { ...list, inBin: true });
  expect(await all()).toEqual(kept);
});

const numbers = Object.fromEntries([...'abcdefghijk'].map((letter) => [`anFieldN${letter}`, 0]));

test.each([
  [{ note: 'x' }, { note: 'x' }],
  [{ customer: 'MARINA' }, { customer: 'MARINA' }],
  [
    { customer: { anFieldNb: 5, anFieldNc: null, acPayerNavigation: { anFieldNa: 1 } } },
    { customer: { ...numbers, anFieldNb: 5, acPayerNavigation: { ...numbers, anFieldNa: 1 } } },
  ],
])('numbers that a customer lacks are filled in: %j', (draft, fixed) => expect(withCustomerNumbers(draft)).toEqual(fixed));
