import type { A4Paper, Content, PdfSettings } from '../../pdf/a4.ts';
import { filledRow, gap, inShares, lineTable, rule, small } from '../../pdf/elements.ts';
import { onLetterhead } from '../../pdf/frame.ts';
import { bottomText, documentHeading, signatures } from '../../pdf/sections.ts';
import { onPaper } from '../../printing/papers/onPaper.ts';
import { asAcKey } from '../../text/documentKey.ts';
import { formatDate, formatNumber } from '../../text/format.ts';
import type { TextKey } from '../../text/texts.ts';
import { present, type WorkOrder } from '../editor/workOrder.ts';

interface Line {
  acIdent: string | null;
  acName: string | null;
  acNote: string | null;
  acUm: string | null;
  anQty: number;
}

/** The work order as the customer signs it. */
export function workOrderPaper({ workMove: header, ...lists }: WorkOrder, settings: PdfSettings): A4Paper {
  return onLetterhead(settings, [
    inShares(
      [
        1,
        [
          filledRow(onPaper('recipient'), header?.receiverName ?? header?.acPrsn3),
          filledRow(onPaper('customer'), header?.customerName ?? header?.acIssuer),
        ],
      ],
      [1, [filledRow(onPaper('date'), formatDate(header?.adDate)), filledRow(onPaper('contact_place_of_cost'), header?.acContactPrsn)]],
    ),
    gap(5),
    documentHeading(onPaper('work_order'), asAcKey(header?.acKey, settings.user.companySettings)),
    section('reception_singular', present(lists.workReceptions)),
    section('services', present(lists.workServices)),
    section('materials', present(lists.workMaterial)),
    section('reclamations', present(lists.workReclamations)),
    rule({ space: 0.5 }),
    !!header?.acNote?.trim() && small(header.acNote.trim()),
    signatures(settings),
    bottomText(settings),
  ]);
}

const section = (title: TextKey, lines: readonly Line[]): Content =>
  lines.length > 0 && [
    gap(5),
    lineTable(
      [
        { title: onPaper('code'), width: 80, cell: ({ acIdent }) => acIdent?.trim() },
        { title: onPaper(title), cell: ({ acName, acNote }) => [acName?.trim(), !!acNote?.trim() && small(acNote.trim())] },
        { title: onPaper('quantity'), width: 80, align: 'right', cell: ({ anQty, acUm }) => formatNumber(anQty, { suffix: acUm?.trim() }) },
      ],
      lines,
    ),
  ];
