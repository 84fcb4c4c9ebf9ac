import { formatQuantity } from '../../documents/formatQuantity.ts';
import type { Content, PdfSettings } from '../../pdf/a4.ts';
import { type Column, filledRow, lineTable } from '../../pdf/elements.ts';
import { onPaper } from '../../printing/papers/onPaper.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatDate, formatNumber } from '../../text/format.ts';
import { concat } from '../../text/strings.ts';
import type { TextKey } from '../../text/texts.ts';
import type { WorkOrder, WorkOrderHeader } from '../editor/workOrder.ts';

// Parts that both papers of a work order share. They are in Croatian: it is an order between two firms, who read that.

/** How it is printed: a layout says which columns and parts it has. */
export interface WorkOrderOnPaper {
  header: WorkOrderHeader;
  workOrder: WorkOrder;
  settings: PdfSettings;
}

export const paperTitle = ({ printDocumentTitleOverride }: DocumentType) => printDocumentTitleOverride?.trim() || onPaper('work_order');

/** Devices are taken in with work orders of these types. Claims are printed on no others. */
export const takesIn = ({ functionality }: DocumentType) =>
  functionality === 'WORK_ORDERS_RECEPTION' || functionality === 'BASE_WORK_ORDERS';

export const place = (post: string | null, name: string | null) => concat([post?.trim(), name?.trim()]) ?? '';

/** The clerk's row names the user who prints it, the other one the user who has made the work order. */
export function dateAndClerk({ header, settings }: WorkOrderOnPaper): Content {
  const clerk = concat([header.anClerkAcName?.trim(), header.anClerkAcSurname?.trim()]);
  return [
    filledRow(onPaper('date'), formatDate(header.adDate)),
    filledRow(onPaper('contact_place_of_cost_short'), header.acContactPrsn),
    !!clerk && filledRow(onPaper('clerk'), settings.user.pantheonUser?.pantheonAcWorker),
    filledRow(onPaper('repairman'), clerk),
    filledRow(onPaper('note'), header.acNote),
  ];
}

interface Line {
  acIdent: string | null;
  acName: string | null;
}

interface CountedLine extends Line {
  acNote: string | null;
  acUm: string | null;
  anQty: number | null;
}

interface WorkLine extends Line {
  _AcNote2: string | null;
  adWorkStart: string | null;
  adWorkEnd: string | null;
  anWork: number | null;
}

interface TableLook {
  withCodes?: boolean;
}

const nameAndNote = (name: string | null, note: string | null): Content => [
  name?.trim(),
  !!note?.trim() && { text: note.trim(), fontSize: 7 },
];

const leading = <Of extends Line>(heading: TextKey, note: (line: Of) => string | null, { withCodes }: TableLook): Column<Of>[] => [
  { title: onPaper('row_nr_short'), width: 40, cell: (_, index) => `${index + 1}.` },
  { title: onPaper(heading), cell: (line) => nameAndNote(line.acName, note(line)) },
  ...(withCodes ? [{ title: onPaper('code'), width: 60, cell: ({ acIdent }: Of) => acIdent?.trim(), breaksWords: true }] : []),
];

/** Articles with their quantities: used, done or brought in. `heading` stands above the names. */
export const countedTable = (heading: TextKey, lines: readonly CountedLine[], type: DocumentType, look: TableLook = {}) =>
  lineTable<CountedLine>(
    [
      ...leading<CountedLine>(heading, ({ acNote }) => acNote, look),
      { title: onPaper('quantity'), width: 60, cell: ({ anQty }) => formatQuantity(anQty, type) },
      { title: onPaper('unit_of_measure_short'), width: 60, cell: ({ acUm }) => acUm?.trim() },
    ],
    lines,
  );

/** The work of each worker, with its hours. A time that nobody entered stays empty: the customer signs this. */
export const workTable = (lines: readonly WorkLine[], time: (value: string | null) => string, look: TableLook = {}) =>
  lineTable<WorkLine>(
    [
      ...leading<WorkLine>('name', ({ _AcNote2: note }) => note, look),
      { title: onPaper('genitive_from_capitalized'), width: 80, cell: ({ adWorkStart }) => time(adWorkStart) },
      { title: onPaper('genitive_to_capitalized'), width: 80, cell: ({ adWorkEnd }) => time(adWorkEnd) },
      { title: onPaper('hours'), width: 80, cell: ({ anWork }) => formatNumber(anWork ?? 0, { decimalDigits: 3 }) },
    ],
    lines,
  );
