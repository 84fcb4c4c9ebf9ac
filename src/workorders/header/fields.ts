import type {
  SubmittingWorkOrderEndViewModelInput,
  SubmittingWorkOrderViewModelInput,
  UpdateWorkOrderDtoInput,
  UpdateWorkOrderMutation_updateWorkOrder,
} from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import type { WorkOrderHeader } from '../editor/workOrder.ts';

export interface HeaderField {
  readonly kind: 'text' | 'kilometres' | 'day';
  /** Its name on a work order that the server has. */
  readonly header: keyof WorkOrderHeader & keyof UpdateWorkOrderMutation_updateWorkOrder;
  /** Its name in what is sent when the work begins and when it ends … */
  readonly startAndEnd: keyof SubmittingWorkOrderViewModelInput & keyof SubmittingWorkOrderEndViewModelInput;
  /** … and when the header is saved in between. */
  readonly update: keyof UpdateWorkOrderDtoInput;
}

/**
 * The fields of a work order's header. To add one, add it here and draw it in HeaderTab. By this table it is sent and read back; the types ask for
 * its place in the draft and for its label. Papers have their own layout.
 */
export const headerFields = {
  /** The person to ask for where the work is done. */
  contact: { kind: 'text', header: 'acContactPrsn', startAndEnd: 'contact', update: 'acContactPrsn' },
  signatory: { kind: 'text', header: 'acContactPrsn3', startAndEnd: 'signatory', update: 'acContactPrsn3' },
  acDoc1: { kind: 'text', header: 'acDoc1', startAndEnd: 'acDoc1', update: 'acDoc1' },
  adDateDoc1: { kind: 'day', header: 'adDateDoc1', startAndEnd: 'acDoc1Date', update: 'acDoc1Date' },
  acDoc2: { kind: 'text', header: 'acDoc2', startAndEnd: 'acDoc2', update: 'acDoc2' },
  adDateDoc2: { kind: 'day', header: 'adDateDoc2', startAndEnd: 'acDoc2Date', update: 'acDoc2Date' },
  startingMileage: { kind: 'kilometres', header: 'anFieldNA', startAndEnd: 'startingMileage', update: 'anFieldNA' },
  endingMileage: { kind: 'kilometres', header: 'anFieldNB', startAndEnd: 'endingMileage', update: 'anFieldNB' },
  acFieldSF: { kind: 'text', header: 'acFieldSF', startAndEnd: 'acFieldSF', update: 'acFieldSF' },
  note: { kind: 'text', header: 'acNote', startAndEnd: 'note', update: 'acNote' },
} as const satisfies Record<string, HeaderField>;

export type FieldName = keyof typeof headerFields;
type Field = (typeof headerFields)[FieldName];

/** Days are chosen; all else is typed. */
export type DayName = { [Name in FieldName]: (typeof headerFields)[Name]['kind'] extends 'day' ? Name : never }[FieldName];
export type TextName = Exclude<FieldName, DayName>;

/** The label of each field. A document type that has none for it doesn't show the field. */
export const fieldLabels: Record<TextName, (type: DocumentType) => string | undefined> = {
  contact: () => byKey('contact_place_of_cost'),
  signatory: () => byKey('signatory'),
  acDoc1: ({ acLinkDocName1 }) => acLinkDocName1?.trim(),
  acDoc2: ({ acLinkDocName2 }) => acLinkDocName2?.trim(),
  startingMileage: ({ hideWorkOrderPlaceFromTo }) => (hideWorkOrderPlaceFromTo ? undefined : byKey('starting_mileage')),
  endingMileage: ({ hideWorkOrderPlaceFromTo }) => (hideWorkOrderPlaceFromTo ? undefined : byKey('ending_mileage')),
  acFieldSF: ({ acFieldSFLabel }) => acFieldSFLabel?.trim(),
  note: () => byKey('note'),
};

/** The entries of the header, as typed or chosen. */
export type HeaderEntries = { readonly [Name in TextName]: string } & { readonly [Name in DayName]?: string } & {
  /** The codes of those who work on it. The server has them by their work, and isn't told them at the end. */
  readonly otherAcWorkers: readonly string[];
};

/**
 * The texts of which the user knows, for each field that they have changed: the one that stood there before, those that they have sent, and those
 * of colleagues that they have read. Any other text there is a colleague's.
 */
export type KnownTexts = { readonly [Name in keyof HeaderEntries]?: readonly string[] };

export type SavedFields = Pick<WorkOrderHeader, Field['header']>;
export type StartAndEnd = Pick<SubmittingWorkOrderEndViewModelInput, Field['startAndEnd']>;
export type Update = Pick<UpdateWorkOrderDtoInput, Field['update']>;

/** A record that has a member for each field. */
export const recordOfFields = <Whole extends object>(
  member: (name: FieldName, field: HeaderField) => readonly [name: string, value: unknown],
) => Object.fromEntries(Object.entries(headerFields).map(([name, field]) => member(name as FieldName, field))) as Whole;
