import { type Cell, type Column, charactersInLine, type Paper } from './columns.ts';

/**
 * A ticket says what stands on the paper of a receipt printer. How it gets there is the printers' business. It is a function of the paper:
 *
 *     export const parcelTicket = (parcel: Parcel): Ticket => (paper) => [
 *       title('Paket'),
 *       bold(row('Broj', parcel.number)),
 *       rule,
 *       parcel.items.map(({ name, quantity }) => row(name, formatNumber(quantity))),
 *       parcel.note && line(parcel.note),
 *       paper !== 'small 58 mm' && qrCode(parcel.address),
 *       feed(3),
 *     ];
 *
 * Parts that are missing (`false`, `undefined`, '') print nothing; an empty line is `line('')`. Tests read a ticket as text:
 * `expect(ticketText(parcelTicket(parcel), '58 mm')).toBe(…)`. To print it: `await printTicket(parcelTicket(parcel))`.
 */
export type Ticket = (paper: Paper) => Content;

export type Content = TicketOperation | readonly Content[] | false | null | undefined | '' | 0;

/** How much larger than usual letters are: 1 is double, 2 is three times. */
interface Enlargement {
  width?: number | null;
  height?: number | null;
}

interface Look {
  bold?: boolean;
  size?: Enlargement;
}

export type Alignment = 'left' | 'center' | 'right';

/** The operations that print letters. */
export type Writing = Look &
  (
    | { kind: 'title'; text: string }
    | { kind: 'line'; text: string; position: Alignment }
    | { kind: 'rule' }
    | { kind: 'row'; columns: readonly Column[]; separator: string; cells: readonly Cell[] }
    | { kind: 'feed'; lines: number }
  );

export type TicketPicture =
  | { kind: 'image'; bytes: ArrayLike<number>; position: Alignment; maxWidth?: number; enhanceContrast?: boolean }
  | { kind: 'qrCode'; text: string }
  | { kind: 'pdf417'; text: string; vertical: boolean };

export type TicketOperation = Writing | TicketPicture;

export const isPicture = (operation: TicketOperation): operation is TicketPicture => ['image', 'qrCode', 'pdf417'].includes(operation.kind);

/** In large bold letters. */
export const title = (text: string): Writing => ({ kind: 'title', text });

/** A text with line breaks gives several lines; the printer breaks one that is too long. */
export const line = (text: string, position: Alignment = 'left'): Writing => ({ kind: 'line', text, position });

/** Dashes across the paper. */
export const rule: Writing = { kind: 'rule' };

/** Moves the paper on by empty lines, as at the end, so that it can be torn off. */
export const feed = (lines: number): Writing => ({ kind: 'feed', lines });

/**
 * For rows that share their columns:
 *
 *     const items = columns([{ width: 24, wrap: true }, {}, { width: 15, align: 'right' }]);
 *     [items('Naziv', 'JM', 'Iznos'), items('Vijak M8', 'kom', '1,20'), items('', '', dashes)]
 *
 * A separator stands between the columns and doesn't count to their widths.
 */
export const columns =
  (columns: readonly Column[], separator = '') =>
  (...cells: Cell[]): Writing => ({ kind: 'row', columns, separator, cells });

/** In a cell, a line below the numbers above it. */
export const dashes = '-'.repeat(Math.max(...Object.values(charactersInLine)));

/** Texts in columns of the same width, the last one at the right edge. */
export const row = (...cells: Cell[]) => columns(evenColumns(cells.length))(...cells);

/** Texts in columns of the same width with a blank between them, for texts that may fill theirs. */
export const spacedRow = (...cells: Cell[]) => columns(evenColumns(cells.length), ' ')(...cells);

const evenColumns = (count: number) => Array.from({ length: count }, (_, index): Column => (index === count - 1 ? { align: 'right' } : {}));

export const bold = (...content: Content[]) => withLook(content, { bold: true });

/** `enlarged({ height: 1 }, …)` prints letters of double height. */
export const enlarged = (size: Enlargement, ...content: Content[]) => withLook(content, { size });

const withLook = (content: Content, look: Look) =>
  operationsOf(content).map((operation) => (isPicture(operation) ? operation : { ...operation, ...look }));

interface ImageLook {
  position?: Alignment;
  /** The length of the longer side, in dots; most of the paper's width without it. */
  maxWidth?: number;
  enhanceContrast?: boolean;
}

/** A PNG or JPEG file, such as the company's logo or a signature. One that can't be read prints nothing. */
export const image = (bytes: ArrayLike<number>, { position = 'center', ...look }: ImageLook = {}): TicketOperation => ({
  kind: 'image',
  bytes,
  position,
  ...look,
});

export const qrCode = (text: string): TicketOperation => ({ kind: 'qrCode', text });

/** The code of a payment slip. Upright it can be larger than the paper is wide; only printers built into a terminal can do that. */
export const pdf417 = (text: string, { vertical = false } = {}): TicketOperation => ({ kind: 'pdf417', text, vertical });

export function operationsOf(content: Content): TicketOperation[] {
  if (!content) return [];
  return Array.isArray(content) ? content.flatMap(operationsOf) : [content as TicketOperation];
}
