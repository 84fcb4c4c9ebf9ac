/*
 * Gathers what an invoice's ticket prints into one object and builds the sections that draw on it:
 * the way of paying, the taxes, the fiscal codes and the bank's payment code. `receiptOf` has to
 * run first and needs the paper, because its fallback for the fiscal group depends on the width
 * and decides whether the document counts as a transfer. The fiscal and payment sections give back
 * an empty value when they have no data, and then nothing of them is printed.
 */
import { asksForMoney } from '../../documents/documentTypes.ts';
import { fiscalGroupName } from '../../fiscal/paymentNames.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { formatMoney, formatNumber } from '../../text/format.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import type { Paper } from '../columns.ts';
import { onPaper } from '../papers/onPaper.ts';
import { fiscalCodes, printedMove } from '../papers/printedMove.ts';
import { type Content, columns, line, pdf417, qrCode, row, rule } from '../ticket.ts';
import { joined, type TicketSettings } from './parts.ts';

export type Receipt = ReturnType<typeof receiptOf>;

/** All that the sections of an invoice's ticket speak of. */
export function receiptOf(saved: THeMovePDFQuery, settings: TicketSettings, paper: Paper) {
  const printed = printedMove(saved, settings.user.companySettings);
  const { acPayMethodNavigation: method, anNoteClerkNavigation: clerk } = printed.move;
  // On wide paper an unknown way of paying is a transfer.
  const fiscalGroup = method?.acFiscalGroup?.trim() || (paper === '112 mm' ? 'T' : undefined);
  // Tells that this type of document asks for money, not that anyone has paid. Without it the
  // document is no transfer, even if its fiscal group is T.
  const isPaid = asksForMoney(settings.type);
  return {
    ...printed,
    ...settings,
    paper,
    fiscalGroup,
    isPaid,
    isTransfer: isPaid && fiscalGroup === 'T',
    clerk: joined(clerk?.acName, clerk?.acSurname),
    money: (amount: number) => formatMoney(amount, printed.currency),
  };
}

export const paidBy = ({ fiscalGroup, paper }: Receipt) =>
  fiscalGroupName(fiscalGroup, { short: paper === 'small 58 mm', text: onPaper }) ?? '';

export const taxes = ({ vat, taxStatements, paper, money, excise }: Receipt): Content => {
  // Entries with the same code share one row with their sum: two under PN, of 0.2 and 0.5, print
  // as 0.7. Entries without a code are left out.
  const kinds = groupBy(
    excise.filter(({ acSetOfTaxNavigation }) => acSetOfTaxNavigation?.acSetOfTax),
    ({ acSetOfTaxNavigation }) => acSetOfTaxNavigation?.acSetOfTax,
  );
  // On narrower paper the amount gets 17 letters and the name the rest: 25 of the 42 on 58 mm,
  // where equal halves would leave it 21.
  const exciseRow = paper === '112 mm' ? row : columns([{}, { width: 17, align: 'right' }]);
  // A VAT entry without a tax shows a dash as its rate. The excise rows bring their own rule, so
  // two rules never meet when there are none.
  return [
    row(onPaper(paper === 'small 58 mm' ? 'tax_rate_short' : 'tax_rate'), onPaper('base_for_vat'), onPaper('VAT')),
    vat.map(({ tax, base, vat }) => row(tax ? formatNumber(tax.anVat, { suffix: '%' }) : '-', money(base), money(vat))),
    taxStatements.map((text) => line(text)),
    rule,
    kinds.size > 0 && [
      [...kinds].map(([code, entries]) =>
        exciseRow(entries[0].acSetOfTaxNavigation?.acName ?? code, money(sum(entries.map(({ anPvvalue }) => anPvvalue)))),
      ),
      rule,
    ],
  ];
};

export function fiscalPart(receipt: Receipt): Content {
  // On 112 mm paper the group passed here may be the fallback T rather than one that the move
  // holds.
  const codes = fiscalCodes(receipt, receipt.fiscalGroup);
  return codes && [line(`JIR: ${codes.jir ?? ''}`), line(`ZKI: ${codes.zki ?? ''}`), qrCode(codes.address)];
}

/** The code with which a bank's app fills in the payment slip. */
export const paymentCode = ({ isTransfer, paymentSlip, user }: Receipt): Content =>
  isTransfer &&
  paymentSlip && [
    line(onPaper('payment_code')),
    pdf417(paymentSlip, { vertical: !!user.mobileSettings?.thermalPrinterPrintVerticalPDF417 }),
  ];
