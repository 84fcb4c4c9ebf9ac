import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../../dev-server/core/asking.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import { available } from '../../../articles/availability.ts';
import type { Warehouse } from '../../../customers/customer.ts';
import { connectTo } from '../../../server/testing.ts';
import { http } from '../../../server/transport.ts';
import { signIn } from '../../../session/session.ts';
import type { DocumentType } from '../../../session/user.ts';
import { showToast } from '../../../ui/dialogs/messages.tsx';
import { article, customer, draftLine } from '../../drafts/testing.ts';
import { withFixedTerms } from '../../prices/offeredTerms.ts';
import { draftTotals } from '../../prices/totals.ts';
import { type OpenDocument, openDocument } from '../openDocument.ts';
import { withCustomer } from '../opening/newDraft.ts';
import { withWarehouse } from './payerTerms.ts';

vi.mock('../../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../../storage/testing.ts')).openTestData(userId),
}));
vi.mock('../../../ui/dialogs/messages.tsx', () => ({ showToast: vi.fn(), withdrawMessage: vi.fn() }));

const company = testCompany();
const { store } = company;
connectTo(company);
const { send } = http;

const type = { id: 1, functionality: 'INVOICES', adminDefaultAcPriceRate: '1', arbitraryFields: [] as unknown } as DocumentType;
const [hotel, marina, camp] = ['HOTEL', 'MARINA', 'KAMP'].map((acSubject) => customer({ acSubject })) as [never, never, never];
/** Part of the barcodes of all the others, which the server lists before it. */
const bolt = article({ acIdent: '59', anRtPrice: 10, tHeSetSubjPriceItem: [] });

beforeAll(async () => {
  const others = Array.from({ length: 45 }, (_, number) => ({ acIdent: `1${number}`, barcodes: `38591${number}` }));
  store.insertAll(
    'THeSetItem',
    [...others, { acIdent: '59', anRtPrice: 10 }].map((sold) => ({ acActive: 'T', ...sold })),
  );
  const agreed = { acIdent: '59', adDateStart: '2020-01-01T00:00:00Z' };
  store.insertAll('THeSetSubjPriceItem', [
    { ...agreed, acSubject: 'MARINA', anPrice: 9 },
    { ...agreed, acSubject: 'KAMP', anPrice: 8 },
  ]);
  store.insertAll('THeStock', [
    { acIdent: '59', acWarehouse: 'SKL-ZG', anStock: 3 },
    { acIdent: '59', acWarehouse: 'SKL-ST', anStock: 7 },
  ]);
  await signIn(await tokenOf(company, 'demo'));
});

let document: OpenDocument;
beforeEach(() => {
  http.send = send;
  vi.mocked(showToast).mockClear();
  const draft = { uid: crypto.randomUUID(), docId: 1, customer: hotel, items: [draftLine(bolt, { quantity: 1 })] };
  document = openDocument({ type, company: undefined, draft, isStored: false });
});

const choose = (chosen: never) => document.change((draft) => withCustomer(draft, chosen, type));
const settled = () => expect.poll(() => document.view.getState().payerPrices).toBeUndefined();
const total = () => draftTotals(document.now(), type).forPayTotal;
const refuse = async () => Response.json({ errors: [{ message: 'Ne radi' }] });

test('the prices of the payer are found, however many articles have a code like this one', async () => {
  choose(marina);
  expect(total()).toBe(10);
  await settled();
  expect([total(), document.now().lacksPayerPrices]).toEqual([9, undefined]);
});

test('prices that could not be had are asked for when the customer is chosen once more, or the document opened again', async () => {
  http.send = refuse;
  choose(marina);
  await settled();
  expect([total(), vi.mocked(showToast).mock.calls.length]).toEqual([10, 1]);
  http.send = send;
  const draft = document.now();
  choose(document.now().customer as never);
  await settled();
  expect(total()).toBe(9);
  document = openDocument({ type, company: undefined, draft, isStored: true });
  await settled();
  expect(total()).toBe(9);
});

test('of two payers the last one counts, also when the first one’s prices come later', async () => {
  const late: Promise<Response>[] = [];
  const { promise: campHasAnswer, resolve } = Promise.withResolvers<void>();
  http.send = (...request) => {
    if (!String(request[1]?.body).includes('MARINA')) return send(...request);
    late.push(campHasAnswer.then(() => send(...request)));
    return late.at(-1) as Promise<Response>;
  };
  choose(marina);
  await expect.poll(() => late.length).toBe(1);
  choose(camp);
  await settled();
  resolve();
  await Promise.all(late);
  await new Promise((done) => setTimeout(done, 50));
  expect(total()).toBe(8);
});

test('after another warehouse was chosen, its stock counts, also for goods that keep their terms or are only expected', async () => {
  const line = draftLine(bolt, { quantity: 1 });
  document.change(({ items }) => ({ items: [...items, { ...withFixedTerms(line), number: 2 }], shadowItems: [{ ...line, number: -1 }] }));
  const stocks = () => {
    const { items, shadowItems = [] } = document.now();
    return [...items, ...shadowItems].map(({ article }) => available(article, type));
  };
  for (const [acSubject, stock] of [
    ['SKL-ST', 7],
    ['SKL-ZG', 3],
  ] as const) {
    document.change((draft) => withWarehouse(draft, { acSubject } as Warehouse, type));
    expect(stocks()).toEqual([0, 0, 0]);
    await settled();
    expect(stocks()).toEqual([stock, stock, stock]);
  }
});

test('a silent server holds up the document for 15 seconds', async () => {
  vi.useFakeTimers();
  http.send = (_, { signal } = {}) => new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)));
  choose(marina);
  await vi.advanceTimersByTimeAsync(14_900);
  expect(document.view.getState().payerPrices).toBeDefined();
  await vi.advanceTimersByTimeAsync(1000);
  expect(document.view.getState().payerPrices).toBeUndefined();
  vi.useRealTimers();
});
