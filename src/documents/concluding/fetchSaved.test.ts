import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import type { Fault } from '../../../dev-server/core/faults.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { concludedKinds } from './concludedKinds.ts';
import { fetchSaved } from './fetchSaved.ts';

vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
connectTo(company);
await signIn(await tokenOf(company, 'demo'));

test.each<[string, Fault['kind'], string | undefined]>([
  ['not found yet, it counts as not told', 'nothing', undefined],
  ['refused with an error, the user can read why', 'error', 'Baza nije dostupna.'],
])('a document that was just saved is %s, and is there at the next try', async (_, kind, failure) => {
  const type = documentTypes(currentUser()).find((each) => each.type === '3300') ?? expect.fail();
  const acKey = company.store.row('THeMove', { acDocType: '3300' })?.acKey ?? '';
  company.faults.add({ operation: 'THeMovePDF', kind, message: 'Baza nije dostupna.' });
  expect(await fetchSaved(type, concludedKinds.Move, acKey)).toEqual({ acKey, docType: '3300', failure });
  expect(await fetchSaved(type, concludedKinds.Move, acKey)).toMatchObject({ ticket: expect.any(Function) });
});
