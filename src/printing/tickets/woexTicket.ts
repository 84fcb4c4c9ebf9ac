/*
 * Prints a document about produced goods with quantities but no prices, in a form chosen by the
 * paper. On 112 mm it has a title, both parties and a table; narrower papers get a short heading
 * and two columns. The heading and the goods have to choose by the same width, as the wide heading
 * also prints the column names of the table that the goods fill.
 */
import { formatQuantity } from '../../documents/formatQuantity.ts';
import type { THfWoexPDFQuery } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { formatDate, formatDateTime } from '../../text/format.ts';
import type { Paper } from '../columns.ts';
import { documentTitle } from '../papers/documentTitle.ts';
import { existing } from '../papers/existing.ts';
import { onPaper } from '../papers/onPaper.ts';
import { issueTime } from '../papers/printedMove.ts';
import { type Content, columns, feed, line, row, rule, spacedRow, type Ticket, title } from '../ticket.ts';
import {
  companyFoot,
  companyHead,
  halves,
  labelled,
  lineDetails,
  noteOf,
  partiesSideBySide,
  signedAtRight,
  signedBelow,
  type TicketSettings,
} from './parts.ts';

/**
 * The query may find no document, so the null is taken off here and `existing` is applied before
 * the sections see it.
 */
type Woex = NonNullable<THfWoexPDFQuery['singleTHfWoex']>;

/** The article that is produced, and the goods that it is made of, without prices. */
export const woexTicket =
  ({ singleTHfWoex }: THfWoexPDFQuery, settings: TicketSettings): Ticket =>
  (paper) => {
    const woex = existing(singleTHfWoex);
    const number = asReadableKey(woex.acKey, settings.user.companySettings);
    // The smallest paper gets neither note nor signature. On 58 and 80 mm the signature comes
    // below and may be left out for retail types; on 112 mm it stands at the right, followed by
    // the company's foot.
    return [
      companyHead(settings, paper),
      paper === '112 mm' ? wideHeading(woex, number, settings) : narrowHeading(woex, number, paper),
      goodsPart(woex, settings, paper),
      rule,
      paper !== 'small 58 mm' && [rule, noteOf(woex)],
      paper === '112 mm' && [signedAtRight(settings), companyFoot(settings)],
      (paper === '58 mm' || paper === '80 mm') && signedBelow(settings, paper),
      feed(3),
    ];
  };

/**
 * Without a date this prints an empty row, whereas the narrow heading leaves the row out.
 */
const wideHeading = (woex: Woex, number: string, { type }: TicketSettings): Content => [
  title(`${documentTitle(type)} ${number}`),
  partiesSideBySide([woex.acReceiver, woex.acReceiverNavigation], [woex.acConsignee, woex.acConsigneeNavigation]),
  halves(woex.adDate && labelled('date', formatDate(woex.adDate)), ''),
  halves(labelled('date_of_issue', formatDateTime(issueTime(woex))), labelled('internal_number', number)),
  rule,
  lineTable(onPaper('name'), onPaper('quantity'), onPaper('unit_of_measure_short')),
];

const narrowHeading = (woex: Woex, number: string, paper: Paper): Content => [
  rule,
  row(onPaper('internal_number'), number),
  woex.adDate && row(onPaper('date'), formatDate(woex.adDate)),
  rule,
  paper === 'small 58 mm'
    ? spacedRow(onPaper('name'), onPaper('quantity_short'))
    : [line(onPaper('name')), spacedRow('', '', onPaper('quantity'))],
  line(onPaper('note')),
  line(onPaper('barcode')),
  rule,
];

/**
 * Widths of 87 and five blanks fill the 92 letters of the paper, so the last three columns must
 * stay even though nothing is put in them. A long name continues on the next line instead of being
 * cut.
 */
const lineTable = columns(
  [{ width: 48, wrap: true }, { width: 12, align: 'right' }, { width: 3, align: 'right' }, { width: 7 }, { width: 7 }, { width: 10 }],
  ' ',
);

/**
 * Both columns share what the blank leaves: on 58 mm paper, 21 letters for the name and 20 for the
 * quantity, which stands beside the name's first line.
 */
const narrowLine = columns([{ wrap: true }, { align: 'right' }], ' ');

/**
 * Numbers are counted after nulls are dropped, so they run without gaps.
 */
const goodsPart = ({ tHfWoexItems }: Woex, { type }: TicketSettings, paper: Paper): Content =>
  withoutNulls(existing(tHfWoexItems)).map((goods, index) => {
    // Goods without an article still get their row, with the number and quantity but no name.
    const { acName, acCode } = goods.acIdentNavigation ?? {};
    const name = `${index + 1}. ${acName?.trim() ?? ''}`;
    const quantity = formatQuantity(goods.anQty, type);
    const isWide = paper === '112 mm';
    return [
      isWide ? lineTable(name, quantity, goods.acUm) : narrowLine(name, quantity),
      acCode?.trim() && line(isWide ? labelled('barcode', acCode) : acCode),
      lineDetails(goods.acNote, goods.tHfWoexItemSerialNos, type),
    ];
  });
