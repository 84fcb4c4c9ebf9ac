import { functionalityGroup } from '../documents/functionalities.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, type DocumentTypePair, documentTypes } from '../session/user.ts';
import { selectEntries } from '../storage/drafts/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { writeLocalDateTime } from '../text/dates.ts';
import { readJson } from '../text/json.ts';
import { truthy } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showInfo } from '../ui/dialogs/messages.tsx';
import { canOpen, open, stayingHere } from '../ui/navigation.tsx';
import { isUnderWay } from './loadOrder.ts';
import { type OpenPicking, openPicking } from './openPicking.ts';
import type { PickingDraft } from './pickingDraft.ts';
import { release, reserve } from './reservation.ts';

interface Asked {
  /** The order's type. */
  from: DocumentType;
  acKey: string;
  /** The type of the document that comes out of it. */
  to: DocumentType;
  pair?: DocumentTypePair;
  modifierChar?: string;
}

/** Reserves the order and opens it for picking; answers when its page is closed. False: it didn't open, and the user knows why. */
export async function pickOrder(asked: Asked): Promise<boolean> {
  const { from, to, acKey } = asked;
  const isPossible = functionalityGroup(from) === 'Order' && functionalityGroup(to) === 'Move';
  if (!isPossible) await showError(byKey('unknown_document_combination'));
  else if (await mayBeConcluded(acKey)) await showInfo(byKey('picked_order_waits_for_the_server'));
  else return beginPicking(asked);
  return false;
}

async function beginPicking({ modifierChar, ...order }: Asked): Promise<boolean> {
  const { from, to, pair } = order;
  const isHere = stayingHere();
  if (!(await canOpen('picking')) || !(await reserve(order))) return false;
  if (!isHere()) {
    await tryToRelease(order);
    return false;
  }
  const now = writeLocalDateTime(new Date());
  const draft: PickingDraft = {
    uid: crypto.randomUUID(),
    localCreatedAt: now,
    dateTime: now,
    docId: to.id,
    fromDocId: from.id,
    pairId: pair?.id,
    modifierChar,
  };
  await open('picking', { picking: openPicking({ ...order, draft, isStored: false }) });
  return true;
}

/** The server may have a document of what was picked before. Another one would take the same goods once more. */
async function mayBeConcluded(acKey: string): Promise<boolean> {
  const stored = await selectEntries(localData().db, { context: 'picking_documents', inBin: false }).execute();
  const drafts = stored.map(({ text }): PickingDraft | undefined => readJson(text));
  return drafts.some((draft) => draft?.ackey === acKey && draft.triedSubmittingGeneric);
}

/** Goes on with an order whose picking was kept for later. `leave` closes the page on which it was chosen. */
export async function resumePicking(draft: PickingDraft, to: DocumentType, leave: () => void): Promise<void> {
  const order = orderOf(draft);
  if (!order) return showError(byKey('unable_to_open_this_document'));
  const isHere = stayingHere();
  if (!(await canOpen('picking')) || !(await reserve(order)) || !isHere()) return;
  const pair = currentUser()?.documentTypePairs?.find((known) => known?.id === draft.pairId) ?? undefined;
  leave();
  await open('picking', { picking: openPicking({ ...order, to, pair, draft, isStored: true }) });
}

function orderOf({ fromDocId, ackey }: PickingDraft) {
  const from = documentTypes(currentUser()).find(({ id }) => id === fromDocId);
  return from && truthy(ackey) ? { from, acKey: ackey } : undefined;
}

/** Lets others pick the order of a draft. False: that failed, and the user knows why. */
export const releaseOrder = (draft: PickingDraft) => tryToRelease(orderOf(draft));

async function tryToRelease(order: ReturnType<typeof orderOf>): Promise<boolean> {
  try {
    if (order) await release(order);
    return true;
  } catch {
    return false;
  }
}

/** Asks whether the picking is kept for later, and lets others have the order if it isn't. */
export async function mayLeavePicking(picking: OpenPicking): Promise<boolean> {
  const { state, happen } = picking;
  const { isEnding, draft } = state.getState();
  if (isEnding) return false;
  if (!draft.items?.length) return giveUp(picking);
  happen({ type: 'settle' });
  const wantsToKeep = await confirm(byKey('save_document_for_later_confirm'), { noIsDestructive: true });
  if (wantsToKeep === undefined || (!wantsToKeep && (await isUnderWay(draft)))) return false;
  // Scans that come from now on would get lost: the picking takes no more.
  happen({ type: 'end' });
  try {
    if (!wantsToKeep && (await tryToRelease(picking))) await picking.discard();
    else await picking.keep();
  } finally {
    happen({ type: 'goOn' });
  }
  if (!wantsToKeep && picking.isOpen()) await showInfo(byKey('order_not_released_picking_stays'));
  return true;
}

/**
 * The order can't be picked. What was picked of it before stays in the drafts, and the order reserved. Otherwise nothing stays behind; without a
 * connection the order remains reserved for this user.
 */
export async function giveUp(picking: OpenPicking): Promise<true> {
  if (picking.state.getState().draft.items?.length) await picking.keep();
  else if (await tryToRelease(picking)) await picking.discard();
  await picking.close();
  return true;
}
