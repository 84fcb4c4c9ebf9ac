import { expect, test, vi } from 'vitest';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { haveSigned } from '../concluding/signing.ts';
import { sign } from './papers.ts';
import { listOf } from './testing.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn(), showInfo: vi.fn(), showError: vi.fn() }));
vi.mock('../concluding/signing.ts', () => ({ haveSigned: vi.fn() }));
vi.mock('../../offline/signedDocuments.ts', () => ({ newestCopy: async (_: string, onServer: unknown) => onServer }));

test.each<[string, signedCopy: number[], eInvoiceStatus: object | null, answer: boolean, countsUnsigned: boolean[]]>([
  ['that nobody has signed is signed, or counts without it', [], null, false, [true]],
  ['that was changed after it was signed is signed again', [1], null, true, [false]],
  ['whose signature is still good stays as it is', [1], null, false, []],
  ['that the customer has as an e-invoice stays as it is', [1], {}, true, []],
])('a document %s', async (_, signedCopy, eInvoiceStatus, answer, countsUnsigned) => {
  vi.mocked(haveSigned).mockClear();
  vi.mocked(confirm).mockResolvedValue(answer);
  const saved = { acKey: '2733000000010', docType: '3300', signedCopy };
  const list = listOf({ saveUnsignedAsSignedPDF: true });
  await sign({ acKey: saved.acKey, acDocType: saved.docType, eInvoiceStatus }, list, async () => saved).run();
  expect(vi.mocked(haveSigned).mock.calls.map(([, { type }]) => type.saveUnsignedAsSignedPDF)).toEqual(countsUnsigned);
});
