import { documentTitle } from '../../printing/papers/documentTitle.ts';
import { fiscalCodes } from '../../printing/papers/printedMove.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import type { A4Paper, Content } from '../a4.ts';
import { gap, rule } from '../elements.ts';
import { onLetterhead } from '../frame.ts';
import { bottomText, documentHeading, fiscalQrCode, paymentCode, signatures } from '../sections.ts';
import { correction, detailsRow, lineTableOf, linkedOrders, type MovePdfSettings, moveOnPaper, taxesAndTotals } from './moveSections.ts';

/** An invoice, a delivery note, or both in one. */
export function invoicePdf(saved: THeMovePDFQuery, settings: MovePdfSettings): A4Paper {
  const paper = moveOnPaper(saved, settings);
  const fiscalGroup = paper.move.acPayMethodNavigation?.acFiscalGroup?.trim();
  return onLetterhead(settings, [
    detailsRow(paper),
    gap(5),
    documentHeading(documentTitle(settings.type), paper.number),
    correction(paper),
    linkedOrders(paper),
    gap(5),
    lineTableOf(paper),
    rule({ space: 0.5 }),
    taxesAndTotals(paper),
    signatures(settings),
    codes(!!settings.type.mustFiscalize && fiscalCodes(paper, fiscalGroup), fiscalGroup === 'T' && paper.paymentSlip),
    bottomText(settings),
  ]);
}

/** For the tax office at the left, for the customer's bank at the right. */
function codes(fiscal: ReturnType<typeof fiscalCodes> | false, paymentSlip: string | false | undefined): Content {
  if (!fiscal && !paymentSlip) return;
  return {
    columns: [
      {
        stack: fiscal
          ? [fiscalQrCode(fiscal.address, 70), { text: `ZKI: ${fiscal.zki ?? ''}\nJIR: ${fiscal.jir ?? ''}`, margin: [15, 5, 0, 0] }]
          : [],
      },
      paymentSlip && paymentCode(paymentSlip),
    ],
    margin: [0, 30, 0, 0],
    unbreakable: true,
  };
}
