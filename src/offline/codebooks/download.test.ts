import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { StaleAnswer } from '../../server/failure.ts';
import { connectTo } from '../../server/testing.ts';
import { http } from '../../server/transport.ts';
import { currentUser, restoreSession, signIn, signOut } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { type CodebookKind, countRecords } from '../../storage/erp/codebookRefresh.ts';
import { localData } from '../../storage/localData.ts';
import { showSnackBar } from '../../ui/dialogs/messages.tsx';
import { nextNumber } from '../documentNumbers.ts';
import { covers, warehousesOf } from './codebookQueries.ts';
import { downloadCodebooks, refreshCodebooks, useDownload } from './download.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showError: vi.fn(), showSnackBar: vi.fn(() => () => {}) }));
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany({ articles: 40, customers: 20 });
const { store } = company;
let asked: string[];
const isCodebook = (operation: string) => operation.startsWith('Plain');

beforeEach(async () => {
  asked = connectTo(company);
  await signOut();
  await signIn(await tokenOf(company, 'maja.teren'));
  asked.length = 0;
  vi.clearAllMocks();
});

const here = async (kind: CodebookKind) => (await countRecords(localData().db, kind).executeTakeFirstOrThrow()).count;
const outcomes = () => useDownload.getState().outcomes;
const updated = (kind: CodebookKind) => (outcomes()[kind] as { updated?: number } | undefined)?.updated;

test('the first download brings everything, articles last, and says that it takes a while; the next one brings what has changed', async () => {
  // The app does this by itself when it starts.
  for (const type of documentTypes(currentUser())) await nextNumber(type);
  asked.length = 0;
  expect(await downloadCodebooks()).toEqual([]);
  expect(asked.filter(isCodebook)).toHaveLength(20);
  expect(asked.at(-1)).toBe('PlainTHeSetItems');
  expect(showSnackBar).toHaveBeenCalledWith('initial_download_offline_codebooks', { duration: 30_000 });
  const articles = store.count('THeSetItem');
  expect([await here('idents'), updated('idents')]).toEqual([articles, articles]);

  store.update('THeSetItem', { acIdent: 'ZAS-0010' }, { acName: 'Kaciga crvena' });
  expect(await downloadCodebooks()).toEqual([]);
  expect([await here('idents'), updated('idents'), updated('subjects')]).toEqual([articles, 1, 0]);
  expect(showSnackBar).toHaveBeenCalledOnce();
});

test('a codebook that fails says why and stays as it is; the others come', async () => {
  await downloadCodebooks();
  company.faults.add({ operation: 'PlainTHeSetSubjs', kind: 'error', message: 'Baza nije dostupna' });
  expect(await downloadCodebooks()).toEqual(['subjects']);
  expect(outcomes()).toMatchObject({ subjects: { failure: 'Baza nije dostupna' }, idents: { updated: 0 } });
  expect(await here('subjects')).toBe(store.count('THeSetSubj'));

  company.faults.add({ operation: 'PlainTHeSetSubjs', kind: 'error', message: 'Baza nije dostupna' });
  await expect(refreshCodebooks()).rejects.toThrow('codebooks_not_downloaded');
});

test('the first articles wait until prices, taxes and customers are there too, be it that there are none', async () => {
  store.run('DELETE FROM THeSetSubjPriceCateg');
  company.faults.add({ operation: 'PlainTHeSetSubjPriceItems', kind: 'error', message: 'Baza nije dostupna' });
  expect(await downloadCodebooks()).toEqual(['subjPrices', 'idents']);
  expect([await here('subjects'), await here('idents')]).toEqual([store.count('THeSetSubj'), 0]);

  company.faults.add({ operation: 'PlainTHeSetSubjs', kind: 'error', message: 'Baza nije dostupna' });
  expect(await downloadCodebooks()).toEqual(['subjects']);
  expect(await here('idents')).toBe(store.count('THeSetItem'));
});

test('who asks during a download waits for the same one', async () => {
  await Promise.all([downloadCodebooks(), refreshCodebooks(), downloadCodebooks()]);
  expect(asked.filter(isCodebook)).toHaveLength(20);
});

test('the whole stock comes when a document type names another warehouse than before', async () => {
  for (const warehouseName of ['SKL-ZG', 'MP-ZG']) {
    store.update('DocumentType', { userId: currentUser()?.id }, { warehouseName, acIssuer: '' });
    await signIn(await tokenOf(company, 'maja.teren'));
    await downloadCodebooks();
    expect(await here('stock')).toBe(store.count('THeStock', { where: { acWarehouse: warehouseName } }));
    expect(await localData().db.selectFrom('pantheonTHeStock').select('acWarehouse').distinct().execute()).toEqual([
      { acWarehouse: warehouseName },
    ]);
  }
});

test('downloaded whole, what the ERP has deleted disappears; an empty answer deletes nothing', async () => {
  await downloadCodebooks();
  const [methods, articles] = [await here('payMethods'), await here('idents')];
  store.remove('THeSetPayMet', { acPayMethod: '5' });
  store.run('DELETE FROM THeSetItem');
  await downloadCodebooks();
  expect(await here('payMethods')).toBe(methods);
  await downloadCodebooks({ whole: true });
  expect([await here('payMethods'), await here('idents')]).toEqual([methods - 1, articles]);
});

test.each([
  ['the user leaves', 5, signOut],
  ['they leave at once', 1, signOut],
  [
    'the server no longer lets them in',
    5,
    () => company.faults.add({ operation: asked.at(-1) ?? '', kind: 'error', message: 'Pokušajte se ponovno prijaviti!' }),
  ],
])('when %s, nothing more is asked for and nothing of theirs is shown', async (_, answers, end) => {
  const { send } = http;
  http.send = async (...request) => {
    const answer = send(...request);
    if (asked.length === answers) await end();
    return answer;
  };
  await restoreSession();
  await expect(downloadCodebooks()).rejects.toBeInstanceOf(StaleAnswer);
  expect(asked.filter(isCodebook).length).toBeLessThan(8);
  expect(useDownload.getState()).toEqual({ running: undefined, outcomes: {} });
});

type Type = { warehouseName?: string; acIssuer?: string; acReceiver?: string };
test.each<[string, Type[], ReturnType<typeof warehousesOf>]>([
  [
    'each warehouse once',
    [
      { warehouseName: 'A', acIssuer: 'B' },
      { warehouseName: 'B', acIssuer: ' ', acReceiver: 'A ' },
    ],
    ['A', 'B', 'A '],
  ],
  ['all when a type names none', [{ warehouseName: 'A' }, { warehouseName: '', acIssuer: 'B' }], 'all'],
  ['none without document types', [], []],
])('prices and stock are downloaded for %s', (_, documentTypes, expected) => {
  expect(warehousesOf({ documentTypes } as never)).toEqual(expected);
});

test.each([
  [undefined, ['A'], false],
  [['A', 'B'], ['B'], true],
  [['A'], ['A', 'B'], false],
  ['all', ['A'], true],
  [['A'], 'all', false],
] as const)('a download for %j covers %j: %s', (downloaded, wanted, expected) => {
  expect(covers(downloaded as never, wanted as never)).toBe(expected);
});
