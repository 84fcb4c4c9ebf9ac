import type { Barcode } from '../../scanning/codes/barcode.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { lookAgain, sendChange, settle, tellFailedChange } from '../editor/exchange.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { checkStillOpen } from '../editor/rights.ts';
import type { WorkOrder } from '../editor/workOrder.ts';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';
import { lineLike, lineThatCameOf, type UnconfirmedLine, withLine, withoutLine } from './merging.ts';

/** The user adds a line, or several, one after the other. */
export async function addLines(workOrder: OpenWorkOrder, kind: AnyLineKind, scanned?: Barcode): Promise<void> {
  await enterNext(workOrder, kind, await kind.pick(workOrder, scanned));
}

export const changeLine = (workOrder: OpenWorkOrder, kind: AnyLineKind, line: AnyLine) =>
  enterNext(workOrder, kind, kind.entryOf(line), line);

async function enterNext(workOrder: OpenWorkOrder, kind: AnyLineKind, first: object | undefined, changed?: AnyLine): Promise<void> {
  let [start, line] = [first, changed];
  while (start) {
    const last = await open('workOrderLine', { workOrder, kind, line, start });
    if (!last) return;
    line = undefined;
    start = await (kind.pickNext ? kind.pickNext(workOrder, last) : kind.pick(workOrder));
  }
}

interface EditedLine {
  kind: AnyLineKind;
  /** The one that is changed. */
  line?: AnyLine;
  unconfirmed?: UnconfirmedLine;
  /** The entries with which the form began, and those that the user has changed. */
  start: object;
  changes: object;
}

/** Answers the line as it is saved; nothing when it isn't, and the user knows why. */
export async function saveWorkOrderLine(workOrder: OpenWorkOrder, edited: EditedLine): Promise<AnyLine | undefined> {
  const { kind, line, unconfirmed, start, changes } = edited;
  if ((line || unconfirmed) && !(await checkStillOpen(workOrder))) return;
  const present = await presentLine(workOrder.now().loadedWorkOrder, edited);
  if (line && !present) return void (await showError(byKey('line_was_deleted')));
  // Fields that the user left alone are sent as the server has them by now, so that no colleague's change is undone.
  const entry = { ...(present ? kind.entryOf(present) : start), ...changes };
  const saved = await sendChange(workOrder, () => kind.save(entry, workOrder, present));
  if (!saved) return;
  workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withLine(loadedWorkOrder, saved, kind) }));
  return saved;
}

async function presentLine(workOrder: WorkOrder | undefined, { kind, line, unconfirmed }: EditedLine): Promise<AnyLine | undefined> {
  if (line) return lineLike(line, workOrder, kind);
  return unconfirmed && lineThatCameOf(unconfirmed, workOrder, kind);
}

/** Deletes a line. False: it is still there, and the user knows why. */
export async function deleteLine(workOrder: OpenWorkOrder, kind: AnyLineKind, line: AnyLine): Promise<boolean> {
  const { loadedWorkOrder, acKey = '' } = workOrder.now();
  const refusal = loadedWorkOrder && kind.refusal?.(line, loadedWorkOrder);
  if (refusal) return showError(byKey(refusal)).then(() => false);
  return settle(workOrder, async () => {
    try {
      await kind.delete(line, acKey);
    } catch (failure) {
      // It may be gone all the same: the answer got lost, or a colleague was quicker.
      if (!(await lookAgain(workOrder)) || lineLike(line, workOrder.now().loadedWorkOrder, kind))
        return tellFailedChange(failure).then(() => false);
    }
    await kind.forget?.(line, acKey);
    workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withoutLine(loadedWorkOrder, line, kind) }));
    return true;
  });
}
