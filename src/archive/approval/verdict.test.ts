import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { storedDocument } from '../../files/document/document.ts';
import { loadDocument } from '../../files/document/load.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { decideOn, type Verdict } from './verdict.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ confirm: vi.fn(), showError: vi.fn(), showToast: vi.fn() }));
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn() }));
vi.stubGlobal('navigator', { onLine: true });
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
const asked = connectTo(company);

test('a confirmation whose answer got lost counts once, and the next step needs another', async () => {
  await signIn(await tokenOf(company, 'knjigovodstvo'));
  const type = documentTypes(currentUser()).find((each) => each.type === '9000') ?? expect.fail();
  const anQid = company.store.row('TMnDocument', { acDocType: '9000', acStatus: '2' })?.anQid ?? expect.fail();
  const decide = async (verdict: Verdict) => {
    const document = storedDocument(type, anQid);
    await loadDocument(document);
    return decideOn(document, verdict, '');
  };
  const sent = () => asked.filter((operation) => operation === 'confirmTMnDocuments').length;
  company.faults.add({ operation: 'confirmTMnDocuments', kind: 'lost' });
  expect([await decide('confirm'), sent()]).toEqual([false, 1]);
  expect([await decide('confirm'), sent()]).toEqual([true, 1]);
  company.store.update('TMnDocument', { anQid }, { acStatus: '2' });
  expect([await decide('confirm'), sent()]).toEqual([true, 2]);

  company.store.update('TMnDocument', { anQid }, { acStatus: '2' });
  company.faults.add({ operation: 'confirmTMnDocuments', kind: 'lost' });
  await decide('confirm');
  // It isn't rejected, since it is confirmed.
  expect([await decide('reject'), asked.includes('rejectTMnDocuments')]).toEqual([false, false]);
});
