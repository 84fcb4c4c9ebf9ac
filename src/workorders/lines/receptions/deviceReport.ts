import { reportError } from '../../../reports/reports.ts';
import { handledMutation, handledQuery } from '../../../server/handled.ts';
import { loaded } from '../../../server/loaded.ts';
import { currentUser } from '../../../session/session.ts';
import { deleteForGood, getText, putText } from '../../../storage/drafts/keyValues.ts';
import { localData } from '../../../storage/localData.ts';
import { byKey } from '../../../text/texts.ts';
import { showInfo } from '../../../ui/dialogs/messages.tsx';
import { open, stayingHere } from '../../../ui/navigation.tsx';
import { settle } from '../../editor/exchange.ts';
import type { OpenWorkOrder } from '../../editor/openWorkOrder.ts';
import { GetTHeMoveItemFieldValueQuery, SetTHeMoveItemFieldValueMutation } from '../../lines.generated.ts';
import type { Reception } from '../reclaimable.ts';

/** The company's own form about a device. Its values are kept with the received device, and all of a work order's are signed together. */
export const reportName = '_workOrderItemGasConsumerReportData';

interface DevicePlace {
  acKey: string;
  anNo: number;
}

/** The place on the device where a report waits until the server has it. */
const waiting = ({ acKey, anNo }: DevicePlace) => ({ context: 'device_reports', key: `${acKey}-${anNo}` }) as const;

/** The report as it was last filled in, whether the server has it or not: the customer signs that one. */
export async function reportText(place: DevicePlace): Promise<string | null | undefined> {
  const unsent = await getText(localData().db, waiting(place));
  if (unsent) return unsent;
  const field = { ...place, fieldName: reportName };
  return (await handledQuery(GetTHeMoveItemFieldValueQuery, field)).tHeMoveItemFieldValue;
}

/** The technician fills in the company's own form about a device that the work order has. One that couldn't be sent is there the next time. */
export async function fillInReport(item: Reception, workOrder: OpenWorkOrder): Promise<void> {
  const user = currentUser();
  const { jsonSchema, uISchema } = user?.companySettings?.workOrderItemsAdditionalReportData ?? {};
  if (!jsonSchema || !uISchema) return;
  const isHere = stayingHere();
  const place = { acKey: item.acKey ?? '', anNo: item.anNo ?? 0 };
  const data = await reportText(place);
  if (!isHere()) return;
  const entered = await open('form', { jsonSchema, uISchema, data, context: { item, user, workOrder: workOrder.now().loadedWorkOrder } });
  if (!entered) return;
  const fieldValue = JSON.stringify(entered);
  const field = { ...place, fieldName: reportName, fieldValue };
  const isKept = await loaded(() => putText(localData().db, waiting(place), fieldValue).then(() => true));
  try {
    await settle(workOrder, () => handledMutation(SetTHeMoveItemFieldValueMutation, field, { allowRetry: true, mustBeDone: true }));
    await forgetReport(place);
  } catch {
    if (isKept) await showInfo(byKey('device_report_is_kept'));
  }
}

/** Another device may get the number of one that was deleted. */
export const forgetReport = (place: DevicePlace) => deleteForGood(localData().db, waiting(place)).catch(reportError);
