import { useStore } from 'zustand';
import { type DraftPlace, type OpenDraft, openDraft } from '../../documents/drafts/keeper.ts';
import { writeDraft } from '../../documents/drafts/storedDraft.ts';
import { reportError } from '../../reports/reports.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Writer } from '../../storage/writers.ts';
import { writeLocalDateTime } from '../../text/dates.ts';
import { type WorkOrderDraft, workOrderDraftForm } from '../workOrderDraft.ts';
import { draftOf, stateOf } from './draft.ts';
import { keepUnsavedEntries } from './unsaved.ts';
import { needsCustomer, type WorkOrderState } from './workOrder.ts';

/** The work order that a page shows, for as long as it is open. One that isn't started yet is kept on the device as it changes. */
export interface OpenWorkOrder extends OpenDraft<WorkOrderState> {
  readonly type: DocumentType;
  /** The place of its draft. By the key there, the server knows a start that is sent again. */
  readonly place: DraftPlace;
  /** The fields of its header, while they are on the screen. Each keeps what is wrong with it. */
  readonly fields: { current: HTMLFormElement | null };
  /** Once it is started: what isn't saved yet. */
  readonly unsaved: Writer;
}

export interface WorkOrderOpening {
  type: DocumentType;
  /** The key of a work order that the server has. */
  acKey?: string;
  stored?: StoredWorkOrder;
}

/** A kept draft, and its key. */
export interface StoredWorkOrder {
  key: string;
  draft: WorkOrderDraft;
}

export function openWorkOrder({ type, acKey, stored }: WorkOrderOpening): OpenWorkOrder {
  const place: DraftPlace = { context: 'work_orders', key: stored?.key ?? acKey ?? crypto.randomUUID(), userDocId: type.id };
  const start: WorkOrderState = stored
    ? stateOf(stored.draft, type)
    : { acKey, edited: {}, customerRequired: needsCustomer(type), draftCreatedAt: writeLocalDateTime(new Date()) };
  const write = acKey ? undefined : (state: WorkOrderState) => writeDraft(workOrderDraftForm, draftOf(state, type));
  const draft = openDraft({ place, start, isStored: !!stored, write });
  const unsaved = keepUnsavedEntries(draft, type);
  const close = async () => {
    await draft.close();
    await unsaved.finish().catch(reportError);
    await unsaved.stop();
  };
  return { type, place, fields: { current: null }, ...draft, unsaved, close };
}

/** A part of the work order, drawn again when it changes. */
export const useWorkOrder = <Part>({ store }: OpenWorkOrder, select: (state: WorkOrderState) => Part): Part => useStore(store, select);
