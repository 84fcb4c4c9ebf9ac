import { documentTitle } from '../../printing/papers/documentTitle.ts';
import { existing } from '../../printing/papers/existing.ts';
import type { THfWoexPDFQuery } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { roundToCents } from '../../text/round.ts';
import type { A4Paper, PdfSettings } from '../a4.ts';
import { labelsFor } from '../bilingual.ts';
import { gap, inShares, lineTable, rule } from '../elements.ts';
import { onLetterhead } from '../frame.ts';
import { address, bottomText, documentHeading, signatures } from '../sections.ts';
import { lineColumns, type PrintedLine } from './lineColumns.ts';

type Woex = NonNullable<THfWoexPDFQuery['singleTHfWoex']>;

/** A production document: what is made and of what. */
export function woexPdf({ singleTHfWoex }: THfWoexPDFQuery, settings: PdfSettings): A4Paper {
  const { type, user } = settings;
  const woex = existing(singleTHfWoex);
  const label = labelsFor(type);
  const customer = address(label('customer'), woex.acReceiver, woex.acReceiverNavigation);
  const recipient = woex.acConsignee !== woex.acReceiver && address(label('recipient'), woex.acConsignee, woex.acConsigneeNavigation);
  const lines = withoutNulls(woex.tHfWoexItems).map(printedLine);
  return onLetterhead(settings, [
    recipient ? inShares([1, customer], [1, recipient]) : customer,
    gap(5),
    documentHeading(documentTitle(type), asReadableKey(woex.acKey, user.companySettings)),
    gap(5),
    lineTable(lineColumns(type, woex.acReceiver, lines), lines),
    rule({ space: 0.5 }),
    signatures(settings),
    bottomText(settings),
  ]);
}

function printedLine(line: NonNullable<NonNullable<Woex['tHfWoexItems']>[number]>): PrintedLine {
  const [quantity, price, rebate] = [line.anQty ?? 0, line.anPrice ?? 0, line.anRebate ?? 0];
  return {
    code: line.acIdent,
    name: line.acIdentNavigation?.acName,
    article: line.acIdentNavigation,
    quantity,
    unit: line.acUm,
    rebate,
    price,
    total: roundToCents(price * quantity * (1 - rebate / 100)),
    note: line.acNote,
    serials: line.tHfWoexItemSerialNos,
  };
}
