import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { beep } from '../device/sounds.ts';
import { type DraftPlace, draftKeeper } from '../documents/drafts/keeper.ts';
import { currentUser } from '../session/session.ts';
import type { DocumentType, DocumentTypePair } from '../session/user.ts';
import { moveToBin } from '../storage/keyValues.ts';
import { localData } from '../storage/localData.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showInfo, showSnackBar, showToast } from '../ui/dialogs/messages.tsx';
import { after, begin, type Effect, type Picking, type PickingEvent, withLastScan } from './picking.ts';
import { type PickingDraft, packedPicking } from './pickingDraft.ts';
import { quantityText } from './quantityText.ts';

interface PickedOrder {
  /** Its type. */
  from: DocumentType;
  acKey: string;
  /** The type of the document that comes out of it. */
  to: DocumentType;
  pair?: DocumentTypePair;
}

/** An order that is being picked, for as long as its page is open. */
export interface OpenPicking extends PickedOrder {
  readonly place: DraftPlace;
  readonly state: StoreApi<Picking>;
  happen(event: PickingEvent): void;
  /** Answers when the newest state is on the disk. */
  keep(): Promise<void>;
  /** Nothing is written any more. The draft stays where it is. */
  close(): Promise<void>;
  /** Closes it, and its draft goes into the bin. */
  discard(): Promise<void>;
}

export function openPicking({ draft, isStored, ...order }: PickedOrder & { draft: PickingDraft; isStored: boolean }): OpenPicking {
  const place: DraftPlace = { context: 'picking_documents', key: draft.uid ?? '', userDocId: draft.docId };
  const keeper = draftKeeper(place, { isStored });
  const settings = { to: order.to, company: currentUser()?.companySettings };
  const state = createStore(() => begin(draft));
  let isOpen = true;

  function happen(event: PickingEvent) {
    if (!isOpen) return;
    const before = state.getState();
    const { picking, effects } = after(before, event, settings);
    state.setState(picking, true);
    const isChanged = picking.draft !== before.draft || picking.pending !== before.pending;
    // An order that could never be loaded leaves nothing behind.
    if (isChanged && picking.draft.items) keeper.keep(() => packedPicking(withLastScan(state.getState())));
    for (const effect of effects) carryOut(effect, happen);
  }

  async function close() {
    isOpen = false;
    await keeper.stop();
  }

  return {
    ...order,
    place,
    state,
    happen,
    keep: () => keeper.finish(),
    close,
    async discard() {
      await close();
      if (isStored || state.getState().draft.items) await moveToBin(localData().db, place);
    },
  };
}

let hideRefusal = () => {};

function carryOut(effect: Effect, happen: OpenPicking['happen']) {
  switch (effect.type) {
    case 'tone':
      hideRefusal();
      return effect.isCounted ? beep.success() : beep.error();
    case 'notThisArticle':
      hideRefusal = showSnackBar(`${byKey('barcode')} (${effect.code}) ${byKey('not_found_on_this_article')}`, { danger: true });
      return;
    case 'tooMany':
      return showToast(byKey('scanned_more_than_available', quantityText(effect.available)));
    case 'askWhetherDone':
      return confirm(byKey('quantity_reached_confirm_confirming_item')).then((isDone) =>
        happen({ type: 'answer', id: effect.id, isDone: isDone === true }),
      );
    case 'gone': {
      const lines = effect.lines.map(({ name, code, totalScanned }) => `${name.trim()} (${code.trim()}): ${quantityText(totalScanned)}`);
      return showInfo(byKey('picked_lines_no_longer_open', lines.join('\n')));
    }
  }
}

/** A part of what is picked, drawn again when it changes. */
export const usePicking = <Part>({ state }: OpenPicking, select: (picking: Picking) => Part): Part => useStore(state, select);
