import { expect, test } from 'vitest';
import type { Article } from '../../articles/article.ts';
import type { DocumentType, User } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import { article, customer, draftLine } from '../drafts/testing.ts';
import { deliveryNotesBehind, offlineMove } from './offlineMove.ts';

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
  type: { type: '3100', acWorkPlace: 'PP1', acFiscalDevice: '2', adminDefaultAcPriceRate: '1' } as DocumentType,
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
