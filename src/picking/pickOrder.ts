import { isBeingIssued, readDraft } from '../documents/drafts/storedDraft.ts';
import { canBecome } from '../documents/functionalities.ts';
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
import { mayDiscardPicking } from './lastTry.ts';
import { type OpenPicking, openPicking } from './openPicking.ts';
import { type PickingDraft, pickingDraftForm } from './pickingDraft.ts';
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

/**
 * Goes on with the picking of an order that the device keeps, or reserves the order and begins one; answers when its page is closed. False: it didn't
 * open, and the user knows why.
 */
export async function pickOrder({ from, acKey, to, pair, modifierChar }: Asked): Promise<boolean> {
  const isHere = stayingHere();
  if (!canBecome(from, to, 'PICKING')) {
    await showError(byKey('unknown_document_combination'));
    return false;
  }
  const kept = await keptPickings(acKey);
  if (!isHere()) return false;
  const own = kept.findLast(({ draft }) => draft?.docId === to.id && isOfSameGoods(draft.modifierChar, modifierChar))?.draft;
  if (own && isBeingIssued(own)) {
    const { goOnWithEInvoice } = await import('../documents/concluding/eInvoice.ts');
    await goOnWithEInvoice(own, to);
    return true;
  }
  if (own) return openPage({ from, acKey, to, draft: own, isStored: true });
  // Another document could take the same goods once more.
  if (kept.some(({ isTried }) => isTried)) {
    await showInfo(byKey('picked_order_waits_for_the_server'));
    return false;
  }
  const now = writeLocalDateTime(new Date());
  const draft = {
    uid: crypto.randomUUID(),
    localCreatedAt: now,
    dateTime: now,
    docId: to.id,
    fromDocId: from.id,
    pairId: pair?.id,
    modifierChar,
  };
  return openPage({ from, acKey, to, draft, isStored: false });
}

interface Kept {
  /** None when it can't be read. */
  draft: PickingDraft | undefined;
  /** The server may have a document of it. */
  isTried: boolean;
}

/** The pickings of an order that the device keeps, the newest last. */
async function keptPickings(acKey: string): Promise<Kept[]> {
  const stored = await selectEntries(localData().db, { context: 'picking_documents', inBin: false }).execute();
  return stored.flatMap((entry) => {
    const { ackey, triedSubmittingGeneric: tried }: PickingDraft = readJson(entry.text) ?? {};
    return ackey?.trim() === acKey.trim() ? { draft: readDraft(pickingDraftForm, entry).draft, isTried: !!tried } : [];
  });
}

/** Two modifier characters stand for different goods of an order; none stands for all of them. */
const isOfSameGoods = (one: string | undefined, other: string | undefined) => !one || !other || one === other;

/** Goes on with an order whose picking was kept for later. `leave` closes the page on which it was chosen. */
export async function resumePicking(draft: PickingDraft, to: DocumentType, leave: () => void): Promise<void> {
  const order = orderOf(draft);
  if (!order) return showError(byKey('unable_to_open_this_document'));
  await openPage({ ...order, to, draft, isStored: true, leave });
}

interface Opening extends Omit<Asked, 'pair' | 'modifierChar'> {
  draft: PickingDraft;
  isStored: boolean;
  leave?: () => void;
}

/** False: it didn't open, and the user knows why, or has gone back. */
async function openPage({ draft, isStored, leave, ...order }: Opening): Promise<boolean> {
  const isHere = stayingHere();
  if (!(await canOpen('picking'))) return false;
  // After a conclusion without an answer the page opens also when somebody else has the order now: it finds out what came of it.
  if (!draft.triedSubmittingGeneric && !(await reserve(order))) return false;
  if (!isHere()) {
    if (!isStored) await tryToRelease(order);
    return false;
  }
  const pair = currentUser()?.documentTypePairs?.find((known) => known?.id === draft.pairId) ?? undefined;
  leave?.();
  await open('picking', { picking: openPicking({ ...order, pair, draft, isStored }) });
  return true;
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
export async function leavePicking(picking: OpenPicking): Promise<boolean> {
  const { state, happen } = picking;
  const { isEnding, draft } = state.getState();
  if (isEnding) return false;
  if (!draft.items?.length) return giveUp(picking);
  happen({ type: 'settle' });
  const wantsToKeep = await confirm(byKey('save_document_for_later_confirm'), { noIsDestructive: true });
  if (wantsToKeep === undefined || (!wantsToKeep && !(await mayDiscardPicking(draft)))) return false;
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
