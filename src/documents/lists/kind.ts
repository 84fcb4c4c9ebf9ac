import type { Rows } from '../../server/rows.ts';
import type { TextKey } from '../../text/texts.ts';
import type { Action } from '../../ui/actions.tsx';
import type { Filters } from '../../ui/lists/filters.ts';
import type { SortOrder } from '../../ui/lists/sorting.ts';
import type { SavedDocument } from '../concluding/concludedKinds.ts';
import type { Listing } from './listing.ts';

/**
 * A kind of document as its list needs it: goods moves, orders, woex documents. It is data and small functions, without a screen, and lies in
 * the folder of its domain; `src/moves/moves.ts` shows one. The list (`DocumentList`) never asks which kind it shows.
 *
 * The question to the server is made of `limits`, `filters` and `order`, pure functions of the `Listing`. A mistake there shows people documents
 * that they must not see, so each kind has a table of cases (`startVariables` in `testing.ts`).
 */
export interface DocumentKind<Row extends ListedDocument, Values extends object, Variables, Field extends string> {
  /** The documents, a page at a time. */
  rows: (variables: Variables) => Rows<Row>;
  /** The limits of what the user may see, whatever the filters. */
  limits: (list: Listing) => Partial<Variables>;
  filters: (list: Listing) => Filters<Values, Variables>;
  /** Filters that the user sets before choosing a document. */
  askedFirst?: (list: Listing) => (keyof Values & string)[];
  sortFields: Record<Exclude<Field, '%future added value'>, TextKey>;
  order: (list: Listing) => SortOrder<Exclude<Field, '%future added value'>>;
  /** Which goods of a source a new document takes. */
  modifierChar?: (values: Values) => string | undefined;
  /** The filters that show one customer's documents, for lists where only those can be taken together. Without a document, those of anybody. */
  together?: (document: Row | undefined, list: Listing) => Partial<Values>;

  /** The document in the list. */
  card: (document: Row, list: Listing) => Card;
  /** The document opened. */
  sheet: (document: Row, list: Listing) => DocumentSheet;
  lines: (document: Row, list: Listing) => Promise<SavedLine[]>;
  /** Deletes a line on the server. Without it, lines stay. */
  removeLine?: (variables: { acKey: string; anNo: number; docType: number }) => Promise<unknown>;
  /** Whether its lines have to stay all the same. */
  keepsLines?: (document: Row, list: Listing) => boolean;

  /** The actions on the document, in this order; `actions.ts` has those that several kinds offer. */
  actions: (document: Row, list: Listing) => DocumentAction[];
  /** All that its ticket says. */
  fetch: (acKey: string) => Promise<SavedDocument>;
  /** The test id of the button that prints all listed documents, and the name of their common PDF; without them there is no such button. */
  printAll?: { button: string; file: string };
}

export interface ListedDocument {
  acKey: string | null;
  /** The code of its type. */
  acDocType: string | null;
}

/** A value with its label. */
export interface Figure {
  label: string;
  value: string;
  isFaded?: boolean;
}

export interface Card {
  /** Beside the key. */
  date: string;
  /** One below the other; those without a value are left out. */
  figures: Figure[];
  /** At their right. */
  amount?: Figure;
  /** Side by side below them. */
  references?: Figure[];
  notes: (string | null | undefined)[];
  state?: 'errored' | 'succeeded' | 'warning';
}

export interface DocumentSheet {
  title: string | null | undefined;
  /** Groups with a line between them. */
  figures: SheetFigure[][];
  notes: (string | null | undefined)[];
}

export interface SheetFigure extends Figure {
  isBold?: boolean;
  tone?: 'error' | 'success';
  /** Says more when it is tapped. */
  details?: string;
}

export interface SavedLine {
  anNo: number;
  name: string | null | undefined;
  code: string | null | undefined;
  cells: Figure[];
  /** Stands at the end, as the sum does. */
  total?: Figure;
  note?: string | null;
  serials?: Serial[];
}

export interface Serial {
  /** Some are put together from several fields, each with its name. */
  parts: { name?: string; text: string }[];
  /** Left out when it is one. */
  quantity?: string;
}

/** Something that can be done with a listed document. */
export interface DocumentAction extends Action {
  /** The list asks again after it, unless it answers false: then nothing came of it. */
  changes?: boolean;
}
