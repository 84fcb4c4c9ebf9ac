import { expect, test } from 'vitest';
import type { Seconds } from '../../storage/seconds.ts';
import { openTestData } from '../../storage/testing.ts';
import { upsert } from '../../storage/upsert.ts';
import type { EInvoiceDispatchFragment } from '../einvoices.generated.ts';
import { beginInvoice, dueInvoices, invoiceRow, keepPdf, noteDispatch, notePdfArrived } from './queue.ts';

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
  await add('the clock was set back', 5, { nextAttemptAt: 5000 });
  await add('finished', 1, { statusTerminal: true });
  await add('of another company', 1, { companySettingsId: 8 });
  const due = await dueInvoices(db, origin, at(100)).execute();
  expect(due.map(({ documentUid }) => documentUid)).toEqual(['older', 'new', 'waited long', 'waited shortly', 'the clock was set back']);
});

const id = { ...origin, documentUid: 'a' };
const dispatch = { dispatchId: 'd', documentUid: 'a', acKey: '2630000000001', artifactId: null } as EInvoiceDispatchFragment;
const pdf = (text = '') => new Blob([`%PDF-${text}`]);

test('there is one PDF of an invoice: a second one is dropped, and nothing else is taken for it', async () => {
  const { db } = await openTestData();
  await beginInvoice(db, id, { documentTypeId: 1, context: {} });
  await noteDispatch(db, id, dispatch);
  await expect(keepPdf(db, id, dispatch, new Blob(['%PDF']))).rejects.toThrow('EINVOICE_INVALID_PDF');
  await expect(keepPdf(db, id, { ...dispatch, acKey: 'other' }, pdf())).rejects.toThrow('EINVOICE_DOCUMENT_MISMATCH');
  await keepPdf(db, id, dispatch, pdf());
  await keepPdf(db, id, dispatch, pdf('second'));
  const { sha256: pdfSha256 = null, byteLength = null } = (await invoiceRow(db, id)) ?? {};
  expect(byteLength).toBe(5);

  const stored = { ...dispatch, artifactId: 'p', pdfSha256: pdfSha256?.toUpperCase() ?? '', pdfByteLength: 5 };
  const answer = { artifactId: 'p', sha256: pdfSha256, byteLength: 5, dispatch: stored };
  const other = { ...answer, sha256: 'f'.repeat(64) };
  await expect(notePdfArrived(db, id, other, { owesCopy: false })).rejects.toThrow('EINVOICE_ACK_MISMATCH');
  await expect(noteDispatch(db, id, { ...stored, pdfByteLength: 6 })).rejects.toThrow('EINVOICE_PDF_PROVENANCE_MISMATCH');
  expect(await invoiceRow(db, id)).toMatchObject({ acknowledged: 0, fileContent: expect.any(Uint8Array) });
  await notePdfArrived(db, id, answer, { owesCopy: false });
  expect(await invoiceRow(db, id)).toMatchObject({ acknowledged: 1, fileContent: null });
});

test('nobody goes on with an invoice of another company', async () => {
  const { db } = await openTestData();
  await beginInvoice(db, id, { documentTypeId: 1, context: {} });
  const elsewhere = { ...id, companySettingsId: 8 };
  await expect(beginInvoice(db, elsewhere, { documentTypeId: 1, context: {} })).rejects.toThrow('EINVOICE_ORIGIN_CHANGED');
});
