import { formDifferences } from '../../../pdf/forms/schema.ts';
import { reportError } from '../../../reports/reports.ts';
import { handledMutation, handledQuery, toldByCaller } from '../../../server/handled.ts';
import { loaded } from '../../../server/loaded.ts';
import { shortPatience } from '../../../server/silence.ts';
import { currentUser } from '../../../session/session.ts';
import { deleteForGood, getText, putText } from '../../../storage/drafts/keyValues.ts';
import { localData } from '../../../storage/localData.ts';
import { readJson } from '../../../text/json.ts';
import { isSameText } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { showInfo } from '../../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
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

/** A report that was filled in on this device. */
interface OwnReport {
  entered: string;
  /** What the server had when the form was opened. By another one there a colleague's is noticed. */
  before?: string;
  /** The device, since another one may get its number. */
  acIdent?: string | null;
}

const keepReport = (place: DevicePlace, own: OwnReport) => putText(localData().db, waiting(place), JSON.stringify([own]));

/** Earlier versions of the app kept nothing but the values, which are no list. */
function readReport(text: string): OwnReport {
  const stored = readJson(text);
  return Array.isArray(stored) ? stored[0] : { entered: text };
}

/** The values that count, and those that the server has. */
interface PresentReport {
  text: string;
  saved: string;
}

const placeOf = ({ acKey, anNo }: Reception): DevicePlace => ({ acKey: acKey ?? '', anNo: anNo ?? 0 });

/** The report on a device as it is by now, whether the server has it or not. Nothing when the user doesn't say which of two counts. */
export async function presentReport(item: Reception): Promise<PresentReport | undefined> {
  const place = placeOf(item);
  const text = await getText(localData().db, waiting(place));
  const own = text === undefined ? undefined : readReport(text);
  if (own && (own.acIdent === undefined || isSameText(own.acIdent, item.acIdent))) return choose(item, own);
  const saved = (await handledQuery(GetTHeMoveItemFieldValueQuery, { ...place, fieldName: reportName })).tHeMoveItemFieldValue ?? '';
  return { text: saved, saved };
}

/** Where a colleague has changed the server's report since the form was opened, the user reads what differs, and chooses. */
async function choose(item: Reception, own: OwnReport): Promise<PresentReport | undefined> {
  const { entered, before = '' } = own;
  const place = placeOf(item);
  const query = handledQuery(
    GetTHeMoveItemFieldValueQuery,
    { ...place, fieldName: reportName },
    { ...toldByCaller, patience: shortPatience },
  );
  const saved = await query.then(
    ({ tHeMoveItemFieldValue }) => tHeMoveItemFieldValue ?? '',
    () => before,
  );
  const company = currentUser()?.companySettings;
  const schema = readJson(company?.workOrderItemsAdditionalReportData?.jsonSchema) ?? {};
  const differences = (one: string, other: string) => formDifferences(schema, [readJson(one) ?? {}, readJson(other) ?? {}], company);
  const differing = differences(entered, saved);
  if (!differing.length || !differences(before, saved).length) return { text: entered, saved };
  const texts = [0, 1].map((version) => differing.map(({ title, texts }) => `${title}: ${texts[version]}`).join(' · '));
  const chosen = await showOptionPicker(
    byKey('which_report_counts', item.acName?.trim() ?? ''),
    [entered, saved],
    (report) => byKey(report === entered ? 'report_on_this_device' : 'report_of_colleague'),
    { mapToSubtitle: (report) => texts[report === entered ? 0 : 1] },
  );
  if (chosen === undefined) return;
  await (chosen === entered ? keepReport(place, { ...own, before: saved }) : forgetReport(place));
  return { text: chosen, saved };
}

/** The technician fills in the company's own form about a device that the work order has. One that couldn't be sent is there the next time. */
export async function fillInReport(item: Reception, workOrder: OpenWorkOrder): Promise<void> {
  const user = currentUser();
  const { jsonSchema, uISchema } = user?.companySettings?.workOrderItemsAdditionalReportData ?? {};
  if (!jsonSchema || !uISchema) return;
  const isHere = stayingHere();
  const present = await presentReport(item);
  if (!present || !isHere()) return;
  const context = { item, user, workOrder: workOrder.now().loadedWorkOrder };
  const values = await open('form', { jsonSchema, uISchema, data: present.text, context });
  if (!values) return;
  const place = placeOf(item);
  const own = { entered: JSON.stringify(values), before: present.saved, acIdent: item.acIdent };
  const isKept = await loaded(() => keepReport(place, own).then(() => true));
  const chosen = await choose(item, own);
  if (chosen && chosen.text !== own.entered) return;
  const isSent = !!chosen && (await settle(workOrder, () => sendReport(place, own.entered)));
  if (!isSent && isKept) await showInfo(byKey('device_report_is_kept'));
}

async function sendReport(place: DevicePlace, fieldValue: string): Promise<boolean> {
  const field = { ...place, fieldName: reportName, fieldValue };
  try {
    await handledMutation(SetTHeMoveItemFieldValueMutation, field, { allowRetry: true, mustBeDone: true });
  } catch {
    return false;
  }
  await forgetReport(place);
  return true;
}

/** Another device may get the number of one that was deleted. */
export const forgetReport = (place: DevicePlace) => deleteForGood(localData().db, waiting(place)).catch(reportError);
