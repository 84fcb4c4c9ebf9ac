import { onPaper } from '../../printing/papers/onPaper.ts';
import type { THeMovePDFQuery } from '../../server/types.generated.ts';
import type { A4Paper } from '../a4.ts';
import { gap, rule } from '../elements.ts';
import { onLetterhead } from '../frame.ts';
import { bottomText, documentHeading, signatures } from '../sections.ts';
import { correction, detailsRow, lineTableOf, type MovePdfSettings, moveOnPaper } from './moveSections.ts';

/** A transfer: goods go to another warehouse, and nobody pays for them. */
export function transferPdf(saved: THeMovePDFQuery, settings: MovePdfSettings): A4Paper {
  const paper = moveOnPaper(saved, settings);
  return onLetterhead(settings, [
    detailsRow(paper),
    gap(5),
    documentHeading(onPaper('stock_transfer'), paper.number),
    correction(paper),
    gap(5),
    lineTableOf(paper),
    rule({ space: 0.5 }),
    signatures(settings),
    bottomText(settings),
  ]);
}
