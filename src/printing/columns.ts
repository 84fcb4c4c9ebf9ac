/** The papers of receipt printers. The small one is that of printers built into a terminal. */
export type Paper = 'small 58 mm' | '58 mm' | '80 mm' | '112 mm';

export const charactersInLine: Record<Paper, number> = { 'small 58 mm': 32, '58 mm': 42, '80 mm': 64, '112 mm': 92 };

/** The same lines as a picture is printed, in dots. */
export const dotsInLine: Record<Paper, number> = { 'small 58 mm': 384, '58 mm': 384, '80 mm': 576, '112 mm': 832 };

/** The paper of a printer, by the width that its user has chosen, in millimetres. */
export function paperOf(width: number | null | undefined, { isBuiltIn }: { isBuiltIn: boolean }): Paper {
  if (width === 80) return '80 mm';
  if (width === 112 || width === 120) return '112 mm';
  return isBuiltIn ? 'small 58 mm' : '58 mm';
}

/** In millimetres, as it is chosen. */
export const paperWidth = (chosen: number | null | undefined) => Number.parseInt(paperOf(chosen, { isBuiltIn: false }), 10);

export interface Column {
  /** In characters. Columns without one share what the others leave. */
  width?: number;
  align?: 'right';
  /** A text that doesn't fit goes on in the next line; otherwise it is cut off. */
  wrap?: boolean;
}

export type Cell = string | null | undefined;

interface RowCell extends Column {
  width: number;
  text: string;
  /** With a blank before the next cell. */
  needed: number;
}

/** The lines of a row: more than one when a column wraps. */
export function rowLines(columns: readonly Column[], separator: string, texts: readonly Cell[], lineWidth: number): string[] {
  const cells = withWidths(columns, separator, lineWidth).map((column, index) => {
    const text = (texts[index] ?? '').trim();
    return { ...column, text, needed: text.length + (separator || index === columns.length - 1 ? 0 : 1) };
  });
  const numbersBelow = cells.flatMap((cell, index) => {
    if (!isNumber.test(cell.text)) return [];
    return makeRoom(cell, cells) ? [] : below(cells, index, separator, lineWidth);
  });
  const lines: string[] = [];
  do {
    lines.push(cells.map(({ text, width, align }) => fitted(text.slice(0, width), width, align)).join(separator));
    for (const cell of cells) cell.text = cell.wrap && cell.width ? cell.text.slice(cell.width).trim() : '';
  } while (cells.some(({ text }) => text));
  return [...lines, ...numbersBelow];
}

/** A number may have its unit, 1.234,50 EUR, and that of a bill names the till: 25/POSL1/1. */
const isNumber = /^(-?\d[\d.,]*( ?\D{1,3})?|\d+\/\w+\/\w+)$/;

/** Half a number would be another number: one that is too long takes the blanks of the others. False: they haven't enough. */
function makeRoom(cell: RowCell, cells: RowCell[]): boolean {
  const blanks = (other: RowCell) => (other === cell ? 0 : Math.max(0, other.width - other.needed));
  if (cell.text.length > cells.reduce((room, other) => room + blanks(other), cell.width)) return false;
  for (const other of cells.toReversed()) {
    const given = Math.max(0, Math.min(cell.needed - cell.width, blanks(other)));
    cell.width += given;
    other.width -= given;
  }
  return true;
}

/** A number that has no room beside the others stands in a line of its own, as far as possible where its column is. */
function below(cells: RowCell[], index: number, separator: string, lineWidth: number): string {
  const cell = cells[index] as RowCell;
  const { text, width, align } = cell;
  const start = cells.slice(0, index).reduce((sum, other) => sum + other.width + separator.length, 0);
  const place = Math.min(align ? start + width - text.length : start, lineWidth - text.length);
  Object.assign(cell, { text: '', needed: 0 });
  return `${' '.repeat(Math.max(0, place))}${text}`.padEnd(lineWidth);
}

const fitted = (text: string, width: number, align?: 'right') => (align ? text.padStart(width) : text.padEnd(width));

/** The columns without a width share what is left; the first ones get what can't be shared evenly. */
function withWidths(columns: readonly Column[], separator: string, lineWidth: number) {
  const taken = columns.reduce((sum, { width = 0 }) => sum + width, separator.length * (columns.length - 1));
  let left = lineWidth - taken;
  let sharing = columns.filter(({ width }) => width === undefined).length;
  if (sharing && left <= 0) throw new Error('No more splits to make a column!');
  if (!sharing && left) throw new Error(`Total text width (${taken}) is different than page size (${lineWidth})`);
  return columns.map((column) => {
    if (column.width !== undefined) return { ...column, width: column.width };
    const width = Math.ceil(left / sharing--);
    left -= width;
    return { ...column, width };
  });
}
