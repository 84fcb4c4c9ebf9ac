/** Cells of a sheet, by the numbers of their rows and columns; the first ones are 1. */
export interface Range {
  top: number;
  left: number;
  bottom: number;
  right: number;
}

/** A whole column reaches down to this row, a whole row to this column. */
export const lastCell = { row: 1_048_576, column: 16_384 };

/** "B12" is row 12 of column 2. */
export function readReference(reference = ''): { row: number; column: number } | undefined {
  const [, letters, row] = /^\$?([A-Z]{1,3})\$?(\d+)$/i.exec(reference) ?? [];
  if (!letters) return;
  let column = 0;
  for (let index = 0; index < letters.length; index++) column = column * 26 + (letters.charCodeAt(index) & 31);
  return { row: Number(row), column };
}

/** "A1:C3"; nothing when it is no range. */
export function readRange(reference = ''): Range[] {
  const [first, last] = reference.split(':').map((cell) => readReference(cell));
  return first && last ? [{ top: first.row, left: first.column, bottom: last.row, right: last.column }] : [];
}

/** The place of a number in a sorted list; if it isn't there, the place where it would be. */
export function placeAmong(numbers: readonly number[], number: number): number {
  let [from, to] = [0, numbers.length];
  while (from < to) {
    const middle = (from + to) >> 1;
    if ((numbers[middle] ?? 0) < number) from = middle + 1;
    else to = middle;
  }
  return from;
}
