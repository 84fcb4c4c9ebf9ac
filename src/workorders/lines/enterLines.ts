import { type SentForm, sendEntered, settleChange, settleForm } from '../../offline/lostAnswers/sentForms.ts';
import { reportError } from '../../reports/reports.ts';
import type { Barcode } from '../../scanning/codes/barcode.ts';
import { loadedHere } from '../../server/loaded.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { sendChange, settle, tellFailedChange, tryToReload } from '../editor/exchange.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import { checkOpen, checkStillOpen } from '../editor/rights.ts';
import type { OpenLine } from '../editor/unsaved.ts';
import type { WorkOrder } from '../editor/workOrder.ts';
import { enteredLines, hasWordsOf, replacedWords } from './enteredLines.ts';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';
import { hasIdentityOf, lineLike, withLine, withoutLine } from './merging.ts';

/** The user adds a line, or several, one after the other. One who has left while a phone made a photo smaller gets no form for it. */
export async function addLines(workOrder: OpenWorkOrder, kind: AnyLineKind, scanned?: Barcode): Promise<void> {
  await enterNext(workOrder, kind, await loadedHere(() => kind.pick(workOrder, scanned)));
}

export const changeLine = (workOrder: OpenWorkOrder, kind: AnyLineKind, line: AnyLine) =>
  enterNext(workOrder, kind, kind.entryOf(line), { line });

type Begun = Partial<Pick<OpenLine, 'line' | 'changes' | 'sending'>>;

async function enterNext(workOrder: OpenWorkOrder, kind: AnyLineKind, first: object | undefined, begun?: Begun): Promise<void> {
  let [start, more] = [first, begun];
  while (start) {
    const last = await open('workOrderLine', { workOrder, kind, start, ...more });
    if (!last) return;
    more = undefined;
    start = await loadedHere(() => (kind.pickNext ? kind.pickNext(workOrder, last) : kind.pick(workOrder)));
  }
}

/** The form opens again as it was when the app ended. */
export const goOnWithLine = (workOrder: OpenWorkOrder, kind: AnyLineKind, openLine: OpenLine) =>
  enterNext(workOrder, kind, openLine.start, openLine);

/** A line that stands before the user, in a form or in the list. */
interface SeenLine {
  kind: AnyLineKind;
  /** The one that is changed or deleted; none is a new one. */
  line?: AnyLine;
  /** What its form has sent so far. */
  sending?: SentForm<object>;
}

interface EditedLine extends SeenLine {
  sending: SentForm<object>;
  /** The entries with which the form began, and those that the user has changed. */
  start: object;
  changes: object;
}

/** Answers the line as it is saved; nothing when it isn't, and the user knows why. */
export async function saveWorkOrderLine(workOrder: OpenWorkOrder, edited: EditedLine): Promise<AnyLine | undefined> {
  const { kind, sending, start, changes } = edited;
  const line = edited.line ?? sending.there;
  const place = await (line ? findLine(workOrder, { ...edited, line }) : findPlace(workOrder, edited));
  if (!place) return;
  const { there } = place;
  // Fields that the user left alone are sent as the server has them by now, so that no colleague's change is undone.
  const entry = { ...(there ? kind.entryOf(there) : start), ...changes };
  const saved = await sendChange(workOrder, () =>
    sendEntered(enteredLines(workOrder, kind), sending, entry, async () => {
      // The app may end before the answer comes.
      workOrder.unsaved.writeSoon();
      await workOrder.unsaved.finish().catch(reportError);
      return kind.save(entry, workOrder, there);
    }),
  );
  // What is known of the try by now outlives the app too.
  if (!saved) return void workOrder.unsaved.writeSoon();
  workOrder.change(({ loadedWorkOrder }) => ({ loadedWorkOrder: loadedWorkOrder && withLine(loadedWorkOrder, saved, kind) }));
  return saved;
}

type Place = { there?: AnyLine } | undefined;

/** The line that a lost try of the form has made, or none yet. */
async function findPlace(workOrder: OpenWorkOrder, { kind, sending }: EditedLine): Promise<Place> {
  const place = await settleForm(enteredLines(workOrder, kind), sending);
  return place && (await checkOpen(workOrder)) ? place : undefined;
}

/** The line that is changed, as the work order has it by now. */
async function findLine(workOrder: OpenWorkOrder, edited: EditedLine & { line: AnyLine }): Promise<Place> {
  const { kind, sending } = edited;
  const findPresent = follow(edited);
  if (!(await checkStillOpen(workOrder))) return;
  const there = await findPresent(workOrder);
  if (!there) return void (await showError(byKey('line_was_deleted')));
  const last = sending.tries.at(-1);
  const isDone = !last || ((await kind.cameOf(there, last)) && hasWordsOf(kind.entryOf(there), last));
  return (await settleChange(sending, isDone)) && (await mayReplaceColleagues(there, edited, workOrder)) ? { there } : undefined;
}

/** Before the user's entries take the place of what a colleague has written into the line since, the user reads that. */
async function mayReplaceColleagues(there: AnyLine, edited: EditedLine & { line: AnyLine }, workOrder: OpenWorkOrder): Promise<boolean> {
  const { kind, line, sending, changes } = edited;
  const theirs =
    !sending.tries.length && isFilledIn(there, edited)
      ? enteredLines(workOrder, kind).describe(there).text
      : replacedWords(changes, kind.entryOf(there), [kind.entryOf(line), ...sending.tries]);
  return !theirs || !!(await confirm(byKey('replace_colleagues_entries', theirs)));
}

/** Somebody has entered something into a line that was empty. */
const isFilledIn = (present: AnyLine, { kind, line }: SeenLine & { line: AnyLine }) =>
  !!kind.card(line).isEmpty && !kind.card(present).isEmpty;

/**
 * Remembers the line as the user sees it now; the answer finds it again after the work order was loaded. The ERP may have deleted it and given its
 * number to another one: then there is none, unless the user's own lost try has made it another one.
 */
function follow({ kind, line, sending }: SeenLine & { line: AnyLine }): (workOrder: OpenWorkOrder) => Promise<AnyLine | undefined> {
  const isStill = kind.recognize?.(line) ?? ((present: AnyLine) => hasIdentityOf(line, present));
  return async ({ now }) => {
    const present = lineLike(line, now().loadedWorkOrder, kind);
    if (!present || (await isStill(present))) return present;
    const isOwn = await Promise.all((sending?.tries ?? []).map((entry) => kind.cameOf(present, entry)));
    return isOwn.includes(true) ? present : undefined;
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
        if (!(await tryToReload(workOrder)) || (await findPresent(workOrder))) return tellFailedChange(failure).then(() => false);
      }
    }
    await kind.forget?.(line, acKey);
    return true;
  });
}

/** Nobody deletes what a colleague has just entered. */
const whyNotDeleted = (present: AnyLine, seen: SeenLine & { line: AnyLine }, workOrder: WorkOrder): TextKey | undefined =>
  isFilledIn(present, seen) ? 'line_was_filled_in' : seen.kind.refusal?.(present, workOrder);
