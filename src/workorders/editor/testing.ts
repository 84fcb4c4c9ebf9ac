/*
 * Builds partial records for the tests of the editor; where a cast makes them complete, a field
 * that the test doesn't give is undefined at run time.
 */
import type { DocumentType } from '../../session/user.ts';
import type { WorkOrder, WorkOrderHeader, WorkOrderState } from './workOrder.ts';

// Records for tests, with nothing in them but what the test is about.

export const loadedHeader = (values: Partial<WorkOrderHeader> = {}) => ({ acKey: '2681000000001', ...values }) as WorkOrderHeader;

/**
 * The header goes in last, so nothing in lines can take the place of workMove.
 */
export const loadedWorkOrder = (header: Partial<WorkOrderHeader> = {}, lines: Partial<Record<keyof WorkOrder, object[]>> = {}) =>
  ({ ...lines, workMove: loadedHeader(header) }) as WorkOrder;

export const state = (values: Partial<WorkOrderState> = {}): WorkOrderState => ({ edited: {}, customerRequired: false, ...values });

export const ofType = (values: Partial<DocumentType> = {}) =>
  ({ id: 81, type: '8100', functionality: 'WORK_ORDERS_OPERATIVE', ...values }) as DocumentType;
