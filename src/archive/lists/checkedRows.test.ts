import { expect, test } from 'vitest';
import { setNote, storedDocument } from '../../files/document/document.ts';
import type { DocumentType } from '../../session/user.ts';
import type { ArchiveRow } from './archiveRows.ts';
import { reopenCorrected } from './checkedRows.ts';

test('an invoice that a colleague has corrected loses what its approver has agreed to discard, and nothing that came after it', () => {
  const row = { document: { anQid: 7 } } as ArchiveRow;
  const known = { document: row.document, fields: [{ acVarName: 'anXMLTotal', acValue: '4000.5' }] };
  const moved = new Map([[7, known]]) as never;
  const invoice = storedDocument({} as DocumentType, 7);
  setNote(invoice, 'Provjeriti');
  const discarded = invoice.now();
  setNote(invoice, 'Nazvati dobavljača');
  reopenCorrected(invoice, row, moved, discarded);
  expect(invoice.now()).toMatchObject({ note: 'Nazvati dobavljača', known });
  reopenCorrected(invoice, row, moved, invoice.now());
  expect(invoice.now().note).toBeUndefined();
});
