import type { Cell, Column } from './ticket.ts';

/** The lines of a row: more than one when a column wraps. */
export function rowLines(columns: readonly Column[], separator: string, texts: readonly Cell[], lineWidth: number): string[] {
  const cells = withWidths(columns, separator, lineWidth).map((column, index) => ({ ...column, text: (texts[index] ?? '').trim() }));
  const lines: string[] = [];
  do {
    lines.push(cells.map(({ text, width, align }) => fitted(text.slice(0, width), width, align)).join(separator));
    for (const cell of cells) cell.text = cell.wrap && cell.width ? cell.text.slice(cell.width).trim() : '';
  } while (cells.some(({ text }) => text));
  return lines;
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
