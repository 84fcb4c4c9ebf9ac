import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import type { Article } from '../../articles/article.ts';
import { THeSetItemPagedQuery } from '../../articles/articles.generated.ts';
import { customerByCode } from '../../customers/customerByCode.ts';
import { downloadCodebooks } from '../../offline/codebooks/download.ts';
import { paperText } from '../../pdf/testing.ts';
import { charactersInLine, type Paper } from '../../printing/columns.ts';
import { ticketText } from '../../printing/writing.ts';
import { handledQuery, unnoticed } from '../../server/handled.ts';
import { connectTo } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { submissionIdentity } from '../../session/submissionIdentity.ts';
import { type DocumentType, documentTypes, type User } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import { article, customer, draftLine, picked, withSerials } from '../drafts/testing.ts';
import { concludedKinds, type SavedDocument, savedMove } from './concludedKinds.ts';
import { deliveryNotesBehind, offlineMove } from './offlineMove.ts';

vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));

const tariff = { acCustTariff: 'PN', anExciseValue: 0.1, anExcisePercent: 0, acSetOfTaxNavigation: { acName: 'Naknada', acDutyType: 'N' } };
const juice = article({
  acIdent: 'SOK',
  acUm: 'KOM',
  anRtPrice: 10,
  anVat: 25,
  acVatcode: 'R1',
  acCustTariffNavigation: tariff as Article['acCustTariffNavigation'],
});
const screw = article({ anRtPrice: 2, anVat: 13, acVatcode: 'R2' });

const conclusion = {
  type: {
    type: '3100',
    acWorkPlace: 'PP1',
    acFiscalDevice: '2',
    adminDefaultAcPriceRate: '1',
    arbitraryFields: [],
  } as object as DocumentType,
  printTime: new Date('2026-03-05T09:30:15Z'),
  protectiveCode: 'abc',
};
const ana = { pantheonUser: { pantheonAcWorker: 'Ana Marija Kovačević' }, companySettings: { primaryCurrency: null } } as User;

const draft: Draft = {
  adDate: '2026-03-05T08:00:00.000',
  documentCounter: 17,
  acPayMethodName: 'Gotovina',
  acPayMethodFiscalGroup: 'G',
  customer: customer({ acSubject: 'MARINA', acName2: 'Marina d.o.o.', acPost: '21000', anDaysForPayment: 30 }),
  items: [draftLine(juice, { quantity: 3, rebate1: 10 }), draftLine(screw, { quantity: 5 }, 2)],
};

test('a bill that the server does not have yet is printed like any other', () => {
  const { singleTHeMove: move, singleVHeMoveFiscalisation, tHeMoveItemExciseOuts } = offlineMove(draft, conclusion, ana);
  expect(move).toMatchObject({
    acKey: '2631000000017',
    acCurrency: 'EUR',
    adDate: '2026-03-05T00:00:00.000',
    adDateDue: '2026-04-04T00:00:00.000',
    adDateTimePrint: '2026-03-05T09:30:15.000Z',
    anClerkNavigation: { acName: 'Ana', acSurname: 'Kovačević' },
    acReceiver: 'MARINA',
    acReceiverNavigation: { acName2: 'Marina d.o.o.', acPostNavigation: { acPost: '21000' } },
    // 27.00 and 10.00, with VAT of 6.75 and 1.30 and a deposit of 0.30.
    anValue: 40,
    anDiscount: 3,
    anVat: 8.35,
    anForPay: 45.35,
  });
  expect(move?.tHeMoveItem?.[0]).toMatchObject({
    acIdent: 'SOK',
    acVatcode: 'R1',
    anQty: 3,
    anPrice: 10,
    anRtprice: 12.6,
    anRebate: 10,
    anPvvat: 6.75,
    anPvocvat: 6.75,
    anPvexcise: expect.closeTo(0.3),
    anPvforPay: expect.closeTo(34.05),
  });
  expect(singleVHeMoveFiscalisation).toEqual({ acHrfiskalNumber: '17/PP1/2', acZik: 'abc' });
  expect(tHeMoveItemExciseOuts).toMatchObject([
    { anPvvalue: expect.closeTo(0.3), anValue: 0.1, acSetOfTaxNavigation: { acSetOfTax: 'PN', acName: 'Naknada', acDutyType: 'N' } },
    { anPvvalue: 0, anValue: 0, acSetOfTaxNavigation: { acName: '- ' } },
  ]);
});

test('a bill without a customer names nobody', () => {
  const { singleTHeMove: move } = offlineMove({ ...draft, customer: undefined }, conclusion, ana);
  expect([move?.acReceiver, move?.acReceiverNavigation, move?.acPrsn3Navigation]).toEqual([undefined, undefined, undefined]);
});

test('an invoice names the delivery notes behind it, and not the orders', () => {
  const types = { '0100': 'ORDERS', 3300: 'DELIVERY_NOTES' };
  const user = { documentTypes: Object.entries(types).map(([type, functionality]) => ({ type, functionality })) } as User;
  const fromDocAcKeys = ['2633000000004', '2601000000012', '2633000000007'];
  expect(deliveryNotesBehind({ ...draft, fromDocAcKeys }, user)).toBe('2633000000004, 2633000000007');
});

const company = testCompany({ articles: 1, customers: 2 });
connectTo(company);
const { store } = company;

async function articleWith(search: string): Promise<Article> {
  const everywhere = { acWarehouse: '', minStock: -1e9, showOnlyInStock: false, ignoreWarehouse: true };
  const asked = { ...everywhere, search, subject: '', dateNow: new Date().toISOString() };
  const { tHeSetItemPagedParametrizedDto: page } = await handledQuery(THeSetItemPagedQuery, asked, unnoticed);
  return page?.nodes?.[0] ?? expect.fail(search);
}

test.each(['3100', '3200'])('with and without a connection a customer gets the same bill of type %s', async (code) => {
  store.update('THeSetSubj', { acSubject: 'K00002' }, { acPayer: 'K00001' });
  await signIn(await tokenOf(company, 'demo'));
  const user = currentUser() ?? expect.fail();
  const typeWith = (code: string) => documentTypes(user).find(({ type }) => type === code) ?? expect.fail(code);
  const site = typeWith('0100').arbitraryFields[0] ?? expect.fail();
  const type: DocumentType = {
    ...typeWith(code),
    arbitraryFields: [site, { ...site, arbitraryFieldLocation: 'ADDITIONAL_PDF_HEADER_FIELD' }],
    showArticlesGroupedByCodeButSeparate: true,
    showLineNoteOnPrint: true,
    showAcDoc1OnPrint: true,
    showAdDateDoc1OnPrint: true,
    showContactEntry: true,
    showItemAnNetWeightOnPrint: true,
    showItemAcCustomsTariffOnPrint: true,
  };
  await downloadCodebooks();
  // Without a connection, the device's own record of the customer is on the bill.
  const onDevice = { ...type, recommendToMakeCodebooksOffline: true };
  const [screw, water, drill] = await Promise.all(['VIJ-0001', 'NAP-0001', 'ALE-0001'].map(articleWith));
  if (!screw || !water || !drill) return expect.fail();
  const sold: Draft = {
    uid: crypto.randomUUID(),
    docId: type.id,
    documentCounter: 700,
    customer: (await customerByCode('K00002', onDevice)) ?? expect.fail(),
    note: 'Hitno',
    acPayMethod: '1',
    acPayMethodFiscalGroup: 'G',
    acDelivery: 'OSOB',
    acDeliveryName: 'Osobno preuzimanje',
    acDoc1: 'N-1',
    adDateDoc1: '2026-03-05T00:00:00.000',
    contact: 'Mate',
    additionalEntryFields: { [site.id]: 'Jarun' },
    items: [
      draftLine(screw, { quantity: 3, rebate1: 10, note: 'Hladno' }),
      draftLine(screw, { quantity: 2, rebate1: 10 }, 2),
      draftLine(water, { quantity: 12 }, 3),
      withSerials(draftLine(drill, { quantity: 1 }, 4), picked('SN-1')),
    ],
  };
  const now = { ...conclusion, type };
  const identity = submissionIdentity(user.id, user.companySettings?.id) ?? expect.fail();
  const acKey = (await concludedKinds.Move.send(sold, now, identity)) ?? expect.fail();
  // Only the tax office can tell it.
  store.update('VHeMoveFiscalisation', { acKey }, { acJir: null });

  const papersOf = async ({ ticket, paper }: SavedDocument) => [
    ...(Object.keys(charactersInLine) as Paper[]).map((width) => ticket && ticketText(ticket({ type, user }), width)),
    paper && paperText(await paper({ type, user })),
  ];
  const ana = { ...user, pantheonUser: { pantheonAcWorker: 'Ana Kovačević     ' } } as User;
  const issued = await papersOf(savedMove(offlineMove(sold, now, ana)));
  expect(issued).toEqual(await papersOf(await concludedKinds.Move.fetch(acKey)));
  for (const text of ['Ana Kovačević\n', 'SN-1', 'Našice']) expect(issued[0]).toContain(text);
});
