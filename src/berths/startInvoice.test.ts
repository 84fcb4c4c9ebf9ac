import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import type { BerthLine } from '../documents/drafts/berthDraft.ts';
import { customer } from '../documents/drafts/testing.ts';
import { forgetAnswers } from '../server/answers.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { connectTo } from '../server/testing.ts';
import { http } from '../server/transport.ts';
import { currentUser, signIn } from '../session/session.ts';
import { documentTypes } from '../session/user.ts';
import { VOPSetDeptsQuery } from './codebooks.generated.ts';
import { learnOffers } from './learnOffers.ts';
import { openInvoice } from './openInvoice.ts';
import { presetInvoice } from './startInvoice.ts';

vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId),
}));

test('without a connection, one invoice after the other begins with cash and the nameless customer, also after a restart', async () => {
  const company = testCompany();
  connectTo(company);
  await signIn(await tokenOf(company, 'demo'));
  const type = documentTypes(currentUser()).find(({ type }) => type === '3500') ?? expect.fail('No berth invoices');
  await learnOffers();
  http.send = () => Promise.reject(new TypeError('Failed to fetch'));
  for (const isRestarted of [false, false, true]) {
    if (isRestarted) forgetAnswers();
    const invoice = openInvoice({ type });
    await Promise.all([presetInvoice(invoice), learnOffers().catch(() => undefined)]);
    expect(invoice.now()).toMatchObject({ payMethod: { acName: 'Gotovina' }, customer: { acName2: 'Krajnji kupac' } });
    const { vOPSetDepts } = await handledQuery(VOPSetDeptsQuery, {}, { ...unnoticed, fromMemory: true });
    expect(vOPSetDepts?.length).toBeGreaterThan(0);
  }
});

test('a line has the rebate of the customer who pays in the end, unless the clerk has typed another', () => {
  const type = documentTypes(currentUser()).find(({ type }) => type === '3500') ?? expect.fail('No berth invoices');
  const customers = [{ anRebate: 12 }, { anRebate: 0 }, { anRebate: 5 }].map((values) => customer(values));
  const line = (number: number, rebate1: number) => ({ number, entered: { rebate1 } as BerthLine['entered'] });
  const invoice = openInvoice({ type });
  invoice.change({ customer: customers[0], items: [line(1, 12), line(2, 20)] });
  const rebates = customers.map((chosen) => {
    invoice.change({ customer: chosen });
    return invoice.now().items?.map(({ entered }) => entered?.rebate1);
  });
  expect(rebates).toEqual([
    [12, 20],
    [0, 20],
    [5, 20],
  ]);
  const hidden = openInvoice({ type: { ...type, adminIgnoreRebate1: true } });
  hidden.change({ customer: customers[1], items: [line(1, 0)] });
  hidden.change({ customer: customers[0] });
  expect(hidden.now().items?.[0]?.entered?.rebate1).toBe(0);
});
