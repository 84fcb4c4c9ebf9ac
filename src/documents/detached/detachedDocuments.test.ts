import { expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import { openTestData } from '../../storage/testing.ts';
import { detachedHeader, detachedLines, setIssuer, setPayer, startDetachedDocument } from './detachedDocuments.ts';

const type = { id: 86, warehouseName: 'SKL-ZG' } as DocumentType;

test('a customer comes with the payer, or not at all', async () => {
  const { db, load } = await openTestData();
  await load('pantheonTHeSetSubj', [
    { acSubject: 'K1', acPayer: 'K2', anRebate: 0 },
    { acSubject: 'K2', acPayer: '', anRebate: 5 },
    { acSubject: 'K3', acPayer: 'gone', anRebate: 0 },
  ]);
  const acId = await startDetachedDocument(db, { type, currency: 'EUR' });
  const header = () => detachedHeader(db, acId).executeTakeFirst();
  expect(await header()).toMatchObject({ acWarehouse: 'SKL-ZG', acIssuer: null, acPayer: null });

  expect(await setIssuer(db, acId, ' K1 ')).toBe(true);
  expect(await header()).toMatchObject({ issuer: 'K1', payer: 'K2', anRebate: 5, warehouse: null });
  for (const missing of ['K3', 'K4', ' ']) expect(await setIssuer(db, acId, missing)).toBe(false);
  expect(await header()).toMatchObject({ issuer: 'K1', payer: 'K2' });
  expect(await setIssuer(db, acId, 'K2')).toBe(true);
  expect(await header()).toMatchObject({ issuer: 'K2', payer: 'K2' });

  expect(await setPayer(db, acId, 'K1')).toBe(true);
  expect(await setPayer(db, acId, 'K4')).toBe(false);
  expect(await header()).toMatchObject({ issuer: 'K2', acPayer: 'K4', payer: null });
});

test('lines stay in the order in which they were entered, also the same one twice', async () => {
  const { db } = await openTestData();
  const acId = await startDetachedDocument(db, { type, currency: 'EUR' });
  for (const acIdent of ['b', 'a', 'b']) await db.insertInto('detachedDocumentItem').values({ acId, acIdent }).execute();
  expect((await detachedLines(db, acId).execute()).map(({ acIdent }) => acIdent)).toEqual(['b', 'a', 'b']);
});
