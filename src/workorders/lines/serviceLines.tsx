import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import type { GetWorkOrderQuery_workOrder_workServices, WorkOrderServiceSearchQuery_tHeSetItem } from '../../server/types.generated.ts';
import { startOfCompanyDay } from '../../text/companyDays.ts';
import { readDateTime } from '../../text/dates.ts';
import { formatNumber } from '../../text/format.ts';
import { isAlike } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { BigMaterialTextButton } from '../../ui/buttons.tsx';
import { open } from '../../ui/navigation.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { AddWorkOrderServiceMutation, DeleteWorkOrderServiceMutation } from '../lines.generated.ts';
import { QuantityField, WorkDescriptionField } from './lineFields.tsx';
import type { Details, FieldsProps, LineKind, LineSummary } from './lineKinds.ts';

type ServiceLine = GetWorkOrderQuery_workOrder_workServices;

interface ServiceEntry {
  service: Pick<WorkOrderServiceSearchQuery_tHeSetItem, 'acIdent' | 'acName' | 'acUm'>;
  quantity: string;
  note: string;
}

/** Services have the prices that hold for this customer on the day of the work order. */
function pickService({ now }: OpenWorkOrder) {
  const header = now().loadedWorkOrder?.workMove;
  return open('servicePicker', {
    subject: header?.acIssuer ?? header?.acPrsn3 ?? '',
    date: startOfCompanyDay(readDateTime(header?.adDate)),
  });
}

/** Services that were done. */
export const serviceLines: LineKind<ServiceLine, ServiceEntry> = {
  list: 'workServices',
  numberOf: ({ anNo }) => anNo,
  add: 'add_service',
  card: countedCard,
  overview: 'service_overview',
  details: (line) => [
    ['acIdent', line.acIdent],
    ['acName', line.acName],
    ['anQty', quantityWithUnit(line)],
    ['acUm', line.acUm],
    ['acNote', line.acNote],
  ],

  isScanned: true,
  async pick(workOrder, scanned) {
    const service = await pickService(workOrder);
    return service && { service, quantity: '1', note: scanned?.gtin ?? '' };
  },
  entryOf: ({ acIdent, acName, acUm, anQty, acNote }) => ({
    service: { acIdent, acName, acUm },
    quantity: exactQuantity(anQty),
    note: acNote ?? '',
  }),
  lineOf: ({ service, quantity, note }) => ({ ...service, acKey: null, acNote: note, anQty: toNumber(quantity) ?? 0, anNo: 0 }),
  title: () => 'adding_service',
  Fields: ServiceFields,
  async save(entry, { now }, line) {
    const { acKey } = now();
    const saved = serviceLines.lineOf(entry);
    const data = { acKey, acIdent: saved.acIdent, quantity: saved.anQty, note: saved.acNote, anNo: line?.anNo };
    const answer = await handledMutation(AddWorkOrderServiceMutation, { data }, changeToldByCaller);
    return { ...saved, acKey: acKey ?? null, anNo: answer.addWorkOrderService?.anNo ?? 0 };
  },
  cameOf: ({ acIdent, anQty }, { service, quantity }) => isAlike(acIdent, service.acIdent) && anQty === toNumber(quantity),

  deleteQuestion: 'delete_service_confirm',
  delete: ({ anNo }, acKey) => handledMutation(DeleteWorkOrderServiceMutation, { acKey, anNo }, changeToldByCaller),
};

interface CountedLine {
  anNo: number | null;
  acIdent: string | null;
  acName: string | null;
  acNote: string | null;
  anQty: number;
  acUm: string | null;
}

/** The card of a line that has an article and its quantity. */
export function countedCard({ anNo, acName, acIdent, acNote, ...line }: CountedLine): LineSummary {
  const name = acName ?? ' - ';
  const figures: Details = [
    ['code', acIdent],
    ['quantity', quantityWithUnit(line)],
  ];
  return { title: `${anNo}. ${name}`, name, figures, note: acNote?.trim() };
}

export const quantityWithUnit = ({ anQty, acUm }: { anQty: number; acUm: string | null }) =>
  formatNumber(anQty, { exact: true, suffix: acUm?.trim() });

/** As it stands in a field: with all its decimals, so that it goes back as it came. */
export const exactQuantity = (quantity: number) => formatNumber(quantity, { exact: true, withoutThousands: true });

function ServiceFields({ entry, change, workOrder }: FieldsProps<ServiceEntry>) {
  const { service, quantity, note } = entry;
  const chooseAnother = async () => {
    const service = await pickService(workOrder);
    if (service) change({ service });
  };
  return (
    <>
      <BigMaterialTextButton overline={byKey('service')} text={service.acName} data-testid="service-button" onClick={chooseAnother} />
      <SpacedHorizontalText label={byKey('code')} value={service.acIdent?.trim()} />
      <QuantityField value={quantity} unit={service.acUm?.trim()} onChange={(quantity) => change({ quantity })} />
      <WorkDescriptionField value={note} onChange={(note) => change({ note })} />
    </>
  );
}
