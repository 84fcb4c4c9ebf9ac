import { afterEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../server/testing.ts';
import { http } from '../../server/transport.ts';
import { currentUser, signIn, signOut } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import { article, customer, draftLine } from '../drafts/testing.ts';
import { askWhetherDebtsForbid } from './openDebts.ts';

vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany({ articles: 10, customers: 3 });
afterEach(() => void vi.useRealTimers());

const owes = (due: number) => async () => Response.json({ data: { analysisBalanceForCustomer: { due, period: 0 } } });
const fails = async () => Response.json({ errors: [{ message: 'Analiza nije dostupna' }] });
const hasNoConnection = () => Promise.reject(new TypeError('Failed to fetch'));
const isSilent = () => new Promise<never>(() => {});

/** The document type of the company that sells nothing more to a customer in debt. */
async function strictType(userName = 'demo') {
  connectTo(company);
  await signOut();
  await signIn(await tokenOf(company, userName));
  const type = documentTypes(currentUser()).find((each) => each.disallowCreatingDocumentForSubjectWithDueUnpaidDocuments);
  return type ?? expect.fail();
}

const debtor = customer({ acSubject: 'K00001' });

test.each<[string, userName: string, answers: (() => Promise<Response>)[], isForbidden: boolean]>([
  ['owes money', 'demo', [owes(9.36)], true],
  ['owes nothing', 'demo', [owes(0)], false],
  ['is asked about in vain', 'demo', [fails], false],
  ['comes while there is no connection', 'demo', [hasNoConnection], false],
  ['comes while the server is silent', 'demo', [isSilent], false],
  ['was known to owe money before the server fell silent', 'demo', [owes(9.36), isSilent], true],
  ['buys from a company without the analysis', 'adria', [owes(9.36)], false],
])('where debts forbid documents, a customer who %s', async (_, userName, answers, isForbidden) => {
  const document = { type: await strictType(userName), now: () => ({ customer: debtor, items: [] }) };
  vi.useFakeTimers();
  for (const answer of answers) {
    http.send = answer;
    const forbid = askWhetherDebtsForbid(document);
    await vi.advanceTimersByTimeAsync(3000);
    if (answer === answers.at(-1)) expect(await forbid).toBe(isForbidden);
  }
});

const [sold, returned] = [1, -1].map((quantity) => draftLine(article(), { quantity }));

test.each<[string, Partial<Draft>, isForbidden: boolean]>([
  ['buys more', { items: [sold, returned] as Draft['items'] }, true],
  ['brings goods back', { items: [returned] as Draft['items'] }, false],
  ['has a bill cancelled', { negateValues: true }, false],
  ['has a delivery note changed', { updateExisting: true }, false],
])('debts stop only new sales: a customer who %s', async (_, draft, isForbidden) => {
  const type = await strictType();
  http.send = owes(9.36);
  const forbids = (kind = type.functionality) =>
    askWhetherDebtsForbid({ type: { ...type, functionality: kind }, now: () => ({ customer: debtor, items: [], ...draft }) });
  expect([await forbids(), await forbids('APPROVALS')]).toEqual([isForbidden, false]);
});
