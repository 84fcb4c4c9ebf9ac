/*
 * Tries verdicts against the test company of the dev server and checks that they count only for
 * what the user has seen. `see` takes down how documents stand, `decide` compares that with how
 * they stand now, and `verdicts` tells what was really sent. All tests share one store and one
 * list of requests, so each begins by setting the two invoices back. Where a verdict is refused,
 * the tests also look at the requests: an empty list shows that the server was never asked to
 * decide.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { type Known, standOf, storedDocument } from '../../files/document/document.ts';
import { newFile } from '../../files/document/documentFiles.ts';
import { loadDocument, readDocument } from '../../files/document/load.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { decide, decideOnOpen, type Seen } from './verdict.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn(), showError: vi.fn(), showToast: vi.fn() }));
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn() }));
// This replaces the whole `navigator`, so the code under test finds nothing there but `onLine`.
vi.stubGlobal('navigator', { onLine: true });
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
const { store, faults } = company;
const asked = connectTo(company);

/** Two invoices that wait for the first of two steps. */
const waiting = store
  .rows('TMnDocument', { where: { acDocType: '9000', acStatus: '2' } })
  .map(({ anQid }) => anQid)
  .filter((anQid) => fieldOf(anQid, 'anCurrentGroupOrUserIndex') === '1' && fieldOf(anQid, 'anUserGroup2'))
  .slice(0, 2);

/**
 * Undefined when the document has no such field. The filter above relies on it to drop invoices
 * without a second group.
 */
function fieldOf(anDocumentQid: number, acVarName: string) {
  return store.row('TMnDocumentMetaDatum', { anDocumentQid, anClassificationMetaQ: { acVarName } })?.acValue;
}

/** What a page shows that is opened now. */
const see = async (...anQIds: number[]): Promise<Seen> =>
  new Map(
    await Promise.all(
      anQIds.map(async (anQid) => {
        // Worked out once, when the page would open. The function returned below compares every
        // later reading with this one.
        const seen = standOf(await readDocument(anQid));
        return [anQid, (now: Known) => standOf(now) === seen] as const;
      }),
    ),
  );

/**
 * Reading operations are asked as well, so only those that begin with a verdict are counted.
 */
const verdicts = () => asked.filter((operation) => /^(confirm|reject)/.test(operation));

// Earlier tests leave the invoices confirmed, rejected or a step further. Only status and step are
// set back; other changes, such as the amount, stay in the store, which does no harm as each test
// looks anew.
beforeEach(async () => {
  for (const anQid of waiting) {
    store.update('TMnDocument', { anQid }, { acStatus: '2' });
    store.update(
      'TMnDocumentMetaDatum',
      { anDocumentQid: anQid, anClassificationMetaQ: { acVarName: 'anCurrentGroupOrUserIndex' } },
      { acValue: '1' },
    );
  }
  await signIn(await tokenOf(company, 'demo'));
  // Emptied in place, since the connection goes on writing to this same array, and after signing
  // in, so that those requests don't count.
  asked.length = 0;
});

/**
 * The defaults are evaluated only when an invoice is missing, so test data without two suitable
 * ones fails here and not somewhere in a test.
 */
const [invoice = expect.fail(), other = expect.fail()] = waiting;

test('a confirmation counts for the step that the user saw, also when its answer got lost', async () => {
  const seen = await see(invoice);
  faults.add({ operation: 'confirmTMnDocuments', kind: 'lost' });
  // Undefined means that no answer came, while the empty list of the second try means that there
  // was nothing left to decide. One request in all shows that the second try sent none.
  expect(await decide('confirm', seen)).toBeUndefined();
  expect((await decide('confirm', seen))?.decided).toEqual([]);
  expect(verdicts()).toHaveLength(1);
  // The document was opened again.
  expect((await decide('reject', await see(invoice)))?.decided).toEqual([invoice]);
  expect(verdicts()).toEqual(['confirmTMnDocuments', 'rejectTMnDocuments']);
});

test('of two confirmations of one step only the first is sent, however slow it is', async () => {
  const seen = await see(invoice);
  faults.add({ operation: 'confirmTMnDocuments', kind: 'slow', milliseconds: 50 });
  // Both start before either has ended, and the 50 milliseconds keep the first under way while the
  // second is judged. A second request would have moved the step from 1 to 3 instead of 2.
  const decisions = await Promise.all([decide('confirm', seen), decide('confirm', seen)]);
  expect([decisions.map((each) => each?.decided), verdicts()]).toEqual([[[invoice], []], ['confirmTMnDocuments']]);
  expect(fieldOf(invoice, 'anCurrentGroupOrUserIndex')).toBe('2');
});

test('documents that a colleague has rejected or deleted are left out, and the others confirmed', async () => {
  // No document has the id -1, so it stands for a deleted one. Its check agrees to anything, so
  // only its absence can keep it out of the verdict.
  const seen = new Map([...(await see(invoice, other)), [-1, () => true]]);
  store.update('TMnDocument', { anQid: other }, { acStatus: 'D' });
  const { decided, moved } = (await decide('confirm', seen)) ?? {};
  expect(decided).toEqual([invoice]);
  expect([...(moved ?? [])].map(([anQid, now]) => [anQid, now?.document?.acStatus])).toEqual([
    [other, 'D'],
    [-1, undefined],
  ]);
});

test('nobody approves an amount that was entered since they saw the invoice', async () => {
  const seen = await see(invoice);
  const ofAmount = { anDocumentQid: invoice, anClassificationMetaQ: { acVarName: 'anXMLTotal' } };
  store.update('TMnDocumentMetaDatum', ofAmount, { acValue: '99999' });
  expect((await decide('confirm', seen))?.decided).toEqual([]);
  expect(verdicts()).toEqual([]);
  expect((await decide('confirm', await see(invoice)))?.decided).toEqual([invoice]);
});

// Each row changes just one property of the stored file, so size and time of change must each be
// enough to be noticed.
test.each([
  ['a file that a colleague has put in the place of the one that they read', { anFileSize: 12_345 }],
  ['one of the same name and size', { adTimeChg: '2026-12-24T08:00:00.000Z' }],
])('nobody approves %s', async (_, replaced) => {
  const type = documentTypes(currentUser()).find(({ type }) => type === '9000') ?? expect.fail();
  const document = storedDocument(type, invoice);
  await loadDocument(document);
  const { known = expect.fail(), files } = document.now();
  store.update('TMnFile', { anQid: files[0]?.anQid }, replaced);
  // A file that isn't saved yet, to see that a refused verdict doesn't lose it.
  document.change((state) => ({ files: [...state.files, newFile(new File(['%PDF'], 'prilog.pdf'))] }));
  const approve = async () => (await decideOnOpen('confirm', document, { anQid: invoice, known }))?.decided;
  expect([await approve(), verdicts()]).toEqual([[], []]);
  expect(document.now().files.at(-1)?.name).toBe('prilog.pdf');
  // The store and the arguments are the same as in the first try, so that try must have renewed
  // what counts as seen. The second one can therefore go through.
  expect(await approve()).toEqual([invoice]);
});
