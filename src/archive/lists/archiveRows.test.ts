import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { type DocumentType, documentTypes } from '../../session/user.ts';
import { conditions, startValues } from '../../ui/lists/filters.ts';
import { findMoved } from '../approval/verdict.ts';
import { type ArchiveValues, archiveFilters, archiveLimits } from './archiveFilters.ts';
import { type ArchiveRow, archiveRows, rowFields, seenIn } from './archiveRows.ts';

vi.stubGlobal('navigator', { onLine: true });
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
connectTo(company);

const type = (settings: Partial<DocumentType>) => ({ id: 7, functionality: 'TMN_DOCUMENTS_DIRECT', ...settings }) as DocumentType;
const queue = { functionality: 'TMN_DOCUMENTS_CLASSIFICATION_QUEUE', allowDMSConfirmation: true } as const;

const some = (name: string, text: string) => ({
  document: { tMnDocumentMetaData: { some: { anClassificationMetaQ: { acVarName: { eq: name } }, acValue: { contains: text } } } },
});

test.each<[string, Partial<DocumentType>, ArchiveValues, object]>([
  ['all of a type', {}, {}, { sortDirection: 'DESC', showOnlyDMSDocumentsAssignedToMe: false }],
  [
    'those that wait for approval, the oldest first',
    { allowDMSConfirmation: true, showOnlyDMSDocumentsAssignedToMe: true, dmsAcStatusIn: '1,, D ' },
    {},
    { sortDirection: 'ASC', showOnlyDMSDocumentsAssignedToMe: true, dmsAcStatusIn: ['1', 'D'] },
  ],
  ['a queue, also what is assigned to others', queue, {}, { sortDirection: 'DESC', showOnlyDMSDocumentsAssignedToMe: undefined }],
  ['one amount, however it is stored', {}, { total: '12,50' }, { where: some('anXMLTotal', '12.5') }],
  ['a thousand, or what has cents', {}, { total: '1.250' }, { where: { or: [some('anXMLTotal', '1250'), some('anXMLTotal', '1.25')] } }],
  ['a thousand', {}, { total: '1.000' }, { where: some('anXMLTotal', '1000') }],
  [
    'a number and an amount',
    {},
    { invoiceNumber: 'R-1', total: 'oko 5' },
    { where: { and: [some('acDoc1', 'R-1'), some('anXMLTotal', 'oko 5')] } },
  ],
  ['one classification', {}, { classification: { anQid: 3, acType: 'URA_1' } }, { nClassificationQId: 3 }],
])('the server is asked for %s', (_, settings, values, expected) => {
  const filters = archiveFilters(type(settings));
  const variables = { ...archiveLimits(type(settings)), ...conditions(filters, { ...startValues(filters), ...values }) };
  expect(variables).toMatchObject({ documentTypeId: 7, ...expected });
});

const row = (values: Record<string, string>) =>
  ({
    document: {
      tMnDocumentMetaData: Object.entries(values).map(([acVarName, acValue]) => ({
        acValue,
        anClassificationMetaQ: { acVarName, acDisplayName: `${acVarName} ` },
      })),
    },
  }) as ArchiveRow;

test.each<[Record<string, string>, object]>([
  [
    { adDateDoc1: '20260305', anXMLTotal: '1234.5' },
    { date: { label: 'adDateDoc1', text: '05. 03. 2026.' }, total: { text: '1.234,50' } },
  ],
  [
    { adDateDoc1: '2026-03-05T00:00:00', anXMLTotal: 'po dogovoru' },
    { date: { text: '05. 03. 2026.' }, total: { text: 'po dogovoru' } },
  ],
  [
    { adDateDoc1: '5.3.2026', acDoc1: ' None ', acPaid: 'Da' },
    { date: undefined, invoiceNumber: undefined, paid: 'acPaid' },
  ],
])('of %o the list shows %o', (values, expected) => {
  expect(rowFields(row(values))).toMatchObject(expected);
});

test('the next document of a queue is one that nobody has classified meanwhile, and the one before after the last', async () => {
  await signIn(await tokenOf(company, 'knjigovodstvo'));
  const queue = documentTypes(currentUser()).find(({ type }) => type === '9100') ?? expect.fail();
  const { load, next } = archiveRows(archiveLimits(queue));
  const { rows } = await load({ search: '', first: 100 });
  const [first = 0, second = 0, third = 0, ...others] = rows.map(({ document }) => document.anQid);
  const [last = 0, beforeLast = 0] = others.reverse();
  for (const anQid of [first, second]) company.store.update('TMnDocument', { anQid }, { acDocType: '9300' });
  expect((await next(first, ''))?.document.anQid).toBe(third);
  expect((await next(last, ''))?.document.anQid).toBe(beforeLast);
});

test('a verdict from the list counts for the amount that the row shows, and for the step at which the list was loaded', async () => {
  await signIn(await tokenOf(company, 'demo'));
  const invoices = documentTypes(currentUser()).find((each) => each.type === '9000') ?? expect.fail();
  const { rows } = await archiveRows(archiveLimits(invoices)).load({ search: '', first: 100 });
  const named = (row: ArchiveRow, acVarName: string) => ({ anDocumentQid: row.document.anQid, anClassificationMetaQ: { acVarName } });
  const has = (row: ArchiveRow, name: string) => !!company.store.row('TMnDocumentMetaDatum', named(row, name))?.acValue;
  const [dearer, further, same] = rows.filter((row) => has(row, 'anXMLTotal') && has(row, 'anCurrentGroupOrUserIndex'));
  if (!dearer || !further || !same) return expect.fail();
  company.store.update('TMnDocumentMetaDatum', named(dearer, 'anXMLTotal'), { acValue: '9353' });
  company.store.update('TMnDocumentMetaDatum', named(further, 'anCurrentGroupOrUserIndex'), { acValue: '7' });
  const moved = await findMoved(seenIn([dearer, further, same]));
  expect([...moved.keys()]).toEqual([dearer.document.anQid, further.document.anQid]);
});
