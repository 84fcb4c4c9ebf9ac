import { expect, test, vi } from 'vitest';
import { latestEnd } from '../../offline/lostAnswers/tries.ts';
import { putText, selectEntries } from '../../storage/drafts/keyValues.ts';
import { runSql } from '../../storage/sqlConsole.ts';
import { openTestData } from '../../storage/testing.ts';
import { discardDrafts, irreplaceable, removeDrafts, withCustomerNumbers } from './drafts.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn() }));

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

test.each([
  ['a minute ago may still come of it, and it stays', 1, 1],
  ['three minutes ago is settled, and it goes', 3, 0],
])('a picking is thrown away: the document that was sent %s', async (_, minutes, left) => {
  const { db } = await openTestData();
  const list = { context: 'picking_documents', userDocId: 7, inBin: false } as const;
  const lastTryEndedAt = latestEnd(-minutes * 60_000);
  await putText(db, { ...list, key: 'picking' }, JSON.stringify({ lastTryEndedAt, triedSubmittingGeneric: { documentType: 7 } }));
  await discardDrafts(list);
  expect(await selectEntries(db, list).execute()).toHaveLength(left);
});

const entries = 'key_value_storage';

test.each([
  `delete from ${entries}`,
  `update ${entries} set deleted_at = 1 where key = 'waiting'`,
  `update ${entries} set value = replace(value, 'true', 'false')`,
  `insert or replace into ${entries} (key, context, user_doc_id, value) values ('paid', 'generic_documents', 7, '{}')`,
  `with gone as (select 'paid' key) delete from ${entries} where key in (select key from gone) returning key`,
  `drop table ${entries}`,
  `create temp view Key_Value_Storage as select * from main.${entries} where key = 'draft'`,
  `create trigger later after insert on ${entries} begin delete from ${entries}; end`,
  'delete from signed_document_queue',
  `update ${entries} set value = '2631009999999' where context = 'document_ackeys'`,
])('no statement touches what waits or is paid: %s', async (statement) => {
  const { db } = await openTestData();
  const list = { context: 'generic_documents', userDocId: 7 } as const;
  await putText(db, { ...list, key: 'draft' }, '{}');
  await putText(db, { ...list, key: 'waiting' }, '{"isUnsavedButFinalized":true}');
  await putText(db, { ...list, key: 'paid' }, '{"cardPayment":{"paid":{}}}');
  await putText(db, { context: 'document_ackeys', key: '3100-26' }, '2631000000041');
  const copy = { acKey: 'A', documentId: 7, fileName: 'a.pdf', sendByCompanyOutboundEmail: 0, skipSavingPDFPages: 0 } as const;
  await db
    .insertInto('signedDocumentQueue')
    .values({ id: '1', fileContent: new Uint8Array([200]), ...copy })
    .execute();
  const before = await irreplaceable(db);
  await expect(runSql(statement, { kept: irreplaceable })).rejects.toThrow('statement_changes_waiting_documents');
  expect(await irreplaceable(db)).toBe(before);
  expect(await runSql(`delete from ${entries} where key = 'draft' returning key`, { kept: irreplaceable })).toBe('[{"key":"draft"}]');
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
