import { expect, test } from 'vitest';
import type { DocumentType } from '../../session/user.ts';
import { getText } from '../../storage/drafts/keyValues.ts';
import { openTestData } from '../../storage/testing.ts';
import { openDocument } from './openDocument.ts';

const type = { id: 7, functionality: 'INVOICES', arbitraryFields: [] as DocumentType['arbitraryFields'] } as DocumentType;

test('a document is on the device once somebody has entered something, not when the app fills in its defaults', async () => {
  const { db } = await openTestData();
  const { fillIn, change, keep } = openDocument({ type, company: undefined, draft: { uid: 'a', docId: 7, items: [] }, isStored: false });
  const stored = async () => {
    await keep();
    return getText(db, { context: 'generic_documents', key: 'a' });
  };
  fillIn({ acPayMethod: '1' });
  expect(await stored()).toBeUndefined();
  change({ note: 'Hitno' });
  expect(JSON.parse((await stored()) ?? '')).toMatchObject({ note: 'Hitno', acPayMethod: '1' });
});
