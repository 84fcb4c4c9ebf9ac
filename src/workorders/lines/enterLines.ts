import type { Barcode } from '../../scanning/codes/barcode.ts';
import { loaded } from '../../server/loaded.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { reload, sendChange } from '../editor/exchange.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';
import { lineLike, withLine, withoutLine } from './merging.ts';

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
  /** What the form began with, and what the user has changed of it. */
  start: object;
  changes: object;
}

/** Answers the line as it is saved; nothing when it isn't, and the user knows why. */
export async function saveLine(workOrder: OpenWorkOrder, { kind, line, start, changes }: EditedLine): Promise<AnyLine | undefined> {
  const present = line && (await presentLine(workOrder, kind, line));
  if (line && !present) return;
  // What the user didn't touch stays as a colleague may have changed it meanwhile.
  const entry = { ...(present ? kind.entryOf(present) : start), ...changes };
  const saved = await sendChange(workOrder, () => kind.save(entry, workOrder, present));
  if (!saved) return;
  workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withLine(loadedWorkOrder, saved, kind) }));
  return saved;
}

async function presentLine(workOrder: OpenWorkOrder, kind: AnyLineKind, line: AnyLine): Promise<AnyLine | undefined> {
  const header = await loaded(() => reload(workOrder));
  if (!header) return;
  const present = lineLike(line, workOrder.state.loadedWorkOrder, kind);
  if (present && !header.adFieldDA) return present;
  await showError(byKey(header.adFieldDA ? 'work_order_has_ended' : 'line_was_deleted'));
}

/** False: it is still there, and the user knows why. */
export async function deleteLine(workOrder: OpenWorkOrder, kind: AnyLineKind, line: AnyLine): Promise<boolean> {
  const { loadedWorkOrder, acKey } = workOrder.state;
  const refusal = loadedWorkOrder && kind.refusal?.(line, loadedWorkOrder);
  if (refusal) return showError(byKey(refusal)).then(() => false);
  if (!(await sendChange(workOrder, () => kind.delete(line, acKey ?? '')))) return false;
  workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withoutLine(loadedWorkOrder, line, kind) }));
  return true;
}
