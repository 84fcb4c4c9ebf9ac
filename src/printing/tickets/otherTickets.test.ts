import { expect, test } from 'vitest';
import type { THeOrderPDFQuery, THeSetItemQuery, THfWoexPDFQuery } from '../../server/types.generated.ts';
import { ticketText } from '../writing.ts';
import { orderTicket } from './orderTicket.ts';
import { settings } from './testing.ts';
import { warehouseTicket } from './warehouseTicket.ts';
import { woexTicket } from './woexTicket.ts';

const order = {
  singleTHeOrder: {
    acKey: '2601000000007',
    adDate: '2026-03-05T00:00:00',
    adTimeIns: '2026-03-05T10:15:00',
    anClerkNavigation: { acName: 'Ana', acSurname: 'Kovač' },
    acConsigneeNavigation: {
      acName2: 'Pekara Đuro',
      acPin: ' ',
      acAddress: 'Riva 2',
      acPost: '21000',
      acPostNavigation: { acName: 'Split' },
    },
    anValue: 7.5,
    anDiscount: 0.75,
    anVat: 1.69,
    anForPay: 8.44,
    tHeOrderItem: [{ acIdent: 'V8', acName: 'Vijak M8', anQty: 3, anPrice: 2.5, anRebate: 10 }],
  },
} as THeOrderPDFQuery;

const woex = {
  singleTHfWoex: {
    acKey: '2670000000007',
    adDate: '2026-03-05T00:00:00',
    adTimeIns: '2026-03-05T10:15:00',
    acNote: 'Hitno!',
    acReceiver: 'K1',
    acReceiverNavigation: { acPin: '' },
    acConsignee: 'K2',
    tHfWoexItems: [
      {
        acUm: 'KOMPLET',
        anQty: 2,
        acIdentNavigation: { acName: 'Razvodni ormar', acCode: '3850002' },
        tHfWoexItemSerialNos: [{ acSerialNo: 'A1', anQty: 2 }],
      },
      { acUm: 'M', anQty: null, acNote: 'Crni' },
    ],
  },
} as unknown as THfWoexPDFQuery;

const stock = {
  tHeSetItem: [
    {
      acIdent: 'V8',
      acName: 'Vijak M8 ',
      anRtPrice: 2.5,
      tHeStock: [
        { anStock: 5, anReserved: 2 },
        { anStock: 1, anReserved: 0 },
      ],
    },
    { acIdent: 'V9', acName: null, anRtPrice: 0, tHeStock: [] },
  ],
} as unknown as THeSetItemQuery;

const signed = { ...settings({ showLineNoteOnPrint: true }), signature: [1] };

test.each<[string, string, string]>([
  [
    'an order',
    ticketText(orderTicket(order, settings()), '58 mm'),
    `Narudžba
Demo d.o.o. Ilica 1, Zagreb
------------------------------------------
Dokument                     26-010-000007
Referent                         Ana Kovač
Datum                  05. 03. 2026. 10:15
Kupac                          Pekara Đuro
Adresa: Riva 2 21000 Split
------------------------------------------
Količina       Cijena                Iznos
------------------------------------------
1. V8 Vijak M8
3              2,50                   7,50
------------------------------------------

Ukupno                                7,50
Rabat                                 0,75
S rabatom                             6,75
PDV                                   1,69
Za platiti              EUR           8,44
Hvala!
------------------------------------------



`,
  ],
  [
    'an order from the printer of a terminal',
    ticketText(orderTicket(order, settings()), 'small 58 mm'),
    `Narudžba
Demo d.o.o. Ilica 1, Zagreb
--------------------------------
Dokument           26-010-000007
Referent               Ana Kovač
Datum           05.03.2026.10:15
Kupac                Pekara Đuro
Adresa: Riva 2 21000 Split
--------------------------------
Količina   Cijena          Iznos
--------------------------------
1. V8 Vijak M8
3          2,50             7,50
--------------------------------

Ukupno                      7,50
Rabat                       0,75
S rabatom                   6,75
PDV                         1,69
Za platiti        EUR       8,44
Hvala!
--------------------------------



`,
  ],
  [
    'a production order',
    ticketText(woexTicket(woex, signed), '58 mm'),
    `Demo d.o.o. Ilica 1, Zagreb
------------------------------------------
Interni broj                 26-700-000007
Datum                        05. 03. 2026.
------------------------------------------
Naziv
                                  Količina
Napomena
Barkod
------------------------------------------
1. Razvodni ormar                        2
3850002
Serijski broj: A1(2)
2.                                       0
Crni
------------------------------------------
------------------------------------------
Hitno!
------------------------------------------
Preuzeo
[image center]
------------------------------------------


`,
  ],
  [
    'a production order from the printer of a terminal',
    ticketText(woexTicket(woex, signed), 'small 58 mm'),
    `Demo d.o.o.
Ilica  1, Zagreb
--------------------------------
Interni broj       26-700-000007
Datum              05. 03. 2026.
--------------------------------
Naziv                       Kol.
Napomena
Barkod
--------------------------------
1. Razvodni orma               2
r
3850002
Serijski broj: A1(2)
2.                             0
Crni
--------------------------------


`,
  ],
  [
    'a production order on wide paper',
    ticketText(woexTicket(woex, signed), '112 mm'),
    `Demo d.o.o., Ilica 1, Zagreb
Račun 26-700-000007
--------------------------------------------------------------------------------------------
Kupac                                          Primatelj
K1                                             K2



OIB:
--------------------------------------------------------------------------------------------
Datum: 05. 03. 2026.
Datum izdavanja: 05. 03. 2026. 10:15           Interni broj: 26-700-000007
--------------------------------------------------------------------------------------------
Naziv                                                Količina  JM
1. Razvodni ormar                                           2 KOM
Barkod: 3850002
Serijski broj: A1(2)
2.                                                          0   M
Crni
--------------------------------------------------------------------------------------------
--------------------------------------------------------------------------------------------
Hitno!
--------------------------------------------------------------------------------------------
                                               Preuzeo
[image right]
                                               ---------------------------------------------
IBAN: HR12


`,
  ],
  [
    'the stock of a warehouse',
    ticketText(warehouseTicket('MP-ZG', stock, settings().type), '58 mm'),
    `Stanje skladišta
MP-ZG
Naziv
Šifra          Raspoloživo          Cijena
------------------------------------------
Vijak M8
V8             4                      2,50

V9             0                      0,00
------------------------------------------


`,
  ],
])('%s', (_, ticket, expected) => {
  expect(ticket).toBe(expected);
});

test('an order whose time is unknown has only its date', () => {
  const { singleTHeOrder } = order;
  const untimed = { singleTHeOrder: { ...singleTHeOrder, adTimeIns: null } } as THeOrderPDFQuery;
  expect(ticketText(orderTicket(untimed, settings()), '58 mm')).toMatch(/^Datum +05\. 03\. 2026\.$/m);
});

test.each([
  ['an order', orderTicket({ singleTHeOrder: { ...order.singleTHeOrder, tHeOrderItem: null } } as THeOrderPDFQuery, settings())],
  ['a production order', woexTicket({ singleTHfWoex: { ...woex.singleTHfWoex, tHfWoexItems: null } } as THfWoexPDFQuery, settings())],
  ['the stock of a warehouse', warehouseTicket('MP-ZG', { tHeSetItem: null }, settings().type)],
])('%s without its lines is not printed', (_, ticket) => {
  expect(() => ticket('58 mm')).toThrow('document_for_print_not_found');
});
