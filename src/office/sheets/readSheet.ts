import type { Part } from '../package/officePackage.ts';
import { numberOf } from '../package/units.ts';
import { childrenOf, inside, isTrue, readXml, type XmlElement } from '../package/xml.ts';
import { type CellSources, cellContent } from './cellContent.ts';
import { lastCell, placeAmong, type Range, readRange, readReference } from './ranges.ts';
import type { CellLook } from './readLooks.ts';
import { textWidth } from './textWidth.ts';

/** Only what its author shows: hidden rows and columns are left out. */
export interface Worksheet {
  name: string;
  columns: SheetColumn[];
  rows: SheetRow[];
}

export interface SheetColumn {
  width: number;
  look?: number;
}

export interface SheetRow {
  height: number;
  /** The look of the cells that the row doesn't have. */
  look?: number;
  /** See `cellsOf`. */
  packed: string;
}

/**
 * The cells of a row, from left to right. Until it is drawn they are a text: a page that got a hundred thousand of them at once would stand still.
 */
export const cellsOf = (row: SheetRow): SheetCell[] => JSON.parse(row.packed);

export interface SheetCell extends ReturnType<typeof cellContent> {
  /** Its place among the sheet's columns. */
  column: number;
  /** Its place among the workbook's looks. */
  look: number;
  /** How many it covers. No row at all: it is itself covered by one above, which goes on here. */
  columns?: number;
  rows?: number;
  /** The look of the last cell that it covers, which has the borders on that side. */
  lastLook?: number;
}

/** A row or column as the file has it, with its number; the first one is 1. */
type Numbered<Item> = Item & { number: number; isHidden?: boolean };

type Line = Omit<SheetRow, 'packed'> & { cells: SheetCell[] };

/** So many rows fill most screens. */
const firstRows = 50;

/** Reads a sheet. `showFirst` gets the beginning of a long one, while the rest is still being read. */
export async function readSheet(part: Part, name: string, sources: CellSources, showFirst: (sheet: Worksheet) => void): Promise<Worksheet> {
  const text = await part.text();
  const around = readXml(withoutRows(text));
  const rows: Numbered<Line>[] = [];
  let cells: SheetCell[] = [];
  // What lies beyond the last row or column of office programs isn't kept: it would fill the device.
  readXml(text, {
    'x:c': (cell) => {
      const column = readReference(cell.attributes.r)?.column ?? (cells.at(-1)?.column ?? 0) + 1;
      if (column <= lastCell.column) cells.push({ column, look: numberOf(cell.attributes.s) ?? 0, ...cellContent(cell, sources) });
    },
    'x:row': (row) => {
      const number = numberOf(row.attributes.r) ?? (rows.at(-1)?.number ?? 0) + 1;
      const own = cells;
      cells = [];
      if (number > lastCell.row) return;
      rows.push({ number, ...readRow(row), cells: own });
      if (rows.length === firstRows) showFirst(makeSheet(name, around, rows.map(copyOf), sources.looks));
    },
  });
  return makeSheet(name, around, rows, sources.looks);
}

/** The sheet without its rows. That is little text, which is read first: it tells, for example, which cells are merged. */
function withoutRows(sheet: string): string {
  const [opening, prefix = ''] = /<([\w.-]+:)?sheetData[\s>]/.exec(sheet) ?? [];
  const end = sheet.lastIndexOf(`</${prefix}sheetData`);
  return opening && end >= 0 ? sheet.slice(0, sheet.indexOf(opening)) + sheet.slice(sheet.indexOf('>', end) + 1) : sheet;
}

function makeSheet(name: string, sheet: XmlElement, read: Numbered<Line>[], looks: CellLook[]): Worksheet {
  const merged = childrenOf(inside(sheet, 'x:mergeCells'), 'x:mergeCell').flatMap(({ attributes }) => readRange(attributes.ref));
  const allColumns = readColumns(sheet, [...read.map(({ cells }) => cells.at(-1)?.column ?? 0), ...merged.map(({ right }) => right)]);
  const used = usedRange(read, merged, { looks, columns: allColumns });
  const rows = shownRows(read, used.bottom, inside(sheet, 'x:sheetFormatPr'));
  const columns = allColumns.slice(0, used.right).filter(({ isHidden }) => !isHidden);
  placeCells(read, merged, { rows, columns });
  makeRoom(columns, rows, looks);
  return { name, columns, rows: rows.map(({ height, look, cells }) => ({ height, look, packed: JSON.stringify(cells) })) };
}

/** For a sheet that is made while the rest is still being read: making one gives the cells other places. */
const copyOf = (row: Numbered<Line>) => ({ ...row, cells: row.cells.map((cell) => ({ ...cell })) });

/** How a row looks without its cells. */
function readRow({ attributes: { ht, s, customFormat, hidden } }: XmlElement) {
  return {
    height: numberOf(ht) ?? Number.NaN,
    look: isTrue(customFormat) ? numberOf(s) : undefined,
    isHidden: isTrue(hidden) || ht === '0',
  };
}

/** So many coloured or framed columns without a text may follow the last one with a text: programs colour whole rows, which never end. */
const longestMargin = 20;

/** Up to the last cell with a text, colour or border. Programs like to write thousands of empty ones behind it. */
function usedRange(rows: Numbered<Line>[], merged: Range[], { looks, columns }: { looks: CellLook[]; columns: Numbered<SheetColumn>[] }) {
  const isSeen = ({ text, look, column }: SheetCell) => {
    if (columns[column - 1]?.isHidden) return false;
    const { fill, borders } = looks[look] ?? {};
    return text !== '' || !!borders || (!!fill && fill[0] !== '#FFFFFF');
  };
  const used = { bottom: 0, right: 0 };
  let lastText = 0;
  for (const { number, cells, isHidden } of rows) {
    const seen = isHidden ? [] : cells.filter(isSeen);
    if (!seen.length) continue;
    used.bottom = number;
    used.right = Math.max(used.right, seen.at(-1)?.column ?? 0);
    lastText = Math.max(lastText, seen.findLast(({ text }) => text)?.column ?? 0);
  }
  for (const { top, left, bottom, right } of merged) {
    if (top > used.bottom || left > used.right) continue;
    if (bottom < lastCell.row) used.bottom = Math.max(used.bottom, bottom);
    if (right < lastCell.column) used.right = Math.max(used.right, right);
  }
  used.right = Math.min(used.right, lastText + longestMargin);
  return used;
}

/** So many empty rows stand there one by one; more of them are one high row. */
const longestGap = 50;

/** Without their cells. The file leaves empty rows out. */
function shownRows(read: Numbered<Line>[], last: number, defaults: XmlElement | undefined): Numbered<Line>[] {
  const usual = numberOf(defaults?.attributes.defaultRowHeight) ?? 15;
  const rows: Numbered<Line>[] = [];
  let next = 1;
  const fill = (end: number) => {
    if (isTrue(defaults?.attributes.zeroHeight)) return;
    const step = end - next > longestGap ? end - next : 1;
    for (let number = next; number < end; number += step) rows.push({ number, height: usual * step, cells: [] });
  };
  for (const row of read) {
    if (row.number > last) break;
    fill(row.number);
    if (!row.isHidden) rows.push({ ...row, height: row.height || usual, cells: [] });
    next = row.number + 1;
  }
  fill(last + 1);
  return rows;
}

/** A width is given in characters. */
const character = 5.25;

function readColumns(sheet: XmlElement, needed: number[]): Numbered<SheetColumn>[] {
  const { defaultColWidth, baseColWidth } = inside(sheet, 'x:sheetFormatPr')?.attributes ?? {};
  const usual = numberOf(defaultColWidth) ?? (numberOf(baseColWidth) ?? 8) + 0.71;
  const all = { length: needed.reduce((last, column) => Math.max(last, column), 0) };
  const columns = Array.from(all, (_, index): Numbered<SheetColumn> => ({ number: index + 1, width: usual * character }));
  for (const { attributes } of childrenOf(inside(sheet, 'x:cols'), 'x:col')) {
    const { min, max, width, hidden, style } = attributes;
    for (const column of columns.slice((numberOf(min) ?? 1) - 1, numberOf(max))) {
      column.width = (numberOf(width) ?? usual) * character;
      column.look = numberOf(style);
      column.isHidden = isTrue(hidden) || column.width === 0;
    }
  }
  return columns;
}

/** Puts each cell where it is to be seen. One that covers others hides them, and shows as long as any of them does. */
function placeCells(read: Numbered<Line>[], merged: Range[], shown: { rows: Numbered<Line>[]; columns: Numbered<SheetColumn>[] }) {
  const [rowNumbers, columnNumbers] = [shown.rows, shown.columns].map((lines) => lines.map(({ number }) => number)) as [number[], number[]];
  const coming = merged.toSorted((a, b) => b.top - a.top);
  const placed = new Map<Range, SheetCell>();
  let open: Range[] = [];
  for (const { number: row, cells } of read) {
    if (open.length) open = open.filter(({ bottom }) => bottom >= row);
    while ((coming.at(-1)?.top ?? Number.POSITIVE_INFINITY) <= row) open.push(coming.pop() as Range);
    for (const cell of cells) {
      const { column } = cell;
      const range = open.find(({ left, right }) => left <= column && column <= right);
      const { top, left, bottom, right } = range ?? { top: row, left: column, bottom: row, right: column };
      const first = range && placed.get(range);
      if (first && row === bottom && column === right) first.lastLook = cell.look;
      if (row !== top || column !== left) continue;
      const place = { row: placeAmong(rowNumbers, top), column: placeAmong(columnNumbers, left) };
      cell.column = place.column;
      if (range) {
        cell.rows = placeAmong(rowNumbers, bottom + 1) - place.row;
        cell.columns = placeAmong(columnNumbers, right + 1) - place.column;
        placed.set(range, cell);
      } else if (rowNumbers[place.row] !== row || columnNumbers[place.column] !== column) continue;
      if (cell.rows === 0 || cell.columns === 0) continue;
      shown.rows[place.row]?.cells.push(cell);
      for (let more = 1; more < (cell.rows ?? 1); more++) {
        shown.rows[place.row + more]?.cells.push({ column: cell.column, look: cell.look, text: '', columns: cell.columns, rows: 0 });
      }
    }
  }
  for (const { cells } of shown.rows) cells.sort((a, b) => a.column - b.column);
}

/**
 * Widens columns where the letters of this device need more room than those of office programs. A number or code is never cut off or broken, for it would
 * be taken for another one, and what fits its column there stays in one line. A text may run on behind the last column, where there is one more for it.
 */
function makeRoom(columns: SheetColumn[], rows: Line[], looks: CellLook[]) {
  const given = columns.map(({ width }) => ({ width }));
  let missing = 0;
  for (const { cells } of rows) {
    for (const cell of cells) {
      const { text, column, columns: covered = 1 } = cell;
      const look = looks[cell.look];
      const last = columns[column + covered - 1];
      const room = widthOf(given, column, covered);
      // Counting letters is dear, and most texts are far from the edge.
      if (!text || !last || text.length * (look?.size ?? 11) < room) continue;
      last.width += Math.max(neededWidth(cell, look, room) - widthOf(columns, column, covered), 0);
    }
    const last = cells.findLast(({ text, rows }) => text || rows === 0);
    const look = looks[last?.look ?? 0];
    if (!last || last.side || last.columns || look?.wraps || look?.rotation) continue;
    if (last.text.length > 5) missing = Math.max(missing, textWidth(last.text.slice(0, 100), look).here - widthOf(columns, last.column));
  }
  if (missing > 0) columns.push({ width: missing });
}

function widthOf(columns: readonly SheetColumn[], from: number, count = columns.length): number {
  let width = 0;
  for (let column = from; column < Math.min(from + count, columns.length); column++) width += columns[column]?.width ?? 0;
  return width;
}

/** How much room the content of a cell needs here so that none of it is broken which the `room` in the file has place for. */
function neededWidth({ side, text }: SheetCell, look: CellLook | undefined, room: number): number {
  if (look?.rotation) return 0;
  if (side === 'right' || isCode(text)) return textWidth(text, look).here;
  const widthInRoom = (piece: string) => {
    const { there, here } = textWidth(piece, look);
    return there <= room ? here : 0;
  };
  const whole = widthInRoom(text.slice(0, longestLine));
  if (whole || !look?.wraps) return whole;
  return Math.max(...text.slice(0, longestLine).split(/\s/).map(widthInRoom));
}

/** In letters. No column has room for more of them. */
const longestLine = 1000;

/** A code is a text such as "ART-0001" or "12/2026". */
const isCode = (text: string) => text.length <= 20 && /^\S*\d\S*$/.test(text);
