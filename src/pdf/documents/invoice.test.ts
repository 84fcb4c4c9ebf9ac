import { expect, test } from 'vitest';
import type { PrintedMove } from '../../printing/papers/printedMove.ts';
import { move, moveLine, settings } from '../../printing/tickets/testing.ts';
import type { DocumentType } from '../../session/user.ts';
import type { PdfSettings } from '../a4.ts';
import { paperText } from '../testing.ts';
import { invoicePdf } from './invoice.ts';

const settingsOf = (type: Partial<DocumentType>) =>
  settings({ functionality: 'INVOICES', arbitraryFields: [], mustFiscalize: true, ...type }) as PdfSettings;

const codes = { acHrfiskalNumber: '7/MP1/1', acJir: '1a2b3c4d-0000-4000-8000-1234567890ab', acZik: '0123456789abcdef0123456789abcdef' };

test('a fiscal bill', () => {
  expect(paperText(invoicePdf(move({ singleVHeMoveFiscalisation: codes }), settingsOf({})))).toBe(`Kupac
K1
Pekara Đuro
Riva 2
21000 Split
OIB: 12345678903
Datum i vrijeme izdavanja | 05. 03. 2026. 10:14
Datum | 05. 03. 2026.
Datum dospijeća | 04. 04. 2026.
Način plaćanja | Gotovina
Interni broj | 26-300-000007
Račun 7/MP1/1
R. br. | Naziv | Količina | JM | Rabat | Cijena | Ukupno
1. | Sok 12/1; Barkod: 3850001 | 2 | PAK12 | 10,00% | 40,00 | 72,00
Stopa poreza | Osnovica | PDV
- | 72,00 | 18,00
Ukupno | 80,00
Rabat | 8,00
S rabatom | 72,00
PDV | 18,00
Posebni porezi | 0,20
Za platiti (EUR) | 90,20
Referent |  | Preuzeo
[QRCode https://porezna.gov.hr/rn?jir=1a2b3c4d-0000-4000-8000-1234567890ab&datv=20260305_1014&izn=9020]
ZKI: 0123456789abcdef0123456789abcdef
JIR: 1a2b3c4d-0000-4000-8000-1234567890ab
Hvala!`);
});

test.each([
  [codes, 'Datum i vrijeme izdavanja | 05. 03. 2026. 10:15\n'],
  [null, ''],
])('where the print time is missing, only a fiscal bill says when it was issued: %j', (singleVHeMoveFiscalisation, issued) => {
  const saved = move({ singleTHeMove: { adDateTimePrint: '1900-01-01T00:00:00' }, singleVHeMoveFiscalisation });
  expect(paperText(invoicePdf(saved, settingsOf({})))).toContain(`OIB: 12345678903\n${issued}Datum | 05. 03. 2026.`);
});

const tax = { acVatcode: 'R0', anVat: 0, acName: 'Oslobođeno', acStatementNavigation: { acStatement: '1', acName: 'Čl. 39.' } };
const byBank = { acPayMethodNavigation: { acName: null, acFiscalGroup: 'T', acPaymentType: null } };
const slip = { total: 90.2, payerNameAndSurname: 'Pekara Đuro', receiverBank: 'HR12', receiverCallOnNum: '26-300-000007' };
const order = (acKey: string, adDateDoc1: string | null) => ({
  acType: 'N ',
  aNavigation: { acKey, acKeyNavigation: { acDoc1: `N-${acKey.at(-1)}`, adDateDoc1, acDoc2: null, adDateDoc2: null } },
});
const serials = [
  { acSerialNo: 'A1 ', anQty: 2 },
  { acSerialNo: null, anQty: 1 },
  { acSerialNo: '  ', anQty: 1 },
];

const cases: [what: string, document: Partial<PrintedMove['move']>, type: Partial<DocumentType>, lines: string[]][] = [
  ['consumers see prices with taxes', {}, { isRetail: true }, ['1. | Sok 12/1; Barkod: 3850001 | 2 | PAK12 | 10,00% | 50,10 | 90,20']],
  ['consumers sign nothing', {}, { isRetail: true }, ['Za platiti (EUR) | 90,20', 'Hvala!']],
  [
    'base, VAT and excise make what is to pay',
    { anValue: 10.1, anDiscount: 0, anVat: 3.04, anForPay: 13.14, tHeMoveItem: [moveLine({ anPvexcise: 0.505 })] },
    {},
    ['Ukupno | 10,10', 'PDV | 2,53', 'Posebni porezi | 0,51', 'Za platiti (EUR) | 13,14'],
  ],
  ['without a discount there is nothing to take off', { anDiscount: 0, anValue: 72 }, {}, ['Ukupno | 72,00', 'PDV | 18,00']],
  [
    'the law and the note stand there without prices too',
    { acNote: 'Hitno!', tHeMoveItem: [moveLine({ acVatcodeNavigation: tax })] },
    { articleDontShowPriceAnyWhere: true, showQuantityTotalOnPrint: true },
    [
      'R. br. | Naziv | Količina | JM',
      '1. | Sok 12/1; Barkod: 3850001 | 2 | PAK12',
      ' | Ukupna količina | 2,00',
      'Čl. 39.',
      'Hitno!',
      'Referent |  | Preuzeo',
    ],
  ],
  [
    'weighed goods have the quantity that is paid, whatever decimals the others have',
    { tHeMoveItem: [moveLine({ anQty: 1.234 })] },
    { articleDontShowPriceAnyWhere: true, quantityDecimalPlaces: 2, showQuantityTotalOnPrint: true },
    ['1. | Sok 12/1; Barkod: 3850001 | 1,234 | PAK12', ' | Ukupna količina | 1,234'],
  ],
  [
    'lines of the same tax are added up',
    { tHeMoveItem: [moveLine(), moveLine({ acVatcode: 'R0', acVatcodeNavigation: tax, anPvocvat: 0 }), moveLine()] },
    {},
    ['- | 144,00 | 36,00', 'Oslobođeno | 90,00 | 0,00', 'Čl. 39.', 'Ukupno | 80,00'],
  ],
  ['paid into the account', byBank, {}, ['Podaci za plaćanje | Model: 00, Poziv na broj: 26-300-000007']],
  [
    'paid into the account, with a payment slip',
    byBank,
    { isRetail: true },
    ['Kod za plaćanje', '[PDF417 HRVHUB30 EUR 000000000009020 Pekara Đuro      HR12 HR00 26-300-000007 COST]'],
  ],
  [
    'where prices are hidden, no payment slip tells the total either',
    byBank,
    { isRetail: true, articleDontShowPriceAnyWhere: true },
    ['1. | Sok 12/1; Barkod: 3850001 | 2 | PAK12', 'Hvala!'],
  ],
  [
    'an unknown way of paying has a reference number but no payment code',
    { acPayMethodNavigation: null },
    { isRetail: true },
    ['Način plaćanja | Transakcijski račun', 'Podaci za plaćanje | Model: 00, Poziv na broj: 26-300-000007'],
  ],
  [
    'orders behind the lines, the oldest first, one without a date last',
    {
      tHeMoveItem: [
        moveLine({
          tHeLinkMoveItemOrderItem: [
            order('2610000000003', null),
            order('2610000000002', '2026-02-01'),
            order('2610000000001', '2026-01-01'),
          ],
        }),
      ],
    },
    { showAcKeyAndAcDoc1FromDocumentsLinkWithTypeInHeaderOnPrint: 'n', showDoc1FromItemsLinkedWithTypeItemDocLinkTypeOnPrint: 'N' },
    [
      'Narudžba: 26-100-000001 / 01. 01. 2026., 26-100-000002 / 01. 02. 2026., 26-100-000003',
      'R. br. | Naziv | Br. narudžbe | Količina | JM | Rabat | Cijena | Ukupno',
      '1. | Sok 12/1; Barkod: 3850001 | N-3 | 2 | PAK12 | 10,00% | 40,00 | 72,00',
    ],
  ],
  [
    'all that a line can have',
    {
      tHeMoveItem: [
        moveLine({
          acIdent: 'SOK',
          acNote: 'Hladno',
          anDimWeight: 1.5,
          tHeMoveItemSerialNo: serials,
          acIdentNavigation: {
            acCode: null,
            acClassif: null,
            acDescr: 'Od jabuke',
            acCustTariff: '2009',
            tHeSetItemExcises: null,
            tHeSetItemExtItemSubj: [{ acCode: 'J7', acSubject: 'k1 ', acName: 'Jabuka' }],
          },
        }),
      ],
    },
    {
      showAcIdentOnPrint: true,
      insteadOfAcIdentTryToShowReceiversCodeAcCodeOnPrint: true,
      insteadOfIdentsAcNameTryToShowReceiversCodeAcNameOnPrint: true,
      showAcDescrOnPDFs: true,
      showLineNoteOnPrint: true,
      showItemAnNetWeightOnPrint: true,
      showItemAcCustomsTariffOnPrint: true,
      quantityDecimalPlaces: 3,
    },
    ['1. | J7 | Jabuka; A1 (2,000); Od jabuke; Hladno; Neto težina: 3,00; Carinska tarifa: 2009 | 2,000 | PAK12 | 10,00% | 40,00 | 72,00'],
  ],
  [
    'linked documents in the order that the company wants',
    { acDoc1: 'U-1', adDateDoc1: '2026-03-01T07:30:00', acDoc2: 'N-5' },
    {
      acDocsOrderingOnPDF: 'acDoc2 , adDateDoc1,acDoc1',
      showAcDoc1OnPrint: true,
      showAdDateDoc1OnPrint: true,
      showAcDoc2OnPrint: true,
      acLinkDocName1: 'Ugovor:',
      adDateDoc1EntryIsTimeOnly: true,
    },
    ['Vezni dokument 2 | N-5', 'Datum (Ugovor) | 07:30', 'Ugovor | U-1', 'Način plaćanja | Gotovina'],
  ],
];

test.each([{ isRetail: true }, { hideAcceptedByFieldOnPrint: true }])('what was signed stands there, also with %j', (type) => {
  expect(paperText(invoicePdf(move(), settingsOf(type)))).not.toContain('Preuzeo');
  expect(paperText(invoicePdf(move(), { ...settingsOf(type), signature: [1] }))).toContain('Preuzeo');
});

test.each(cases)('%s', (_, document, type, lines) => {
  const text = paperText(invoicePdf(move({ singleTHeMove: document, vOpMoveBank: slip }), settingsOf(type)));
  expect(text).toContain(lines.join('\n'));
});
