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
import { concat, truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { validate } from '../../text/validator.ts';
import { stageOf, type WorkOrder, type WorkOrderHeader, type WorkOrderState, workersOf } from '../editor/workOrder.ts';
import {
  type FieldName,
  fieldLabels,
  type HeaderEntries,
  type HeaderField,
  type KnownTexts,
  recordOfFields,
  type SavedFields,
  type StartAndEnd,
  type TextName,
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

type Name = keyof HeaderEntries;

/** The entries for which this holds. */
const entriesThat = (entries: Partial<HeaderEntries>, holds: (name: Name, value: HeaderEntries[Name]) => boolean) =>
  Object.fromEntries(Object.entries(entries).filter(([name, value]) => holds(name as Name, value))) as Partial<HeaderEntries>;

/** The fields that a draft has. */
export const keptEntries = (draft: Partial<HeaderEntries>): Partial<HeaderEntries> => {
  const { otherAcWorkers } = draft;
  const fields = recordOfFields<Partial<HeaderEntries>>((name) => [name, draft[name]]);
  return entriesThat({ ...fields, otherAcWorkers }, (_, value) => value !== undefined);
};

/** An entry as people read it. The server may write the same a little differently. */
export function readableEntry(value: HeaderEntries[Name]): string {
  if (typeof value !== 'string') return [...(value ?? [])].sort().join();
  const isDay: boolean = isDate(value);
  return isDay ? formatDate(value) : value.trim();
}

/** The changes that the server doesn't have yet. */
export function unsavedEntries(edited: Entered['edited'], loaded: WorkOrder): Partial<HeaderEntries> {
  const saved = headerEntries({ loadedWorkOrder: loaded, edited: {} });
  return entriesThat(edited, (name, value) => value !== undefined && readableEntry(value) !== readableEntry(saved[name]));
}

/** Whether the server's work order lacks such changes. What was changed back is none. */
export const missesEntries = ({ edited, loadedWorkOrder }: WorkOrderState): boolean =>
  !!loadedWorkOrder && Object.keys(unsavedEntries(edited, loadedWorkOrder)).length > 0;

/** Whether they can still be saved. */
export const hasUnsavedHeader = (state: WorkOrderState): boolean => stageOf(state) === 'started' && missesEntries(state);

/** Entries as people read them, with their labels. Days stand beside a text, and have none of their own. */
export const readableEntries = (entries: Partial<HeaderEntries>, type: DocumentType): [label: string, text: string][] =>
  Object.entries(entries).map(([name, value]) => {
    const label = name in fieldLabels ? fieldLabels[name as TextName](type) : undefined;
    return [label ?? byKey(name === 'otherAcWorkers' ? 'acWorker' : 'date'), readableEntry(value) || '-'];
  });

/** The user has sent or read these entries. */
export const withKnownTexts = (known: KnownTexts | undefined, entries: Partial<HeaderEntries>): KnownTexts => ({
  ...known,
  ...Object.fromEntries(Object.entries(entries).map(([name, value]) => [name, [...(known?.[name as Name] ?? []), readableEntry(value)]])),
});

/** Takes what the user enters. */
export function withEntered(state: Entered, entries: Partial<HeaderEntries>): Pick<Entered, 'edited' | 'known'> {
  const { edited, known } = state;
  const before = headerEntries(state);
  const begun = Object.keys(entries).filter((name) => !(name in edited)) as Name[];
  const texts = Object.fromEntries(begun.map((name) => [name, [readableEntry(before[name])]]));
  return { edited: { ...edited, ...entries }, known: { ...known, ...texts } };
}

/** What colleagues have written into fields since the user began to change them. */
export const colleaguesEntries = ({ loadedWorkOrder, edited, known }: Entered): Partial<HeaderEntries> =>
  entriesThat(savedEntries(loadedWorkOrder?.workMove), (name, value) => name in edited && !known?.[name]?.includes(readableEntry(value)));

/** The changes that the user has made since the work order was sent to be started. */
export const enteredSinceStart = ({ edited, known }: Entered): Partial<HeaderEntries> =>
  entriesThat(edited, (name, value) => !known?.[name]?.includes(readableEntry(value)));

/** The changes that a work order may lack when the answer to its start got lost. What was sent is there if its text stands in the server's: ERPs add to notes. */
export function missingSinceStart({ edited, known }: Entered, loaded: WorkOrder): Partial<HeaderEntries> {
  const saved = headerEntries({ loadedWorkOrder: loaded, edited: {} });
  return entriesThat(edited, (name, value) => {
    const text = readableEntry(value);
    return !known?.[name]?.includes(text) || !readableEntry(saved[name]).includes(text);
  });
}

/** The user's texts together with those of colleagues, for the user to make one of both. */
export const withColleagues = (edited: Entered['edited'], theirs: Partial<HeaderEntries>): Entered['edited'] => ({
  ...edited,
  ...entriesThat(
    recordOfFields((name, { kind }) => [name, kind === 'text' && name in theirs ? concat([theirs[name], edited[name]], ' / ') : undefined]),
    (_, both) => both !== undefined,
  ),
});

/** The changes that were entered while others were being saved: typing gets through the veil. */
export const enteredSince = (sent: Entered['edited'], edited: Entered['edited']): Entered['edited'] =>
  entriesThat(edited, (name, value) => value !== sent[name]);

type Entered = Pick<WorkOrderState, 'loadedWorkOrder' | 'edited' | 'known'>;

/** The entries as the fields show them: changed, or else as the server has them. */
export const headerEntries = ({ loadedWorkOrder, edited }: Entered): HeaderEntries => ({
  ...savedEntries(loadedWorkOrder?.workMove),
  otherAcWorkers: workersOf(loadedWorkOrder),
  ...edited,
});

/** The code of the customer who gets the bill: the one chosen for it, or else the recipient's payer, or the recipient. */
export const payerOf = ({ selectedBuyer, selectedCustomer }: Pick<WorkOrderState, 'selectedBuyer' | 'selectedCustomer'>) =>
  [selectedBuyer?.acSubject, selectedCustomer?.acPayer, selectedCustomer?.acSubject].find(truthy);

/** A field as it is sent. It shows whole kilometres; what nobody changed goes back as it came, and none are 0: nothing would leave those that are there. */
function sentValue(state: Entered, name: FieldName, { kind, header }: HeaderField) {
  const entry = headerEntries(state)[name];
  if (kind === 'day') return entry && inUtc(entry);
  if (kind === 'text') return entry;
  return state.edited[name] === undefined ? (state.loadedWorkOrder?.workMove?.[header] ?? undefined) : (toNumber(entry ?? '') ?? 0);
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
