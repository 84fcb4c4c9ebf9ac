import type { Cell, Column } from './ticket.ts';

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
  for (const cell of cells) if (isNumber.test(cell.text)) makeRoom(cell, cells);
  const lines: string[] = [];
  do {
    lines.push(cells.map(({ text, width, align }) => fitted(text.slice(0, width), width, align)).join(separator));
    for (const cell of cells) cell.text = cell.wrap && cell.width ? cell.text.slice(cell.width).trim() : '';
  } while (cells.some(({ text }) => text));
  return lines;
}

/** Also with its unit: 1.234,50 EUR. */
const isNumber = /^-?\d[\d.,]*( ?\D{1,3})?$/;

/** Half a number would be another number. One that is too long takes the blanks of the others, and if need be goes on in the next line. */
function makeRoom(cell: RowCell, cells: RowCell[]) {
  for (const other of cells.toReversed()) {
    const given = Math.max(0, Math.min(cell.needed - cell.width, other.width - other.needed));
    cell.width += given;
    other.width -= given;
  }
  cell.wrap = true;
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
