import { vatByCode } from '../../documents/prices/savedLines.ts';
import { onFiscalClock } from '../../fiscal/fiscalTime.ts';
import { hidesFiscalCodes } from '../../fiscal/hidesFiscalCodes.ts';
import { receiptCheckAddress } from '../../fiscal/receiptCheck.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { CompanySettings } from '../../session/user.ts';
import { readDateTime } from '../../text/dates.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { roundToCents, sum } from '../../text/round.ts';
import type { PrintableMove } from './corrections.ts';
import { existing } from './existing.ts';
import { paymentSlipText } from './paymentSlip.ts';

type Company = Pick<CompanySettings, 'pantheonAnDocKeyLenDocType' | 'pantheonAnDocKeyLenNumber' | 'testingFiscalisation'>;

export type PrintedMove = ReturnType<typeof printedMove>;

/** The data that receipts and A4 forms of a goods move share. */
export function printedMove(saved: PrintableMove, company: Company | null | undefined) {
  const move = existing(saved.singleTHeMove);
  const fiscal = saved.singleVHeMoveFiscalisation;
  const lines = withoutNulls(move.tHeMoveItem);
  const internalNumber = asReadableKey(move.acKey, company);
  const issuedAt = issueTime(move);
  return {
    move,
    lines,
    internalNumber,
    /** The one that customers know: a fiscal bill has its own. */
    number: fiscal?.acHrfiskalNumber?.trim() || internalNumber,
    currency: move.acCurrency || 'EUR',
    issuedAt,
    /** As it is printed: a bill has the time of its protective code and of its QR code. */
    issuedOnPaper: fiscal && issuedAt ? onFiscalClock(readDateTime(issuedAt)) : issuedAt,
    vat: vatByCode(lines),
    /** Why a tax is lower, or isn't charged at all. */
    taxStatements: [...new Set(lines.flatMap(({ acVatcodeNavigation: tax }) => tax?.acStatementNavigation?.acName?.trim() || []))],
    /** In cents, as the document's VAT has it in it. */
    exciseTotal: roundToCents(sum(lines.map(({ anPvexcise }) => anPvexcise))),
    excise: withoutNulls(saved.tHeMoveItemExciseOuts),
    fiscal,
    company,
    paymentSlip: paymentSlip(saved),
    corrected: saved.corrected,
  };
}

interface Issued {
  adDateTimePrint?: string | null;
  adTimeIns: string | null;
  adDate: string | null;
}

/** When a document was issued, as far as it is known: for an unknown time the ERP has one of the year 1900. */
export const issueTime = ({ adDateTimePrint, adTimeIns, adDate }: Issued) =>
  [adDateTimePrint, adTimeIns, adDate].find((time) => time && time >= '1990');

/** The codes by which customers find their bill at the tax office; nothing on documents that it doesn't get. */
export function fiscalCodes({ move, fiscal, company, issuedAt }: PrintedMove, fiscalGroup: string | null | undefined) {
  const { acJir: jir, acZik: zki } = fiscal ?? {};
  if (!issuedAt || !(jir || zki)) return;
  if (hidesFiscalCodes(fiscalGroup, move.acReceiverNavigation?.acWayOfSale, company?.testingFiscalisation)) return;
  return { jir, zki, address: receiptCheckAddress({ jir, zki, issuedAt: readDateTime(issuedAt), amount: move.anForPay }) };
}

function paymentSlip({ vOpMoveBank: slip, singleTHeMove: move }: THeMovePDFQuery) {
  if (!slip) return;
  return paymentSlipText({
    payer: { name: slip.payerNameAndSurname ?? '', address: slip.payerAddress ?? '', place: slip.payerPostNumAndPlace ?? '' },
    recipient: { name: slip.receiverName ?? '', address: slip.receiverAddress ?? '', place: slip.receiverPostNumAndPlace ?? '' },
    amount: slip.total,
    iban: slip.receiverBank ?? '',
    reference: slip.receiverCallOnNum ?? '',
    description: slip.purposeText ?? '',
    currency: move?.acCurrency || 'EUR',
  });
}
