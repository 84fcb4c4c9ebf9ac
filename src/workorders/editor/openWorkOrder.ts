import { useStore } from 'zustand';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type DraftPlace, draftKeeper } from '../../documents/drafts/keeper.ts';
import { writeDraft } from '../../documents/drafts/storedDraft.ts';
import type { DocumentType } from '../../session/user.ts';
import { deleteForGood } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { writeLocalDateTime } from '../../text/dates.ts';
import { type WorkOrderDraft, workOrderDraftForm } from '../workOrderDraft.ts';
import { draftOf, stateOf } from './draft.ts';
import { needsCustomer, type WorkOrderState } from './workOrder.ts';

type Change = Partial<WorkOrderState> | ((state: WorkOrderState) => Partial<WorkOrderState>);

/** The work order that a page shows, for as long as it is open. One that isn't started yet is kept on the device as it changes. */
export interface OpenWorkOrder {
  readonly type: DocumentType;
  /** Where it is kept until it is started. By this key the server knows a start that is sent again. */
  readonly place: DraftPlace;
  /** As it is now. Screens call `useWorkOrder`. */
  now(): WorkOrderState;
  readonly store: StoreApi<WorkOrderState>;
  /** Whatever took time brings a function: it gets the newest state. After closing, nothing gets in. */
  change(change: Change): void;
  /** Answers when the draft is on the disk. */
  keep(): Promise<void>;
  /** The server has it: nothing may bring the draft back. */
  forgetDraft(): Promise<void>;
  close(): Promise<void>;
}

export interface WorkOrderOpening {
  type: DocumentType;
  /** Of one that the server has. */
  acKey?: string;
  stored?: StoredWorkOrder;
}

/** One that was kept, and by which key. */
export interface StoredWorkOrder {
  key: string;
  draft: WorkOrderDraft;
}

export function openWorkOrder({ type, acKey, stored }: WorkOrderOpening): OpenWorkOrder {
  const place: DraftPlace = { context: 'work_orders', key: stored?.key ?? crypto.randomUUID(), userDocId: type.id };
  const keeper = draftKeeper(place, { isStored: !!stored });
  const start: WorkOrderState = stored
    ? stateOf(stored.draft, type)
    : { acKey, edited: {}, customerRequired: needsCustomer(type), draftCreatedAt: writeLocalDateTime(new Date()) };
  const store = createStore(() => start);
  let isOpen = true;
  let isDraft = !acKey;
  const write = () => keeper.keep(() => writeDraft(workOrderDraftForm, draftOf(store.getState(), type)));
  return {
    type,
    place,
    store,
    now: store.getState,
    change(change) {
      if (!isOpen) return;
      store.setState(change);
      if (isDraft) write();
    },
    async keep() {
      if (!isDraft) return;
      write();
      await keeper.finish();
    },
    async forgetDraft() {
      if (!isDraft) return;
      isDraft = false;
      await keeper.stop();
      await deleteForGood(localData().db, place);
    },
    async close() {
      isOpen = false;
      if (isDraft) await keeper.finish();
      await keeper.stop();
    },
  };
}

/** A part of the work order, drawn again when it changes. */
export const useWorkOrder = <Part>({ store }: OpenWorkOrder, select: (state: WorkOrderState) => Part): Part => useStore(store, select);
