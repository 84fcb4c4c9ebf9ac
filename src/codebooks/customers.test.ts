/*
 * Tries the customer search on a device database with four customers and one town, without a
 * server. The rows are loaded once and only read afterwards.
 */
import { beforeAll, expect, test } from 'vitest';
import type { THeSetSubjPagedQueryVariables } from '../server/types.generated.ts';
import { localData } from '../storage/localData.ts';
import { openTestData } from '../storage/testing.ts';
import { customerPage } from './customers.ts';

beforeAll(async () => {
  const data = await openTestData();
  const shared = { acActive: 'T', acBuyer: 'T', acAddress: 'Ilica 1' };
  // K3 is paid for by K1, whose clerk is 7, while its own clerk is 3. K4 isn't active and must not
  // turn up.
  await data.load('pantheonTHeSetSubj', [
    { ...shared, acSubject: 'K3', acName2: 'Žito d.o.o.', acPayer: 'K1', anClerk: 3, acPost: '10000', anDaysForPayment: 30 },
    { ...shared, acSubject: 'K2', acName2: 'Marina 50%', anClerk: 3 },
    { ...shared, acSubject: 'K1', acName2: 'Čvor', anClerk: 7, acAddress: 'Šetalište 2', anDaysForPayment: 15 },
    { ...shared, acSubject: 'K4', acName2: 'Bivši', acActive: 'F' },
  ]);
  await data.load('pantheonTHeSetPostCode', [{ acPost: '10000', acName: 'Zagreb' }]);
});

const find = async (asked: THeSetSubjPagedQueryVariables) => {
  const answer = await customerPage(localData().db, { first: 16, ...asked });
  return answer.tHeSetSubjPagedParametrizedDto;
};

// Codes are expected in the order of names, with Č read as C. A percent sign is an ordinary
// character: '0%' finds only "Marina 50%". Clerk 7 finds K3 through its payer, and `anClerks`
// without `anClerk` limits nothing.
test.each<[THeSetSubjPagedQueryVariables, string[]]>([
  [{}, ['K1', 'K2', 'K3']],
  [{ search: 'cvor' }, ['K1']],
  [{ search: 'ŽITO' }, ['K3']],
  [{ search: 'setal' }, ['K1']],
  [{ search: '0%' }, ['K2']],
  [{ search: '%%' }, []],
  [{ acSubject: ' K2 ', acBuyer: 'T', acFieldSa: '' }, ['K2']],
  [{ acBuyer: 'F' }, []],
  [{ anClerk: 7 }, ['K1', 'K3']],
  [{ anClerk: 1, anClerks: [7] }, ['K1', 'K3']],
  [{ anClerks: [7] }, ['K1', 'K2', 'K3']],
  [{ first: 2, cursor: '2' }, ['K3']],
])('%j finds %j', async (asked, codes) => {
  expect((await find(asked))?.nodes?.map((customer) => customer?.acSubject)).toEqual(codes);
});

test('a customer comes with terms, town and payer', async () => {
  // The payer keeps its own 15 days beside the customer's 30, and the rebate that was never loaded
  // reads 0.
  expect((await find({ search: 'K3' }))?.nodes).toMatchObject([
    {
      anDaysForPayment: 30,
      anRebate: 0,
      acPostNavigation: { acName: 'Zagreb' },
      acPayerNavigation: { acSubject: 'K1', anDaysForPayment: 15 },
    },
  ]);
});
