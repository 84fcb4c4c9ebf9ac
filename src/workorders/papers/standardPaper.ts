import type { A4Paper, Content } from '../../pdf/a4.ts';
import { filledRow, gap, inShares, labelledRow, rule } from '../../pdf/elements.ts';
import { onLetterhead } from '../../pdf/frame.ts';
import { documentHeading, linkedNames } from '../../pdf/sections.ts';
import { onPaper } from '../../printing/papers/onPaper.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { formatDate, formatDateTime } from '../../text/format.ts';
import { concat, truthy } from '../../text/strings.ts';
import type { TextKey } from '../../text/texts.ts';
import type { WorkOrderHeader } from '../editor/workOrder.ts';
import { countedTable, paperTitle, place, takesIn, type WorkOrderOnPaper, workTable } from './parts.ts';
import { isDrawing } from './signature.ts';

/** The work order as nearly all companies print it. */
export function standardPaper(paper: WorkOrderOnPaper): A4Paper {
  const { header, workOrder, settings } = paper;
  const { type, user } = settings;
  const [materials, services, work, claims] = [
    withoutNulls(workOrder.workMaterial),
    withoutNulls(workOrder.workServices),
    withoutNulls(workOrder.workSpec),
    withoutNulls(workOrder.workReclamations),
  ];
  const connection = user.companySettings?.connectionName?.toLowerCase() ?? '';
  const isLight = connection.includes('tarnik') && !connection.includes('vamo');
  return onLetterhead(
    settings,
    [
      parties(paper),
      gap(15),
      documentHeading(paperTitle(type), asReadableKey(header.acKey, user.companySettings), { isLight }),
      receptions(paper),
      gap(5),
      section('materials', materials.length > 0 && countedTable('material', materials, type)),
      section('services', services.length > 0 && countedTable('description', services, type)),
      section('specification', type.workOrderPrintSpecificationDuration && work.length > 0 && workTable(work, workTime)),
      section('reclamations', takesIn(type) && claims.length > 0 && countedTable('name', claims, type)),
      rule(),
      closing(paper),
    ],
    { withoutCompanyFoot: true },
  );
}

const section = (name: TextKey, table: Content): Content => table && [`${onPaper(name).toUpperCase()}:`, gap(2), table, gap(5)];

/** A whole day has no hours. */
const workTime = (value: string | null) => {
  const time = formatDateTime(value);
  return time.endsWith(' 00:00') ? formatDate(value) : time;
};

function parties({ header, workOrder, settings }: WorkOrderOnPaper): Content {
  const { type, user } = settings;
  const [issuer, recipient] = [header.acIssuer?.trim(), header.acPrsn3?.trim()];
  const contact = [header.acContactPrsn, header.acContactPrsn3].find(truthy);
  const [name1, name2] = linkedNames(type, onPaper);
  const workers = new Set(
    [user.pantheonUser?.pantheonAcWorker, ...withoutNulls(workOrder.workSpec).map(({ acWorker }) => acWorker)].flatMap(
      (worker) => worker?.trim() || [],
    ),
  );
  const isBearers = type.functionality === 'WORK_ORDERS_OPERATIVE' && truthy(header.acFieldSA);
  const columns: Content[] = [
    isBearers && filledRow(onPaper('bearer'), header.acFieldSA),
    [partyRows('customer', header), !!issuer && issuer === recipient && filledRow(onPaper('contact'), contact)],
    !!issuer &&
      !!recipient &&
      issuer !== recipient && [partyRows('receiver', header), filledRow(onPaper('contact_place_of_cost_short'), contact)],
    [
      filledRow(onPaper('date'), formatDate(header.adDate)),
      filledRow(name1, linked(header.acDoc1, header.adDateDoc1)),
      filledRow(name2, linked(header.acDoc2, header.adDateDoc2)),
      !!type.acFieldSFLabel && labelledRow(type.acFieldSFLabel, header.acFieldSF),
      [...workers].map((worker, index) => labelledRow(index ? '' : onPaper('repairmen'), worker)),
    ],
  ];
  return { columns: columns.filter(Boolean).map((column) => ({ stack: [column] })), columnGap: 10 };
}

const linked = (document: string | null, date: string | null) =>
  truthy(document) ? concat([document.trim(), date && `(${formatDate(date)})`]) : undefined;

const partyRows = (party: 'customer' | 'receiver', header: WorkOrderHeader): Content => [
  labelledRow(onPaper(party === 'customer' ? 'customer' : 'recipient'), header[`${party}Name`]?.replaceAll('*', '')),
  labelledRow(onPaper('address'), header[`${party}Address`]),
  labelledRow(onPaper('place'), place(header[`${party}Post`], header[`${party}PostName`])),
  labelledRow(onPaper('pin'), header[`${party}PIN`]),
];

/** Devices whose code begins with "U" are printed one by one. */
const hasOwnBlock = ({ acIdent }: { acIdent: string | null }) => !!acIdent?.startsWith('U');

/** Each device has a block of its own; what else was brought in is listed below. */
function receptions({ workOrder, settings }: WorkOrderOnPaper): Content {
  const received = withoutNulls(workOrder.workReceptions);
  const [devices, others] = [received.filter(hasOwnBlock), received.filter((line) => !hasOwnBlock(line))];
  const blocks = devices.map((device) => [
    described(device.acDescr?.trim() || 'Uređaj', device.acName),
    truthy(device.acSerialNo) && described(onPaper('serial_number'), device.acSerialNo),
    !!settings.type.showInventoryNumberOnWorkOrders &&
      truthy(device._VaInventoryNumber) &&
      described(onPaper('inventory_number'), device._VaInventoryNumber),
    truthy(device.acNote) && described(onPaper('found_state'), device.acNote),
  ]);
  const listed = others.length > 0 && others.map(({ acName, acNote }) => described(acName?.trim() || ' - ', acNote));
  return [...blocks, listed].filter(Boolean).flatMap((block, index) => (index ? [rule({ space: 5 }), block] : [block]));
}

const described = (label: string, text: string | null): Content => ({
  columns: [{ text: label, bold: true, width: 100 }, text?.trim() ?? ''],
  columnGap: 5,
});

function closing({ header, settings: { user, signature } }: WorkOrderOnPaper): Content {
  const drawn = isDrawing(signature);
  const signatory = [header.acContactPrsn3, header.acContactPrsn].find(truthy)?.trim() ?? '';
  const text = user.companySettings?.additionalBottomTextOnPrint;
  return {
    ...inShares(
      [5, [truthy(header.acNote) && `${onPaper('note')}: ${header.acNote.trim()}`, truthy(text) && [gap(10), text]]],
      [1, ''],
      [
        4,
        {
          table: {
            widths: [60, '*'],
            body: [
              [onPaper('user'), ''],
              [onPaper('name_and_surname'), { text: signatory, bold: true, alignment: 'center' }],
              ['', rule()],
              [
                { text: onPaper('signature'), margin: [0, drawn ? 45 : 25, 0, 0] },
                drawn
                  ? { picture: signature ?? [], fit: [100, 90], alignment: 'center', margin: [5, 5, 5, 5] }
                  : { ...rule(), margin: [0, 35, 0, 0] },
              ],
            ],
          },
        },
      ],
    ),
    margin: [0, drawn ? 20 : 40, 0, 0],
    unbreakable: true,
  };
}
