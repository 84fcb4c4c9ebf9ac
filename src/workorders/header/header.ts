import type { Position } from '../../device/place/position.ts';
import type {
  SubmittingWorkOrderEndViewModelInput,
  SubmittingWorkOrderViewModelInput,
  UpdateWorkOrderDtoInput,
} from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { isDate, readDateTime, writeDay } from '../../text/dates.ts';
import { formatDate, formatNumber } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { validate } from '../../text/validator.ts';
import { type WorkOrder, type WorkOrderHeader, type WorkOrderState, workersOf } from '../editor/workOrder.ts';

/** What people enter into the header, as typed. */
export interface HeaderEntries {
  /** Whom to ask for where the work is done. */
  readonly contact: string;
  readonly signatory: string;
  readonly startingMileage: string;
  readonly endingMileage: string;
  readonly note: string;
  readonly acDoc1: string;
  readonly acDoc2: string;
  readonly acFieldSF: string;
  readonly adDateDoc1?: string;
  readonly adDateDoc2?: string;
  /** The codes of those who work on it. */
  readonly otherAcWorkers: readonly string[];
}

const kilometres = (value: number | null | undefined) => (value ? formatNumber(value, { decimalDigits: 0, withoutThousands: true }) : '');

const savedEntries = (header: WorkOrderHeader | null | undefined): Omit<HeaderEntries, 'otherAcWorkers'> => ({
  contact: header?.acContactPrsn?.trim() ?? '',
  signatory: header?.acContactPrsn3?.trim() ?? '',
  startingMileage: kilometres(header?.anFieldNA),
  endingMileage: kilometres(header?.anFieldNB),
  note: header?.acNote?.trim() ?? '',
  acDoc1: header?.acDoc1?.trim() ?? '',
  acDoc2: header?.acDoc2?.trim() ?? '',
  acFieldSF: header?.acFieldSF?.trim() ?? '',
  adDateDoc1: header?.adDateDoc1 ?? undefined,
  adDateDoc2: header?.adDateDoc2 ?? undefined,
});

/** What of it the server doesn't have yet. */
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

type Entered = Pick<WorkOrderState, 'loadedWorkOrder' | 'edited'>;

/** What stands in the header's fields. */
export const headerEntries = ({ loadedWorkOrder, edited }: Entered): HeaderEntries => ({
  ...savedEntries(loadedWorkOrder?.workMove),
  otherAcWorkers: workersOf(loadedWorkOrder),
  ...edited,
});

/** Who gets the bill when nobody was chosen for it. */
export const payerOf = ({ selectedBuyer, selectedCustomer }: Pick<WorkOrderState, 'selectedBuyer' | 'selectedCustomer'>) =>
  [selectedBuyer?.acSubject, selectedCustomer?.acPayer, selectedCustomer?.acSubject].find(truthy);

const inUtc = (date: string | undefined) => date && readDateTime(date).toISOString();

/** What both the start and the end tell. */
function wholeHeader(state: Entered, location: Position) {
  const entries = headerEntries(state);
  const header = state.loadedWorkOrder?.workMove;
  return {
    location,
    startingMileage: mileage(state.edited.startingMileage, header?.anFieldNA) ?? 0,
    endingMileage: mileage(state.edited.endingMileage, header?.anFieldNB) ?? 0,
    note: entries.note.trim(),
    signatory: entries.signatory,
    contact: entries.contact,
    acDoc1: entries.acDoc1,
    acDoc2: entries.acDoc2,
    acDoc1Date: inUtc(entries.adDateDoc1),
    acDoc2Date: inUtc(entries.adDateDoc2),
    acFieldSF: entries.acFieldSF,
  };
}

/** The field shows whole kilometres; what nobody changed goes back as it came. */
const mileage = (typed: string | undefined, saved: number | null | undefined) =>
  typed === undefined ? (saved ?? undefined) : toNumber(typed);

interface Start {
  type: Pick<DocumentType, 'type'>;
  location: Position;
  /** By which the server knows a start that is sent again. */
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

export function updateInput(state: Entered, type: Pick<DocumentType, 'id'>): UpdateWorkOrderDtoInput {
  const entries = headerEntries(state);
  const header = state.loadedWorkOrder?.workMove;
  return {
    acKey: header?.acKey,
    anFieldNA: mileage(state.edited.startingMileage, header?.anFieldNA),
    anFieldNB: mileage(state.edited.endingMileage, header?.anFieldNB),
    acDoc1: entries.acDoc1.trim(),
    acDoc2: entries.acDoc2.trim(),
    acNote: entries.note.trim(),
    acContactPrsn: entries.contact.trim(),
    acContactPrsn3: entries.signatory.trim(),
    otherAcWorkers: [...entries.otherAcWorkers],
    documentType: type.id,
    acDoc1Date: inUtc(entries.adDateDoc1),
    acDoc2Date: inUtc(entries.adDateDoc2),
    acFieldSF: entries.acFieldSF.trim(),
  };
}

/** The day of a date, as its field wants it. */
export const dayForField = (date: string | undefined) => (date ? writeDay(readDateTime(date)) : '');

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
