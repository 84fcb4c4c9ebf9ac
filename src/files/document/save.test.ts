import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { useServer } from '../../server/environment.ts';
import { handledQuery } from '../../server/handled.ts';
import { connectTo } from '../../server/testing.ts';
import { http } from '../../server/transport.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { currentUser, signIn, signOut } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { GetClassificationMetadataQuery } from '../metadata.generated.ts';
import {
  type ArchiveDocument,
  chooseClassification,
  enterField,
  idOf,
  isUnsaved,
  newDocument,
  setNote,
  storedDocument,
} from './document.ts';
import { newFile, withRemovalTurned } from './documentFiles.ts';
import { loadDocument } from './load.ts';
import { save } from './save.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn(), showError: vi.fn() }));
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn() }));
vi.stubGlobal('navigator', { onLine: true });
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
const { store, faults } = company;
const asked = connectTo(company);

beforeEach(async () => {
  await signOut();
  await signIn(await tokenOf(company, 'knjigovodstvo'));
  useServer.setState({ basePath: 'http://company.example' });
});

const typeOf = (code: string) => documentTypes(currentUser()).find(({ type }) => type === code) ?? expect.fail();

async function opened(acDocType: string) {
  const anQid = store.row('TMnDocument', { acDocType })?.anQid ?? expect.fail();
  const document = storedDocument(typeOf(acDocType), anQid);
  await loadDocument(document);
  return { document, anQid };
}

const fieldOnServer = (anDocumentQid: number, acVarName: string) =>
  store.row('TMnDocumentMetaDatum', { anDocumentQid, anClassificationMetaQ: { acVarName } })?.acValue;

test('a note does not take back that a colleague has marked the invoice as paid', async () => {
  const { document, anQid } = await opened('9000');
  setNote(document, 'Provjereno');
  store.update('TMnDocumentMetaDatum', { anDocumentQid: anQid, anClassificationMetaQ: { acVarName: 'acPaid' } }, { acValue: 'T' });
  expect(await save(document)).toEqual({});
  expect([store.row('TMnDocument', { anQid })?.acNote, fieldOnServer(anQid, 'acPaid')]).toEqual(['Provjereno', 'T']);
});

test.each(['a note', 'a file'])(
  'who saves %s on an invoice that a colleague has confirmed meanwhile has not seen its next step',
  async (what) => {
    const { document, anQid } = await opened('9000');
    const add = () =>
      what === 'a file'
        ? document.change(({ files }) => ({ files: [...files, newFile(new File(['%PDF'], 'prilog.pdf'))] }))
        : setNote(document, `Provjereno ${Math.random()}`);
    add();
    await save(document);
    expect(document.now().isOvertaken).toBeFalsy();
    const step = { anDocumentQid: anQid, anClassificationMetaQ: { acVarName: 'anCurrentGroupOrUserIndex' } };
    store.update('TMnDocumentMetaDatum', step, { acValue: '7' });
    add();
    await save(document);
    expect(document.now().isOvertaken).toBe(true);
    store.update('TMnDocumentMetaDatum', step, { acValue: '1' });
  },
);

test('what a colleague has classified meanwhile is classified again only when the user insists', async () => {
  const { document, anQid } = await opened('9100');
  const [goods, services] = [2, 3].map((id) => ({ anQid: id, acType: `${id}`, acTypeDesc: null }));
  chooseClassification(document, goods ?? expect.fail(), []);
  store.update('TMnDocument', { anQid }, { anClassifIcationQid: 3 });
  expect(await save(document)).toEqual({ problem: 'document_was_classified_meanwhile' });
  expect(store.row('TMnDocument', { anQid })?.anClassifIcationQid).toBe(3);
  expect(isUnsaved(document.now())).toBe(false);
  chooseClassification(document, services ?? expect.fail(), []);
  expect(await save(document)).toEqual({});
  expect(document.now().isClassified).toBe(true);
});

test.each(['addTMnDocument', 'updateTMnDocument', 'classifyTMnDocument', 'deleteTMnFile'])(
  'when %s says that nothing was done, the change stays unsaved',
  async (operation) => {
    const isNew = operation === 'addTMnDocument';
    const { document } = isNew
      ? { document: newDocument(typeOf('9000'), [new File(['1'], 'a.pdf')], []) }
      : await opened(operation === 'classifyTMnDocument' ? '9100' : '9000');
    if (operation === 'deleteTMnFile') document.change(({ files }) => ({ files: withRemovalTurned(files, files[0]?.id ?? '') }));
    else if (operation === 'classifyTMnDocument') chooseClassification(document, { anQid: 2, acType: '', acTypeDesc: null }, []);
    else setNote(document, 'Novo');
    faults.add({ operation, kind: 'nothing' });
    const { problem } = await save(document);
    expect([problem ?? document.now().files[0]?.problem, isUnsaved(document.now())]).toEqual(['not_done', true]);
  },
);

test('documents whose creation got no answer are found again, each with its own fields and files; what was changed since is saved', async () => {
  const type = typeOf('9000');
  const { tMnClassificationMetaData: template } = await handledQuery(GetClassificationMetadataQuery, {
    nQId: type.tMNAnClassifIcationQid ?? 0,
  });
  const entered = [
    ['111', '2'],
    ['222', '4'],
    ['222', '2'],
  ] as const;
  const documents = entered.map(([number, approver]) => {
    const document = newDocument(type, [new File([number], `${number} for ${approver}.pdf`)], withoutNulls(template));
    enterField(document, { acVarName: 'acDoc1' }, number);
    enterField(document, { acVarName: 'anUserGroup2' }, approver);
    return document;
  });
  const [first = expect.fail()] = documents;
  // A file that somebody else has deleted is deleted.
  first.change(({ files }) => ({ files: [...files, { id: '1', name: 'a.pdf', isRemoved: true, anQid: 999 }] }));

  faults.add({ operation: 'addTMnDocument', kind: 'lost', times: 3 });
  for (const document of documents) await save(document);
  setNote(first, 'Drugo');
  for (const document of documents) await save(document);
  expect(confirm).not.toHaveBeenCalled();
  const onServer = (document: ArchiveDocument) => {
    const anQid = idOf(document.now()) ?? expect.fail();
    const files = store.rows('TMnFile', { where: { anDocumentQid: anQid } }).map(({ acFileName }) => acFileName);
    return [store.row('TMnDocument', { anQid })?.acNote, fieldOnServer(anQid, 'acDoc1'), fieldOnServer(anQid, 'anUserGroup2'), ...files];
  };
  expect(documents.map(onServer)).toEqual([
    ['Drugo', '111', '2', '111 for 2.pdf'],
    ['', '222', '4', '222 for 4.pdf'],
    ['', '222', '2', '222 for 2.pdf'],
  ]);
  expect(first.now().files).toHaveLength(1);
});

test('what a document lacks is left out, and not sent as null', async () => {
  store.update('TMnDocument', { acDocType: '9000' }, { anMailBoxQid: null });
  const { document } = await opened('9000');
  setNote(document, 'Bez sandučića');
  const sent = vi.spyOn(http, 'send');
  await save(document);
  const [change] = sent.mock.calls.map(([, request]) => JSON.parse(String(request?.body))).filter(({ variables }) => variables.dto);
  sent.mockRestore();
  expect(Object.values(change.variables.dto)).not.toContain(null);
});

test('a save that is under way is not begun again: the next one sends what was entered since', async () => {
  const document = newDocument(typeOf('9000'), [new File(['1'], 'a.pdf')], []);
  asked.length = 0;
  const first = save(document);
  await vi.waitFor(() => expect(asked).toContain('addTMnDocument'));
  setNote(document, 'Još nešto');
  expect(await Promise.all([first, save(document), save(document)])).toEqual([{}, {}, { isNothing: true }]);
  expect(asked.filter((operation) => /^(add|update)/.test(operation))).toEqual(['addTMnDocument', 'updateTMnDocument']);
  expect(store.row('TMnDocument', { anQid: idOf(document.now()) })?.acNote).toBe('Još nešto');
});

test('what is being saved when the company changes in another window stays out of the other company', async () => {
  const file = new File(['%PDF'], 'racun.pdf');
  const read = Promise.withResolvers<ArrayBuffer>();
  file.arrayBuffer = () => read.promise;
  const document = newDocument(typeOf('9000'), [file, new File(['%PDF'], 'prilog.pdf')], []);
  const saving = save(document);
  await vi.waitFor(() => expect(document.now().files[0]?.isSaving).toBe(true));
  await signIn(await tokenOf(company, 'adria'));
  asked.length = 0;
  read.resolve(new ArrayBuffer(4));
  await expect(saving).rejects.toThrow('The session has changed');
  await expect(save(document)).rejects.toThrow('The session has changed');
  expect([asked, store.rows('TMnFile', { where: { anDocumentQid: idOf(document.now()) } })]).toEqual([[], []]);
  expect(isUnsaved(document.now())).toBe(true);
});
