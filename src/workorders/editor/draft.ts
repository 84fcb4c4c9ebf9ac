import { customerWithCode } from '../../documents/copying/conversion.ts';
import type { DocumentType } from '../../session/user.ts';
import { writeLocalDateTime } from '../../text/dates.ts';
import { headerEntries, keptEntries } from '../header/header.ts';
import type { WorkOrderDraft } from '../workOrderDraft.ts';
import { needsCustomer, type WorkOrder, type WorkOrderState } from './workOrder.ts';

const nothing: WorkOrder = {
  workImages: null,
  workMaterial: null,
  workMove: null,
  workReceptions: null,
  workReclamations: null,
  workServices: null,
  workSpec: null,
};

/** How it is kept until it is started. One whose start was answered knows its key, and what was entered since. */
export function draftOf(state: WorkOrderState, type: Pick<DocumentType, 'id' | 'type'>): WorkOrderDraft {
  const { acKey, selectedCustomer, selectedBuyer, selectedBearer, selectedNullWorkOrder, customerRequired, draftCreatedAt } = state;
  const { triedAt, sentStart, thereBefore } = state;
  const entries = acKey ? state.edited : headerEntries(state);
  return {
    ...entries,
    note: entries.note?.trim(),
    known: state.known,
    dateTime: draftCreatedAt ?? writeLocalDateTime(new Date()),
    docId: type.id,
    docType: type.type ?? undefined,
    triedAt,
    sentStart,
    thereBefore,
    workOrderState: acKey ? ({ ...nothing, workMove: { acKey } } as WorkOrder) : undefined,
    customer: selectedCustomer,
    buyer: selectedBuyer,
    bearer: selectedBearer,
    nullWorkOrder: selectedNullWorkOrder,
    receptionMode: customerRequired,
  };
}

/** Leads to a started work order, which has no draft of its own, and names it. */
export function leadingDraft({ acKey, loadedWorkOrder }: WorkOrderState, type: Pick<DocumentType, 'id' | 'type'>): WorkOrderDraft {
  const { acFieldSA = null, acPrsn3, receiverName = null } = loadedWorkOrder?.workMove ?? {};
  const state = {
    acKey,
    selectedBearer: { acCostDrv: acFieldSA, acName: null, acConsignee: null, acStatus: null },
    selectedCustomer: { ...customerWithCode(acPrsn3 ?? ''), acName2: receiverName },
    customerRequired: false,
    edited: {},
  };
  return draftOf(state, type);
}

/** A kept work order as the page goes on with it. */
export const stateOf = (draft: WorkOrderDraft, type: DocumentType): WorkOrderState => ({
  acKey: draft.workOrderState?.workMove?.acKey ?? undefined,
  selectedCustomer: draft.customer,
  selectedBuyer: draft.buyer,
  selectedBearer: draft.bearer,
  selectedNullWorkOrder: draft.nullWorkOrder,
  customerRequired: draft.receptionMode ?? needsCustomer(type),
  draftCreatedAt: draft.dateTime,
  triedAt: draft.triedAt,
  sentStart: draft.sentStart,
  thereBefore: draft.thereBefore,
  edited: keptEntries(draft),
  known: draft.known,
});
