import { documentTitle } from '../../printing/papers/documentTitle.ts';
import { existing } from '../../printing/papers/existing.ts';
import type { THfWoexPDFQuery } from '../../server/types.generated.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { roundToCents } from '../../text/round.ts';
import type { A4Paper, PdfSettings } from '../a4.ts';
import { labelsFor } from '../bilingual.ts';
import { gap, inShares, itemTable, rule } from '../elements.ts';
import { onLetterhead } from '../frame.ts';
import { address, bottomText, documentHeading, signatures } from '../sections.ts';
import { itemColumns, type PrintedItem } from './itemColumns.ts';

type Woex = NonNullable<THfWoexPDFQuery['singleTHfWoex']>;

/** What is made and of what. */
export function woexPdf({ singleTHfWoex }: THfWoexPDFQuery, settings: PdfSettings): A4Paper {
  const { type, user } = settings;
  const woex = existing(singleTHfWoex);
  const label = labelsFor(type);
  const customer = address(label('customer'), woex.acReceiver, woex.acReceiverNavigation);
  const recipient = woex.acConsignee !== woex.acReceiver && address(label('recipient'), woex.acConsignee, woex.acConsigneeNavigation);
  const items = (woex.tHfWoexItems ?? []).filter((item) => item !== null).map(printedItem);
  return onLetterhead(settings, [
    recipient ? inShares([1, customer], [1, recipient]) : customer,
    gap(5),
    documentHeading(documentTitle(type), asAcKey(woex.acKey, user.companySettings)),
    gap(5),
    itemTable(itemColumns(type, woex.acReceiver, items), items),
    rule({ space: 0.5 }),
    signatures(settings),
    bottomText(settings),
  ]);
}

function printedItem(item: NonNullable<NonNullable<Woex['tHfWoexItems']>[number]>): PrintedItem {
  const [quantity, price, rebate] = [item.anQty ?? 0, item.anPrice ?? 0, item.anRebate ?? 0];
  return {
    code: item.acIdent,
    name: item.acIdentNavigation?.acName,
    article: item.acIdentNavigation,
    quantity,
    unit: item.acUm,
    rebate,
    price,
    total: roundToCents(price * quantity * (1 - rebate / 100)),
    note: item.acNote,
    serials: item.tHfWoexItemSerialNos,
  };
}
