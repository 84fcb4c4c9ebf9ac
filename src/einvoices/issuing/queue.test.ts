import { expect, test } from 'vitest';
import type { Seconds } from '../../storage/seconds.ts';
import { openTestData } from '../../storage/testing.ts';
import { upsert } from '../../storage/upsert.ts';
import { dueInvoices } from './queue.ts';

const origin = { originalUserId: 'ana', companySettingsId: 7, environmentKey: 'Production|https://erp.example' };
const at = (time: number) => time as Seconds;

test('e-invoices get their turn by the time for which they wait; those of others, finished ones and later ones get none', async () => {
  const { db } = await openTestData();
  const add = (documentUid: string, createdAt: number, other: object = {}) =>
    upsert(db, 'einvoiceArtifactQueueEntries', { ...origin, documentUid, documentTypeId: 1, createdAt: at(createdAt), ...other });
  await add('waited shortly', 1, { nextAttemptAt: 100 });
  await add('waited long', 2, { nextAttemptAt: 50 });
  await add('new', 4);
  await add('older', 3);
  await add('later', 1, { nextAttemptAt: 101 });
  await add('finished', 1, { statusTerminal: true });
  await add('of another company', 1, { companySettingsId: 8 });
  const due = await dueInvoices(db, origin, at(100)).execute();
  expect(due.map(({ documentUid }) => documentUid)).toEqual(['older', 'new', 'waited long', 'waited shortly']);
});
