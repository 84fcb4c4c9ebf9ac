import { type A4Paper, type Content, contentWidth } from '../../pdf/a4.ts';
import { labelledRow, rule } from '../../pdf/elements.ts';
import { onLetterhead } from '../../pdf/frame.ts';
import { documentHeading } from '../../pdf/sections.ts';
import { onPaper } from '../../printing/papers/onPaper.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { formatDateTime } from '../../text/format.ts';
import type { TextKey } from '../../text/texts.ts';
import { countedTable, dateAndClerk, paperTitle, place, takesIn, type WorkOrderOnPaper, workTable } from './parts.ts';

/** The work order as one of the first companies still prints it. */
export function olderPaper(paper: WorkOrderOnPaper): A4Paper {
  const { header, workOrder, settings } = paper;
  const { type, user } = settings;
  const table = (name: TextKey, heading: TextKey, lines: Parameters<typeof countedTable>[1]) =>
    lines.length > 0 && section(name, countedTable(heading, lines, type, { withCodes: true }));
  const work = withoutNulls(workOrder.workSpec);
  return onLetterhead(settings, [
    {
      columns: [
        { stack: [type.functionality === 'WORK_ORDERS_OPERATIVE' && labelledRow(onPaper('bearer'), header.acFieldSA)] },
        {
          stack: [
            labelledRow(onPaper('customer'), header.customerName),
            labelledRow(onPaper('address'), header.customerAddress),
            labelledRow(onPaper('place'), place(header.customerPost, header.customerPostName)),
            labelledRow(onPaper('pin'), header.customerPIN),
          ],
        },
        { stack: [dateAndClerk(paper)] },
      ],
      columnGap: 5,
      margin: [0, 0, 0, 10],
    },
    documentHeading(paperTitle(type), asReadableKey(header.acKey, user.companySettings)),
    takesIn(type) && table('reception', 'name', withoutNulls(workOrder.workReceptions)),
    table('materials', 'material', withoutNulls(workOrder.workMaterial)),
    table('services', 'description', withoutNulls(workOrder.workServices)),
    type.workOrderPrintSpecificationDuration &&
      work.length > 0 &&
      section('specification', workTable(work, formatDateTime, { withCodes: true })),
    takesIn(type) && table('reclamations', 'name', withoutNulls(workOrder.workReclamations)),
    signingBlock(paper),
  ]);
}

const section = (name: TextKey, table: Content): Content => [
  { text: onPaper(name), fontSize: 12, margin: [0, 5.67, 0, 11.34], outline: true },
  table,
];

/** At the right edge of the page. */
function signingBlock({ header, settings: { signature } }: WorkOrderOnPaper): Content {
  const [label, line] = [70, 100];
  const row = (name: string, above: Content): Content => ({
    columns: [
      { text: `${name}:`, width: label },
      { stack: [above, rule()], width: line, alignment: 'center' },
    ],
  });
  return {
    stack: [
      `${onPaper('accepted_by')}:`,
      row(onPaper('name_and_surname'), header.acContactPrsn3?.trim() || ' '),
      { text: ' ', margin: [0, 10, 0, 10] },
      row(onPaper('signature'), signature?.length ? { picture: signature, fit: [line, 100] } : ' '),
    ],
    margin: [contentWidth - label - line, signature?.length ? 20 : 60, 0, 0],
    unbreakable: true,
  };
}
