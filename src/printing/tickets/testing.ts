/*
 * Builds settings, a goods line and a whole move for tests, each with defaults that the caller can
 * override. The defaults agree with each other, so a test that changes one amount has to change
 * those that follow from it. The results are cast to the full types: a field that isn't set here
 * is undefined at run time, although its type may say otherwise.
 */
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import type { PrintedMove } from '../papers/printedMove.ts';
import type { TicketSettings } from './parts.ts';

// Documents for tests, with nothing in them but what tickets show.

export const settings = (type: Partial<DocumentType> = {}, company: object = {}) =>
  ({
    type: { quantityDecimalPlaces: 0, ...type },
    user: {
      companySettings: {
        pantheonAcCompanyPrtTextA: 'Demo d.o.o.\r\nIlica  1, Zagreb ',
        pantheonAcCompanyPrtTextB: 'IBAN: HR12',
        additionalBottomTextOnPrint: 'Hvala!',
        ...company,
      },
    },
  }) as TicketSettings;

/**
 * The amounts of the default line follow from each other: 2 * 40 = 80, less 10 % is 72, VAT of 25
 * % adds 18, and two deposits of 0.1 make 90.2. The retail price is 40 * 1.25 + 0.1 = 50.1.
 */
type MoveLine = PrintedMove['lines'][number];

/** Two boxes at 40 less a tenth, with 25 % VAT and a deposit of 0,10 for each. */
export const moveLine = (values: Partial<MoveLine> = {}) =>
  ({
    acName: 'Sok 12/1',
    acUm: 'PAK12',
    anQty: 2,
    anPrice: 40,
    anRtprice: 50.1,
    anRebate: 10,
    anVat: 25,
    anPvforPay: 90.2,
    anPvvat: 18,
    anPvocvat: 18,
    anPvexcise: 0.2,
    acVatcode: 'R1',
    acVatcodeNavigation: { anVat: 25 },
    acIdentNavigation: { acCode: '3850001' },
    ...values,
  }) as MoveLine;

/**
 * Overrides go one level deep. Fields given in `singleTHeMove` are laid over the default move, but
 * a nested object such as `acReceiverNavigation` replaces the default one entirely, as does any
 * other key of the query. In the default move `anVat` includes the deposit, so that 80 - 8 + 18.2
 * = 90.2.
 */
type Values = { [Key in keyof THeMovePDFQuery]?: Partial<THeMovePDFQuery[Key]> };

/** The sale of one `line` for cash. */
export const move = ({ singleTHeMove, ...values }: Values = {}) =>
  ({
    singleTHeMove: {
      acKey: '2630000000007',
      adDate: '2026-03-05T00:00:00',
      adDateDue: '2026-04-04T00:00:00',
      adTimeIns: '2026-03-05T10:15:00',
      adDateTimePrint: '2026-03-05T10:14:00',
      acReceiver: 'K1',
      acReceiverNavigation: {
        acName2: 'Pekara Đuro',
        acPin: '12345678903',
        acAddress: 'Riva 2',
        acPostNavigation: { acPost: '21000', acName: 'Split' },
      },
      acPrsn3: 'K1',
      acPrsn3Navigation: { acName2: 'Pekara Đuro', acAddress: 'Riva 2', acPost: '21000', acPostNavigation: { acName: 'Split' } },
      acPayMethodNavigation: { acFiscalGroup: 'G' },
      anNoteClerkNavigation: { acName: 'Ana ', acSurname: 'Kovač' },
      anValue: 80,
      anDiscount: 8,
      anVat: 18.2,
      anForPay: 90.2,
      tHeMoveItem: [moveLine()],
      ...singleTHeMove,
    },
    singleVHeMoveFiscalisation: null,
    vOpMoveBank: null,
    tHeMoveItemExciseOuts: [{ anPvvalue: 0.2, acSetOfTaxNavigation: { acSetOfTax: 'PN', acName: 'Povratna naknada' } }],
    ...values,
  }) as THeMovePDFQuery;
