import { reportError } from '../../../reports/reports.ts';
import { handledMutation, handledQuery } from '../../../server/handled.ts';
import { currentUser } from '../../../session/session.ts';
import { deleteForGood, getText, putText } from '../../../storage/keyValues.ts';
import { localData } from '../../../storage/localData.ts';
import { byKey } from '../../../text/texts.ts';
import { showInfo } from '../../../ui/dialogs/messages.tsx';
import { open, stayingHere } from '../../../ui/navigation.tsx';
import type { WorkOrder } from '../../editor/workOrder.ts';
import { GetTHeMoveItemFieldValueQuery, SetTHeMoveItemFieldValueMutation } from '../../lines.generated.ts';
import { reportName } from '../../papers/reports.ts';
import type { Reception } from '../reclaimable.ts';

interface DevicePlace {
  acKey: string;
  anNo: number;
}

/** Where a report waits on the device while the server doesn't have it. */
const waiting = ({ acKey, anNo }: DevicePlace) => ({ context: 'device_reports', key: `${acKey}-${anNo}` }) as const;

/** The technician fills in the company's own form about a device that the work order has. One that couldn't be sent is there the next time. */
export async function fillInReport(item: Reception, workOrder: WorkOrder | undefined): Promise<void> {
  const user = currentUser();
  const { jsonSchema, uISchema } = user?.companySettings?.workOrderItemsAdditionalReportData ?? {};
  if (!jsonSchema || !uISchema) return;
  const isHere = stayingHere();
  const { db } = localData();
  const place = { acKey: item.acKey ?? '', anNo: item.anNo ?? 0 };
  const field = { ...place, fieldName: reportName };
  const unsent = await getText(db, waiting(place));
  const data = unsent ?? (await handledQuery(GetTHeMoveItemFieldValueQuery, field, { fetchPolicy: 'network-only' })).tHeMoveItemFieldValue;
  if (!isHere()) return;
  const entered = await open('form', { jsonSchema, uISchema, data, context: { item, user, workOrder } });
  if (!entered) return;
  const fieldValue = JSON.stringify(entered);
  await putText(db, waiting(place), fieldValue).catch(reportError);
  try {
    await handledMutation(SetTHeMoveItemFieldValueMutation, { ...field, fieldValue }, { allowRetry: true, mustBeDone: true });
    await forgetReport(place);
  } catch {
    await showInfo(byKey('device_report_is_kept'));
  }
}

/** Another device may get the number of one that was deleted. */
export const forgetReport = (place: DevicePlace) => deleteForGood(localData().db, waiting(place)).catch(reportError);
