import type { Position } from '../../device/place/position.ts';
import type {
  SubmittingWorkOrderEndViewModelInput,
  SubmittingWorkOrderViewModelInput,
  UpdateWorkOrderDtoInput,
  UpdateWorkOrderMutation_updateWorkOrder,
} from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { inUtc, readDay } from '../../text/companyDays.ts';
import { isDate, writeDay } from '../../text/dates.ts';
import { formatDate, formatNumber } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { validate } from '../../text/validator.ts';
import { type WorkOrder, type WorkOrderHeader, type WorkOrderState, workersOf } from '../editor/workOrder.ts';
import {
  type FieldName,
  type HeaderEntries,
  type HeaderField,
  recordOfFields,
  type SavedFields,
  type StartAndEnd,
  type Update,
} from './fields.ts';

const kilometres = (value: number) => (value ? formatNumber(value, { decimalDigits: 0, withoutThousands: true }) : '');

/** The fields as the server has them. */
const savedEntries = (header: WorkOrderHeader | null | undefined) =>
  recordOfFields<Omit<HeaderEntries, 'otherAcWorkers'>>((name, field) => {
    const saved = header?.[field.header];
    if (typeof saved === 'number') return [name, kilometres(saved)];
    return [name, field.kind === 'day' ? (saved ?? undefined) : (saved?.trim() ?? '')];
  });

/** The fields as a draft has them. */
export const keptEntries = (draft: Partial<HeaderEntries>): HeaderEntries => ({
  ...recordOfFields<Omit<HeaderEntries, 'otherAcWorkers'>>((name, { kind }) => [
    name,
    kind === 'day' ? draft[name] : (draft[name]?.trim() ?? ''),
  ]),
  otherAcWorkers: draft.otherAcWorkers ?? [],
});

/** The changes that the server doesn't have yet. */
export function unsavedEntries(edited: Entered['edited'], loaded: WorkOrder): Partial<HeaderEntries> {
  const saved = { ...savedEntries(loaded.workMove), otherAcWorkers: workersOf(loaded) };
  const asText = (value: HeaderEntries[keyof HeaderEntries]) => {
    if (typeof value !== 'string') return value && [...value].sort().join();
    const isDay: boolean = isDate(value);
    return isDay ? formatDate(value) : value.trim();
  };
  const unsaved = Object.entries(edited).filter(
    ([name, value]) => value !== undefined && asText(value) !== asText(saved[name as keyof HeaderEntries]),
  );
  return Object.fromEntries(unsaved);
}

/** The changes that were entered while others were being saved: typing gets through the veil. */
export const enteredSince = (sent: Entered['edited'], edited: Entered['edited']): Entered['edited'] =>
  Object.fromEntries(Object.entries(edited).filter(([name, value]) => value !== sent[name as keyof HeaderEntries]));

type Entered = Pick<WorkOrderState, 'loadedWorkOrder' | 'edited'>;

/** The entries as the fields show them: changed, or else as the server has them. */
export const headerEntries = ({ loadedWorkOrder, edited }: Entered): HeaderEntries => ({
  ...savedEntries(loadedWorkOrder?.workMove),
  otherAcWorkers: workersOf(loadedWorkOrder),
  ...edited,
});

/** The code of the customer who gets the bill: the one chosen for it, or else the recipient's payer, or the recipient. */
export const payerOf = ({ selectedBuyer, selectedCustomer }: Pick<WorkOrderState, 'selectedBuyer' | 'selectedCustomer'>) =>
  [selectedBuyer?.acSubject, selectedCustomer?.acPayer, selectedCustomer?.acSubject].find(truthy);

/** A field as it is sent. It shows whole kilometres; what nobody changed goes back as it came. */
function sentValue(state: Entered, name: FieldName, { kind, header }: HeaderField) {
  const entry = headerEntries(state)[name];
  if (kind === 'day') return entry && inUtc(entry);
  if (kind === 'text') return entry;
  return state.edited[name] === undefined ? (state.loadedWorkOrder?.workMove?.[header] ?? undefined) : toNumber(entry ?? '');
}

/** The header as both the start and the end tell it. */
const wholeHeader = (state: Entered, location: Position) => ({
  ...recordOfFields<StartAndEnd>((name, field) => [
    field.startAndEnd,
    sentValue(state, name, field) ?? (field.kind === 'kilometres' ? 0 : undefined),
  ]),
  note: headerEntries(state).note.trim(),
  location,
});

interface Start {
  type: Pick<DocumentType, 'type'>;
  location: Position;
  /** By this the server knows a start that is sent again. */
  uID: string;
}

export const startInput = (state: WorkOrderState, { type, location, uID }: Start): SubmittingWorkOrderViewModelInput => ({
  ...wholeHeader(state, location),
  costBearer: { acCostDrv: state.selectedBearer?.acCostDrv },
  buyer: { acSubject: state.selectedCustomer?.acSubject, anRebate: state.selectedCustomer?.anRebate ?? 0 },
  buyerPayer: payerOf(state),
  otherAcWorkers: [...headerEntries(state).otherAcWorkers],
  documentType: type.type,
  zeroAcKey: state.selectedNullWorkOrder?.acKey,
  uID,
});

export const endInput = (state: Entered, location: Position, pdf: Uint8Array): SubmittingWorkOrderEndViewModelInput => ({
  ...wholeHeader(state, location),
  acKey: state.loadedWorkOrder?.workMove?.acKey,
  signature: [...pdf],
});

export const updateInput = (state: Entered, type: Pick<DocumentType, 'id'>): UpdateWorkOrderDtoInput => ({
  ...recordOfFields<Update>((name, field) => {
    const value = sentValue(state, name, field);
    return [field.update, typeof value === 'string' ? value.trim() : value];
  }),
  acKey: state.loadedWorkOrder?.workMove?.acKey,
  otherAcWorkers: [...headerEntries(state).otherAcWorkers],
  documentType: type.id,
});

/** The work order with the header that the server has answered to `updateInput`. */
export function withAnswer(workOrder: WorkOrder, saved: UpdateWorkOrderMutation_updateWorkOrder): WorkOrder {
  const { acContactPrsnEmail, acContactPrsn3Email, workOrderTotal } = saved;
  const fields = recordOfFields<SavedFields>((_, { header }) => [header, saved[header]]);
  const news = { ...fields, acContactPrsnEmail, acContactPrsn3Email, workOrderTotal };
  return { ...workOrder, workMove: workOrder.workMove && { ...workOrder.workMove, ...news } };
}

/** The header with what was typed and isn't saved yet. An emptied field leaves what is saved. */
export const withTyped = (header: WorkOrderHeader, edited: Entered['edited']): WorkOrderHeader => ({
  ...header,
  ...recordOfFields<SavedFields>((name, field) => {
    const typed = edited[name]?.trim();
    if (!typed) return [field.header, header[field.header]];
    return [field.header, field.kind === 'kilometres' ? toNumber(typed) : typed];
  }),
});

/** The day of a date, as its field wants it. */
export const dayForField = (date: string | undefined) => (date ? writeDay(readDay(date)) : '');

/** The ERP keeps them as whole numbers of this size. */
const mostKilometres = 2_147_483_646;

export function mileageProblem(text: string, from = ''): string | undefined {
  if (!text) return;
  const rules = { number: 'whole', min: 0, max: mostKilometres } as const;
  const problem = validate(rules, text);
  if (problem) return problem;
  const start = toNumber(from);
  return start !== undefined && Number(text) < start ? byKey('smaller_than_starting') : undefined;
}
