import type { ReactNode } from 'react';
import type { Barcode } from '../../scanning/codes/barcode.ts';
import type { DocumentType } from '../../session/user.ts';
import type { TextKey } from '../../text/texts.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import type { LineTab, WorkOrder } from '../editor/workOrder.ts';
import { imageLines } from './images/imageLines.tsx';
import { materialLines } from './material/materialLines.tsx';
import { receptionLines } from './receptions/receptionLines.tsx';
import { reclamationLines } from './reclamationLines.ts';
import { serviceLines } from './serviceLines.tsx';
import { workLines } from './work/workLines.tsx';

// The lines of a work order are of six kinds. Each is a record in a file of its own, like serviceLines.tsx, and has a line in the table
// below. The rest is the same for all: LinesTab shows the lines, LinePage is the form, enterLines.ts picks, saves and deletes.
//
// To add a kind: write its `LineKind`, beginning with what the user enters (texts as typed); its fields are a component that draws one entry and
// reports changes. Its texts go into texts.json, a new picker is a page in `src/app/pages.ts`. Whether lines may be added, changed or deleted is
// decided in `lineRights` (editor/rights.ts); a kind can narrow that down for a single line with `mayChange`, and refuse to delete one with
// `refusal`.

/** Everything that people can do with lines of one kind. `Entry` is what stands in the form. */
export interface LineKind<Line, Entry> {
  /** The work order's list that has them. */
  list: Exclude<keyof WorkOrder, 'workMove'>;
  /** The number that tells a line from all others. */
  numberOf(line: Line): number | null;
  /** On the button that adds one. */
  add: TextKey;
  card(line: Line): LineSummary;
  /** Lines that are pictures stand as tiles, with nothing but their title. */
  Picture?(props: { line: Line }): ReactNode;
  /** Heads the details that are shown of a line that can't be changed. */
  overview: TextKey;
  details(line: Line): Details;
  /** What can be entered, and isn't among them. */
  moreDetails?(line: Line): Details;

  /** The user chooses what the new line is about. `scanned`: they began with a code. */
  pick(workOrder: OpenWorkOrder, scanned?: Barcode): Promise<Entry | undefined>;
  /** The same after "save and new", where that differs. `last` is what was saved. */
  pickNext?(workOrder: OpenWorkOrder, last: Entry): Promise<Entry | undefined>;
  /** Whether there is a "save and new"; there is unless this says no. */
  hasNext?(type: DocumentType): boolean;
  /** Tells what "save and new" does here, where it isn't what people expect. */
  nextNote?: TextKey;
  /** A code begins a new line. */
  isScanned?: boolean;
  entryOf(line: Line): Entry;
  /** The line that comes of an entry, but for its place on the work order. `line` is the one that is changed. */
  lineOf(entry: Entry, line?: Line): Line;
  title(isNew: boolean): TextKey;
  /** Picking is work already, such as taking a picture: the user is asked before they leave the form. */
  isWorkPicked?: boolean;
  Fields(props: FieldsProps<Entry, Line>): ReactNode;
  /** A reason not to save it, beside those that its fields tell. */
  problem?(entry: Entry, type: DocumentType): TextKey | undefined;
  /** Asked before it is saved, about what the user has changed. */
  question?(entry: Entry, changes: Partial<Entry>): string | undefined;
  /** Answers the line as the server has it by then. `line` is the one that is changed. */
  save(entry: Entry, workOrder: OpenWorkOrder, line: Line | undefined): Promise<Line>;
  /** Whether a new line may be what was saved as `entry`, when no answer has told its number. */
  cameOf(line: Line, entry: Entry): boolean | Promise<boolean>;

  /**
   * Called while the user sees the line; its answer tells whether the line with that number is still the same one. Without this, its article and
   * its worker tell.
   */
  recognize?(seen: Line): (present: Line) => Promise<boolean>;

  deleteQuestion: TextKey;
  delete(line: Line, acKey: string): Promise<unknown>;
  /** Takes from the device what it keeps of a line that is deleted. */
  forget?(line: Line, acKey: string): Promise<unknown>;
  /** Why this line can't be deleted. */
  refusal?(line: Line, workOrder: WorkOrder): TextKey | undefined;
  mayChange?(line: Line, workOrder: OpenWorkOrder): boolean;
  /** A changed line moves to the end. */
  movesToEnd?: boolean;
}

export interface FieldsProps<Entry, Line = object> {
  entry: Entry;
  change: (changes: Partial<Entry>) => void;
  workOrder: OpenWorkOrder;
  /** The work order doesn't have it yet. */
  isNew: boolean;
  /** Saves a new line while the form stays open: some things can only be done with a line that the work order has. */
  ensureSaved: () => Promise<Line | undefined>;
}

/** Labels with what they say; what says nothing is left out. */
export type Details = readonly (readonly [label: TextKey, text: string | null | undefined])[];

export interface LineSummary {
  title: string;
  /** At the right end of the title's line. */
  aside?: string;
  figures: Details;
  note?: string | null;
  /** Its name in the question before it is deleted. */
  name: string;
  /** It is the user's. */
  isOwn?: boolean;
  /** Nothing was entered yet: users who may enter something see it in red. */
  isEmpty?: boolean;
}

/** A line and what is entered of it, of whatever kind. */
export type AnyLine = object;
export type AnyLineKind = LineKind<AnyLine, object>;

export const lineKinds: Record<LineTab, AnyLineKind> = {
  reception: receptionLines as AnyLineKind,
  specification: workLines as AnyLineKind,
  service: serviceLines as AnyLineKind,
  material: materialLines as AnyLineKind,
  reclamations: reclamationLines as AnyLineKind,
  images: imageLines as AnyLineKind,
};
