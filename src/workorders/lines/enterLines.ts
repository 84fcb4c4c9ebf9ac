import type { Barcode } from '../../scanning/codes/barcode.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { lookAgain, sendChange, settle, tellFailedChange } from '../editor/exchange.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { checkStillOpen } from '../editor/rights.ts';
import type { WorkOrder } from '../editor/workOrder.ts';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';
import { cameOfOne, hasIdentityOf, lineLike, lineThatCameOf, type UnconfirmedLine, withLine, withoutLine } from './merging.ts';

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

/** A line that stands before the user, in a form or in the list. */
interface SeenLine {
  kind: AnyLineKind;
  /** The one that is changed or deleted; none is a new one. */
  line?: AnyLine;
  unconfirmed?: UnconfirmedLine;
}

interface EditedLine extends SeenLine {
  /** The entries with which the form began, and those that the user has changed. */
  start: object;
  changes: object;
}

/** Answers the line as it is saved; nothing when it isn't, and the user knows why. */
export async function saveWorkOrderLine(workOrder: OpenWorkOrder, edited: EditedLine): Promise<AnyLine | undefined> {
  const { kind, line, unconfirmed, start, changes } = edited;
  const findPresent = follow(edited);
  if ((line || unconfirmed) && !(await checkStillOpen(workOrder))) return;
  const present = await findPresent(workOrder);
  if (line && !present) return void (await showError(byKey('line_was_deleted')));
  // Fields that the user left alone are sent as the server has them by now, so that no colleague's change is undone.
  const entry = { ...(present ? kind.entryOf(present) : start), ...changes };
  const saved = await sendChange(workOrder, () => kind.save(entry, workOrder, present));
  if (!saved) return;
  workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withLine(loadedWorkOrder, saved, kind) }));
  return saved;
}

/**
 * Remembers the line as the user sees it now; the answer finds it again after the work order was loaded. The ERP may have deleted it and given its
 * number to another one: then there is none, unless the user's own lost try has made it another one.
 */
function follow({ kind, line, unconfirmed }: SeenLine): (workOrder: OpenWorkOrder) => Promise<AnyLine | undefined> {
  const isStill = line && (kind.recognize?.(line) ?? ((present: AnyLine) => hasIdentityOf(line, present)));
  return async ({ now }) => {
    const { loadedWorkOrder } = now();
    if (!isStill) return unconfirmed && lineThatCameOf(unconfirmed, loadedWorkOrder, kind);
    const present = lineLike(line, loadedWorkOrder, kind);
    if (present && ((await isStill(present)) || (await cameOfOne(present, unconfirmed?.entries ?? [], kind)))) return present;
  };
}

/** Deletes a line. False: it is still there, and the user knows why. */
export async function deleteLine(workOrder: OpenWorkOrder, seen: SeenLine & { line: AnyLine }): Promise<boolean> {
  const { kind, line } = seen;
  const findPresent = follow(seen);
  return settle(workOrder, async () => {
    if (!(await checkStillOpen(workOrder))) return false;
    const { loadedWorkOrder, acKey = '' } = workOrder.now();
    const present = await findPresent(workOrder);
    const refusal = present && loadedWorkOrder && whyNotDeleted(present, seen, loadedWorkOrder);
    if (refusal) {
      await showError(byKey(refusal));
      return false;
    }
    if (present) {
      try {
        await kind.delete(present, acKey);
        workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withoutLine(loadedWorkOrder, present, kind) }));
      } catch (failure) {
        // It may be gone all the same: the answer got lost, or a colleague was quicker.
        if (!(await lookAgain(workOrder)) || (await findPresent(workOrder))) return tellFailedChange(failure).then(() => false);
      }
    }
    await kind.forget?.(line, acKey);
    return true;
  });
}

/** Nobody deletes what a colleague has just entered into a line that was empty. */
function whyNotDeleted(present: AnyLine, { kind, line }: SeenLine & { line: AnyLine }, workOrder: WorkOrder): TextKey | undefined {
  const isFilledIn = kind.card(line).isEmpty && !kind.card(present).isEmpty;
  return isFilledIn ? 'line_was_filled_in' : kind.refusal?.(present, workOrder);
}
