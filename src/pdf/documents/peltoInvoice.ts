import { isCreditNote, sumTitle } from '../../documents/documentTypes.ts';
import { formatQuantity } from '../../documents/formatQuantity.ts';
import { documentTitle } from '../../printing/papers/documentTitle.ts';
import { onPaper } from '../../printing/papers/onPaper.ts';
import { fiscalCodes } from '../../printing/papers/printedMove.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { formatDate, formatDateTime, formatNumber } from '../../text/format.ts';
import { concat } from '../../text/strings.ts';
import { type A4Paper, type Content, contentWidth, pageCount, pageNumber } from '../a4.ts';
import { type Column, gap, inShares, labelledRow, lineTable, rule, totalsTable } from '../elements.ts';
import { onLetterhead, trimmedLines } from '../frame.ts';
import { bottomText, fiscalQrCode, paymentCode, totals } from '../sections.ts';
import { codeFor, details, nameFor } from './lineColumns.ts';
import {
  correction,
  customerAddress,
  type MoveOnPaper,
  type MovePdfSettings,
  moveOnPaper,
  printedLine,
  recipient,
  taxes,
} from './moveSections.ts';
import { bankAccounts, emailAddress, partnersLogo, ratingLogo, webAddress } from './peltoCompany.ts';

const accent = '#01aded';

interface PeltoSettings extends MovePdfSettings {
  /** The delivery notes behind the invoice. */
  deliveryNotes?: string | null;
}

/** The invoice of the one company that has a layout of its own. */
export function peltoInvoicePdf(saved: THeMovePDFQuery, settings: PeltoSettings): A4Paper {
  const paper = moveOnPaper(saved, settings);
  const { move, number, type } = paper;
  const title = isCreditNote(type) ? documentTitle(type) : onPaper('invoice');
  const line = rule({ thickness: 1, color: accent });
  return {
    ...onLetterhead(settings, [
      line,
      { text: [{ text: `${title}   `, bold: true }, number], fontSize: 12, alignment: 'center', margin: [5, 5, 5, 5] },
      line,
      correction(paper),
      gap(5),
      inShares([1, recipient(paper)], [1, customerAddress(paper)]),
      rule({ space: 5 }),
      facts(paper, settings.deliveryNotes),
      gap(5),
      lineTableOf(paper),
      rule({ space: 0.5 }),
      !type.articleDontShowPriceAnyWhere &&
        inShares(
          [4, ''],
          [2, totalsTable(totals(move, type, `${onPaper(sumTitle(type))}           ${paper.currency}`, paper.exciseTotal), '#fffff9')],
        ),
      gap(5),
      taxes(paper, taxTable),
      payment(paper),
      !!paper.payment && [
        accounts,
        { text: 'U slučaju plaćanja nakon dospjeća, zaračunavamo zakonsku zateznu kamatu.', italics: true },
        { text: 'Račun je izdan u elektronskom obliku te je pravovaljan bez pečata i potpisa.', italics: true },
        `Pri plaćanju platnim nalogom navedite model 00 ${number}`,
      ],
      people(paper),
      bottomText(settings),
    ]),
    head: head(settings),
    foot: foot(settings),
  };
}

function head({ user }: MovePdfSettings): Content {
  const { pantheonCompanyImage: logo, pantheonAcCompanyPrtTextA: text } = user.companySettings ?? {};
  const size = contentWidth / 5;
  return {
    columns: [
      { text: '', width: size / 2 },
      { stack: [!!logo?.length && { picture: logo, fit: [size, 100] }], width: size },
      { ...rule({ thickness: 90, color: accent }), width: 1 },
      { svg: ratingLogo, fit: [size, 100], width: size },
      [text && trimmedLines(text.trim()), emailAddress, webAddress],
    ],
    columnGap: 5,
  };
}

function foot({ user }: MovePdfSettings): Content {
  const text = user.companySettings?.pantheonAcCompanyPrtTextB?.trim();
  return [
    { svg: partnersLogo, fit: [contentWidth, 30], alignment: 'center' },
    rule({ thickness: 1 }),
    text && { text, fontSize: 5, alignment: 'center' },
    { text: [{ text: 'Strana: ', bold: true }, `${pageNumber}/${pageCount}`], alignment: 'right' },
  ];
}

const fact = (label: string, value: string | null | undefined, boldValue = false) =>
  labelledRow(label, value, { boldLabel: true, boldValue });

function facts({ move, issuedOnPaper, internalNumber, payment }: MoveOnPaper, deliveryNotes: string | null | undefined): Content {
  const date = formatDate(move.adDate);
  const single = (label: string, value: string | null | undefined, bold = false) =>
    !!value?.trim() && inShares([1, fact(label, value, bold)], [1, '']);
  return [
    inShares(
      [1, fact('Mjesto i datum računa', concat([move.acIssuerNavigation?.acPostNavigation?.acName?.trim(), date], ', '))],
      [1, fact('OIB kupca', move.acReceiverNavigation?.acPin)],
    ),
    inShares([1, fact('Datum isporuke', date)], [1, fact('Vrijeme izdavanja', formatDateTime(issuedOnPaper))]),
    inShares([1, !!payment && fact('Dospijeće', formatDate(move.adDateDue))], [1, fact('Interni broj', internalNumber, true)]),
    single('Narudžbenica', move.acDoc1),
    single('Ugovor', move.acDoc2),
    single('Dostavnica', deliveryNotes, true),
  ];
}

function lineTableOf({ lines, move, type }: MoveOnPaper): Content {
  const number = (title: string, width: number, text: (line: (typeof printed)[number]) => string): Column<(typeof printed)[number]> => ({
    title,
    width,
    align: 'right',
    cell: text,
  });
  const printed = lines.map((line) => ({ ...printedLine(line, type), tax: line.acVatcodeNavigation }));
  return lineTable(
    [
      { title: onPaper('row_nr_short'), width: 30, cell: (_, index) => `${index + 1}.` },
      { title: onPaper('code'), width: 60, breaksWords: true, cell: (line) => codeFor(move.acReceiver, line, type) },
      { title: onPaper('name'), cell: (line) => [nameFor(move.acReceiver, line, type), ...details(line, type, { withoutCodes: true })] },
      number(onPaper('quantity'), 45, ({ quantity }) => formatQuantity(quantity, type)),
      { title: onPaper('unit_of_measure_short'), width: 35, cell: ({ unit }) => unit },
      number(onPaper('price'), 50, ({ price }) => (price === undefined ? '' : formatNumber(price))),
      number('R. %', 40, ({ rebate }) => `${formatNumber(rebate)}%`),
      number('PDV %', 35, ({ tax }) => (tax ? formatNumber(tax.anVat) : '')),
      number('Vrijednost bez PDV', 80, ({ total }) => formatNumber(total)),
    ],
    printed,
    { plain: true, fillColor: '#f0f8ff' },
  );
}

const taxTable = (vat: MoveOnPaper['vat']) =>
  lineTable(
    [
      { title: 'POREZNE STOPE', width: 200, cell: ({ tax }) => tax?.acName?.trim() ?? '-' },
      { title: 'Osnova', align: 'right', cell: ({ base }) => formatNumber(base) },
      { title: onPaper('VAT'), align: 'right', cell: ({ vat }) => formatNumber(vat) },
      { title: onPaper('value'), align: 'right', cell: ({ total }) => formatNumber(total) },
    ],
    vat,
    { plain: true, titlesAlignedAsCells: true },
  );

function payment(paper: MoveOnPaper): Content {
  const fiscalGroup = paper.move.acPayMethodNavigation?.acFiscalGroup?.trim();
  const codes = fiscalGroup !== 'T' && fiscalCodes(paper, fiscalGroup);
  const { acJir, acZik } = paper.fiscal ?? {};
  const left = [!!paper.payment && fact('Način plaćanja', paper.payment.name), !!acJir?.trim() && [fact('ZKI', acZik), fact('JIR', acJir)]];
  return {
    columns: [{ stack: left, margin: [0, 0, 220, 0] }, codes && { ...fiscalQrCode(codes.address, 40), width: 40 }],
    margin: [2.5, 2.5, 0, 5],
    unbreakable: true,
  };
}

const accounts = bankAccounts.map(({ bank, iban, bic }) => ({
  ...inShares([6, ''], [3, `IBAN ${bank}:`], [5, `${iban} SWIFT: ${bic}`]),
  italics: true,
}));

function people({ move: { anNoteClerkNavigation: maker }, clerk, paymentSlip }: MoveOnPaper): Content {
  const names = [fact('Izradio', concat([maker?.acName?.trim(), maker?.acSurname?.trim()])), fact('Odgovorna osoba', clerk)];
  return { columns: [names, paymentSlip && paymentCode(paymentSlip)], margin: [0, 5, 0, 0], unbreakable: true };
}
