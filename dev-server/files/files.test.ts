import { expect, test } from 'vitest';
import { answerOf, fetchAs, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany({ articles: 1, customers: 20 });
const { store } = server;
const [ana, petra] = [await signedIn(server, 'demo'), await signedIn(server, 'knjigovodstvo')];

const typeId = (type: string) => store.row('DocumentType', { type })?.id ?? 0;

async function entered(type: string, values: Record<string, string> = {}, more = {}): Promise<number> {
  const metadata = Object.entries(values).map(([key, value]) => ({ key, value }));
  const added = ana(
    'mutation ($type: Int!, $dto: AddTMnDocumentDtoInput!) { addTMnDocument(documentTypeId: $type, dto: $dto) { anQid } }',
    {
      type: typeId(type),
      dto: { note: '', title: 'Proba', metadata, ...more },
    },
  );
  return (await answerOf<{ anQid: number }>(added)).anQid;
}

async function waitsFor(ask: typeof ana, id: number) {
  const count =
    'query ($type: Int!, $id: Int) { tMnDocumentsCount(documentTypeId: $type, byAnQid: $id, showOnlyDMSDocumentsAssignedToMe: true) }';
  return (await answerOf(ask(count, { type: typeId('9000'), id }))) === 1;
}

const decide = (ask: typeof ana, verdict: 'confirm' | 'reject', id: number, message?: string) =>
  answerOf(
    ask(`mutation ($ids: [Int!]!, $message: String) { ${verdict}TMnDocuments(anQIds: $ids, message: $message) }`, { ids: [id], message }),
  );

test('an invoice goes from the buyers to the accountant, and is confirmed once', async () => {
  const id = await entered('9000');
  expect([await waitsFor(ana, id), await waitsFor(petra, id)]).toEqual([true, false]);
  await decide(ana, 'confirm', id, 'Roba je tu.');
  expect([await waitsFor(ana, id), await waitsFor(petra, id)]).toEqual([false, true]);
  await decide(petra, 'confirm', id);
  expect(store.row('TMnDocument', { anQid: id })?.acStatus).toBe('P');
  await expect(decide(petra, 'confirm', id)).rejects.toThrow('već je potvrđen');
  const log = store.rows('TMnDocumentChatLog', { where: { anDocumentQid: id } });
  expect(log.map(({ acMessage, anUserId }) => [acMessage, anUserId])).toEqual([
    ['Potvrđeno: Roba je tu.', 1],
    ['Potvrđeno', 4],
  ]);
});

test('a rejected invoice goes back to the user who entered it', async () => {
  const id = await entered('9000');
  await decide(ana, 'confirm', id);
  await decide(petra, 'reject', id, 'Krivi iznos.');
  expect([await waitsFor(ana, id), await waitsFor(petra, id)]).toEqual([true, false]);
  expect(store.row('TMnDocument', { anQid: id })?.acStatus).toBe('D');
});

test('a classified document moves to its list with what was entered, and takes the others of its partner along', async () => {
  const values = { acSubject: 'D0008', acDoc1: '77/1/1', adDateDue: '20310131' };
  const [first, second, ofOther] = [
    await entered('9100', values),
    await entered('9100', values),
    await entered('9100', { ...values, acSubject: 'D0001' }),
  ];
  const mapping = { rememberSubjectClassificationMapping: true, subjectClassificationAcSubject: 'D0008', reclassifySubjectDocuments: true };
  await ana(
    `mutation ($id: Int!, $type: Int!, $dto: ClassifyTMnDocumentDtoInput!) {
      classifyTMnDocument(anQId: $id, documentTypeId: $type, targetClassificationQId: 2, dto: $dto)
    }`,
    { id: first, type: typeId('9100'), dto: { note: 'Provjereno', metadata: [{ key: 'acDoc1', value: '78/1/1' }], ...mapping } },
  );
  const lists = [first, second, ofOther].map((anQid) => store.row('TMnDocument', { anQid })?.acDocType);
  expect(lists).toEqual(['9000', '9000', '9100']);
  const value = (anDocumentQid: number, acVarName: string) =>
    store.row('TMnDocumentMetaDatum', { anDocumentQid, anClassificationMetaQ: { acVarName } })?.acValue;
  expect([value(first, 'acDoc1'), value(first, 'adDateDue'), value(second, 'acDoc1')]).toEqual(['78/1/1', '20310131', '77/1/1']);
  expect(store.row('TMnDocument', { anQid: first })).toMatchObject({ acNote: 'Provjereno', acSubject: 'D0008', acStatus: '2' });
  expect(store.row('SubjectClassification', { acSubject: 'D0008' })?.anClassificationQid).toBe(2);
});

test('the exchange brings new invoices once a day', async () => {
  const count = () => store.count('TMnDocument');
  const before = count();
  const pull = () => answerOf(ana('mutation { startMerDownload }'));
  expect([await pull(), await pull()]).toEqual([true, false]);
  const reported = store.rows('VaMerdownloadReport', { where: { acReportType: 'URA' } });
  expect(count() - before).toBe(reported.length);
  expect(store.count('TMnDocument', { where: { acKey: reported.map(({ dmsoznaka }) => dmsoznaka) } })).toBe(reported.length);
});

test.each<[string, object, string]>([
  ['a part of the key, the title, the note or a file name', { search: ' SKENIRANO.pdf' }, 'A'],
  ['one of several states', { dmsAcStatusIn: ['P', 'D'] }, 'B'],
  ['every state when none is named', { dmsAcStatusIn: [] }, 'ABC'],
  ['a partner', { acSubject: 'D0002' }, 'C'],
  ['a value of the metadata', { where: metadata('some', 'acDoc1', { contains: '12/' }) }, 'AB'],
  ['what has no paid mark', { where: metadata('none', 'acPaid', { in: ['T', 'true'] }) }, 'BC'],
  ['both at once', { where: { and: [metadata('some', 'acDoc1', { contains: '12/' }), metadata('none', 'acPaid', { in: ['T'] })] } }, 'B'],
])('the list finds %s', async (_, filters, titles) => {
  for (const type of ['TMnDocument', 'TMnDocumentMetaDatum', 'TMnFile'] as const) store.remove(type, {});
  const scanned = await entered('9000', { acDoc1: '12/1', acPaid: 'T' }, { title: 'A' });
  store.insert('TMnFile', { anDocumentQid: scanned, acFileName: 'Skenirano.pdf' });
  const rejected = await entered('9000', { acDoc1: '112/1' }, { title: 'B' });
  await decide(ana, 'reject', rejected);
  await entered('9000', { acDoc1: '1/12' }, { title: 'C', subject: 'D0002' });
  const page = ana(
    `query ($type: Int!, $search: String, $dmsAcStatusIn: [String!], $acSubject: String, $where: TMnDocumentWithStatusFilterInput) {
      tMnDocumentsWithStatus(documentTypeId: $type, search: $search, dmsAcStatusIn: $dmsAcStatusIn, acSubject: $acSubject, where: $where) {
        nodes { document { acTitle } }
      }
    }`,
    { type: typeId('9000'), ...filters },
  );
  const { nodes } = await answerOf<{ nodes: { document: { acTitle: string } }[] }>(page);
  expect(nodes.map(({ document }) => document.acTitle).join('')).toBe(titles);
});

function metadata(quantity: 'some' | 'none', acVarName: string, acValue: object) {
  return { document: { tMnDocumentMetaData: { [quantity]: { anClassificationMetaQ: { acVarName: { eq: acVarName } }, acValue } } } };
}

function upload(id: number, fileName: string, content: string | Uint8Array<ArrayBuffer>, replaced?: number) {
  const body = new FormData();
  body.set('tMnDocumentId', String(id));
  body.set('fileName', fileName);
  body.set('file', new Blob([content]), fileName);
  return fetchAs(server, 'demo', `/api/TMnFiles/${replaced ? `${replaced}/` : ''}Upload`, { method: 'POST', body });
}

async function download(id: number, userName?: string) {
  const response = await fetchAs(server, userName, `/api/TMnFiles/File?anQid=${id}`);
  return response.ok ? response.text() : response.status;
}

test('an uploaded file can be fetched, replaced and deleted, by people who are signed in', async () => {
  const id = await entered('9300');
  const { anQid } = (await (await upload(id, 'Bilješka.txt', 'Nazvati kupca')).json()) as { anQid: number };
  expect([await download(anQid, 'demo'), await download(anQid)]).toEqual(['Nazvati kupca', 401]);
  await upload(id, 'Bilješka 2.txt', 'Riješeno', anQid);
  expect(await download(anQid, 'demo')).toBe('Riješeno');
  expect(store.rows('TMnFile', { where: { anDocumentQid: id } })).toMatchObject([{ acFileName: 'Bilješka 2.txt', anFileSize: 9 }]);
  expect(await answerOf(ana(`mutation { deleteTMnFile(anQId: ${anQid}) }`))).toBe(true);
  expect(await download(anQid, 'demo')).toBe(404);
});

test('a file that is too large or belongs to no document is refused', async () => {
  const id = await entered('9300');
  expect((await upload(id, 'Film.mp4', new Uint8Array(10_485_761))).status).toBe(413);
  expect((await upload(0, 'Bilješka.txt', 'Nazvati kupca')).status).toBe(400);
});

test("an e-invoice's lines are read, joined to articles by barcode, and booked", async () => {
  const id = await entered('9000');
  store.insert('THeSetItemExtItemSubj', { acIdent: 'VIJ-0001', acSubject: '', acCode: '3850000000017' });
  const line = (number: number, barcode: string) => `<a:InvoiceLine><b:ID>${number}</b:ID>
    <b:InvoicedQuantity unitCode="H87">4</b:InvoicedQuantity><b:LineExtensionAmount currencyID="EUR">10.00</b:LineExtensionAmount>
    <a:Item><b:Name>Vijci &amp; matice</b:Name><a:StandardItemIdentification><b:ID>${barcode}</b:ID></a:StandardItemIdentification>
    <a:ClassifiedTaxCategory><b:ID>S</b:ID><b:Percent>25</b:Percent></a:ClassifiedTaxCategory></a:Item>
    <a:Price><b:PriceAmount currencyID="EUR">2.5</b:PriceAmount></a:Price></a:InvoiceLine>`;
  await upload(id, 'racun.XML', `<Invoice>${line(1, '3850000000017')}${line(2, '111')}</Invoice>`);
  await ana('mutation ($dto: UpdateVaDmsxmlitemDtoInput!) { updateVaDmsxmlitem(dto: $dto) { anId } }', {
    dto: { anDocumentQId: id, anId: 2, acDept: 'VP' },
  });
  const lines = ana(
    `{ dmsXmlItemsForDocument(anDocumentQId: ${id}) { anId acName acIdent acIdentName acUm anQty anPrice anVatamount anForPay acDept } }`,
  );
  const read = { acName: 'Vijci & matice', acUm: 'KOM', anQty: 4, anPrice: 2.5, anVatamount: 2.5, anForPay: 12.5 };
  const acIdentName = store.row('THeSetItem', { acIdent: 'VIJ-0001' })?.acName;
  expect(await answerOf(lines)).toEqual([
    { ...read, anId: 1, acIdent: 'VIJ-0001', acIdentName, acDept: null },
    { ...read, anId: 2, acIdent: null, acIdentName: null, acDept: 'VP' },
  ]);
});
