import { beginForm, type SentForm, sendEntered, settleForm } from '../../offline/lostAnswers/sentForms.ts';
import { changeToldByCaller, handledMutation } from '../../server/handled.ts';
import type { SubmittingWorkOrderMaterialViewModelInput } from '../../server/types.generated.ts';
import { byKey } from '../../text/texts.ts';
import { showActions } from '../../ui/actions.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { sendChange } from '../editor/exchange.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { AddWorkOrderReclamationMutation, DeleteWorkOrderReclamationMutation } from '../lines.generated.ts';
import { enteredLines } from './enteredLines.ts';
import type { AnyLineKind } from './lineKinds.ts';
import { withLine } from './merging.ts';
import { reclaimable } from './reclaimable.ts';
import { serviceLines } from './serviceLines.tsx';

/** Claims of the customer: a service, entered like one that was done, or a device that they have brought. */
export const reclamationLines: typeof serviceLines = {
  ...serviceLines,
  list: 'workReclamations',
  add: 'add_reclamation',
  overview: 'reclamation_overview',
  details: (line) => serviceLines.details(line).filter(([label]) => label !== 'acUm'),
  isScanned: false,

  pick(workOrder) {
    const { loadedWorkOrder } = workOrder.now();
    const pickService = () => serviceLines.pick(workOrder);
    if (!loadedWorkOrder || !reclaimable(loadedWorkOrder).length) return pickService();
    return showActions(byKey('choose'), [
      { id: 'add_service', run: pickService },
      { id: 'add_article', run: () => reclaimDevice(workOrder) },
    ]);
  },
  pickNext: (workOrder) => serviceLines.pick(workOrder),

  async save(entry, { now }, line) {
    const { acKey } = now();
    const saved = serviceLines.lineOf(entry);
    const { acIdent, acName, anQty: quantity, acNote: note } = saved;
    return { ...saved, acKey: acKey ?? null, anNo: await send({ acKey, acIdent, acName, quantity, note, anNo: line?.anNo }) };
  },
  delete: ({ anNo }, acKey) => handledMutation(DeleteWorkOrderReclamationMutation, { acKey, anNo }, changeToldByCaller),
};

/** Answers the number that the line has on the work order. */
async function send(data: SubmittingWorkOrderMaterialViewModelInput): Promise<number> {
  const answer = await handledMutation(AddWorkOrderReclamationMutation, { data }, changeToldByCaller);
  return answer.addWorkOrderReclamation?.anNo ?? 0;
}

/** What was sent of each device: a second tap finds the claim whose answer got lost. */
const claims = new Map<string, SentForm<object>>();

/** One piece at once, without a form. */
async function reclaimDevice(workOrder: OpenWorkOrder): Promise<undefined> {
  const { loadedWorkOrder } = workOrder.now();
  const devices = loadedWorkOrder ? reclaimable(loadedWorkOrder) : [];
  const device = devices.length > 1 ? await showOptionPicker(byKey('choose_article'), devices, ({ acName }) => acName) : devices[0];
  if (!device) return;
  const { acKey, acIdent, acSerialNo, acName, acUm } = device;
  const acNote = device.acNote?.trim() ?? null;
  const id = `${acKey} ${device.anNo}`;
  const sending = claims.get(id) ?? beginForm<object>();
  claims.set(id, sending);
  const kind = reclamationLines as AnyLineKind;
  const lines = enteredLines(workOrder, kind);
  const place = await settleForm(lines, sending);
  if (!place || place.there) return;
  const entry = { service: { acIdent, acName, acUm }, quantity: '1', note: acNote ?? '' };
  const claim = () => send({ acKey, acIdent, acSerialNo, note: acNote, quantity: 1 });
  const anNo = await sendChange(workOrder, () => sendEntered(lines, sending, entry, claim));
  if (anNo === undefined) return;
  const line = { acKey, acIdent, acName, acNote, acUm, anNo, anQty: 1 };
  workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withLine(loadedWorkOrder, line, kind) }));
}
