import { triedAtAfter } from '../../offline/lostAnswers/tries.ts';
import { reportError } from '../../reports/reports.ts';
import { FailedAnswer, isSilence, StaleAnswer } from '../../server/failure.ts';
import { handledQuery, type QueryOptions, toldByCaller, unnoticed } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { shortPatience } from '../../server/silence.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { withOverlay } from '../../ui/overlay.ts';
import { missingSinceStart, unsavedEntries } from '../header/header.ts';
import { withTicks, workersWithWork } from '../header/workers.ts';
import { doubtStoredImage } from '../lines/images/storedImages.ts';
import { GetWorkOrderQuery } from '../workOrder.generated.ts';
import type { OpenWorkOrder } from './openWorkOrder.ts';
import { forgetToConclude } from './toConclude.ts';
import { type WorkOrderHeader, workersOf } from './workOrder.ts';

/** Starts or ends the work order, or saves something in it: until that is decided, the user can leave neither it nor the form of a line. */
export async function settle<T>(workOrder: OpenWorkOrder, work: () => Promise<T>): Promise<T> {
  workOrder.change(({ settling = 0 }) => ({ settling: settling + 1 }));
  try {
    return await withOverlay(work);
  } finally {
    workOrder.change(({ settling = 1 }) => ({ settling: settling - 1 }));
  }
}

/** Asks the server, and notes whether it was silent: who wanted to start or end the work order then is reminded of it. */
export async function reach<T>({ fillIn }: OpenWorkOrder, ask: () => Promise<T>): Promise<T> {
  try {
    const answer = await ask();
    fillIn({ isUnreached: undefined });
    return answer;
  } catch (failure) {
    fillIn({ isUnreached: isSilence(failure) && !(failure instanceof StaleAnswer) });
    throw failure;
  }
}

/** The server has no such work order: somebody has deleted it. */
export class WorkOrderGone extends FailedAnswer {
  constructor() {
    super([{ message: byKey('work_order_not_found') }]);
  }
}

/** Loads the work order as it is by now. What was typed into its header and isn't saved stays. */
export async function reload(workOrder: OpenWorkOrder, options: QueryOptions = {}): Promise<WorkOrderHeader> {
  const { acKey = '' } = workOrder.now();
  const { workOrder: loadedWorkOrder } = await reach(workOrder, () =>
    handledQuery(GetWorkOrderQuery, { acKey }, { ...toldByCaller, ...options }),
  );
  const header = loadedWorkOrder?.workMove;
  if (!header || header.adFieldDA) await forgetToConclude(workOrder);
  if (!header) throw new WorkOrderGone();
  workOrder.change((state) => {
    const { loadedWorkOrder: before } = state;
    // What the user has changed back doesn't undo what a colleague has entered there since.
    const edited = before ? unsavedEntries(state.edited, before) : missingSinceStart(state, loadedWorkOrder);
    // Workers who have entered work meanwhile stay, also when the user has just left them out.
    const chosen = edited.otherAcWorkers && [...edited.otherAcWorkers, ...workersWithWork(loadedWorkOrder)];
    // The start has settled the workers, and the server may have added the one who started it. Later, colleagues may have added some.
    const otherAcWorkers = before && chosen && withTicks(workersOf(loadedWorkOrder), { from: workersOf(before), chosen });
    return { loadedWorkOrder, mayBeOld: undefined, edited: unsavedEntries({ ...edited, otherAcWorkers }, loadedWorkOrder) };
  });
  return header;
}

/** The same for a user who wants to see it. The ERP may have given the number of a deleted picture to a new one, so these are loaded anew too. */
export async function loadToSee(workOrder: OpenWorkOrder, options?: QueryOptions): Promise<WorkOrderHeader> {
  const header = await reload(workOrder, options);
  for (const image of withoutNulls(workOrder.now().loadedWorkOrder?.workImages)) void doubtStoredImage(image);
  return header;
}

/**
 * Loads a work order whose page has just opened. Then its draft, if there is one, isn't needed any more: what was entered since the start is kept
 * elsewhere from now on. A user who has left meanwhile finds it in the draft.
 */
export async function loadFirst(workOrder: OpenWorkOrder): Promise<void> {
  await loadToSee(workOrder, { hideLoading: true });
  const { loadedWorkOrder, edited } = workOrder.now();
  if (!loadedWorkOrder && Object.keys(edited).length) return;
  await workOrder.unsaved.finish().then(workOrder.forget).catch(reportError);
}

/**
 * Sends a change and answers what came of it; nothing when it failed, and the user knows why. Without an answer it may have been done all the
 * same: then the user sees the work order as it is by now.
 */
export const sendChange = <T>(workOrder: OpenWorkOrder, send: () => Promise<T>, unanswered?: string): Promise<T | undefined> =>
  settle(workOrder, async () => {
    try {
      return await send();
    } catch (failure) {
      if (triedAtAfter(failure)) await tryToReload(workOrder);
      await tellFailedChange(failure, unanswered);
    }
  });

/**
 * Looks after a failure how the work order is by now. False when that fails too: then its page looks again until it knows. Nobody waits long for a
 * server that was silent already.
 */
export async function tryToReload(workOrder: OpenWorkOrder, options?: QueryOptions): Promise<boolean> {
  const header = await reload(workOrder, { patience: shortPatience, ...options }).catch(() => undefined);
  if (!header) workOrder.change({ mayBeOld: true });
  return !!header;
}

/** Loads the work order after a change. Nothing when that fails: the user knows why, and the page looks again until it knows. */
export async function loadChanged(workOrder: OpenWorkOrder): Promise<WorkOrderHeader | undefined> {
  const header = await loaded(() => reload(workOrder));
  if (!header) workOrder.change({ mayBeOld: true });
  return header;
}

/** In milliseconds. */
const betweenLooks = 5000;

/** Goes on looking how the work order is by now; call the answer to stop that. */
export function keepLooking(workOrder: OpenWorkOrder): () => void {
  let isLooking = false;
  const timer = setInterval(async () => {
    if (isLooking) return;
    isLooking = true;
    await tryToReload(workOrder, unnoticed);
    isLooking = false;
  }, betweenLooks);
  return () => clearInterval(timer);
}

/** Tells why a change has failed. One that was sent and got no answer may be done all the same, and `unanswered` tells how to go on. */
export const tellFailedChange = (failure: unknown, unanswered = byKey('may_be_done_already')) => tellFailure(failure, unanswered);
