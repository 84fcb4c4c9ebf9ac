import { type Border, type Borders, type Letters, merged, type ParagraphFormat } from './blocks.ts';

/** The lines around some cells, and those across and down between them. */
export type Lines = Borders & { across?: Border; down?: Border };

/** How a part of a table looks: the whole one ("wholeTbl"), its first row ("firstRow"), every other row ("band1Horz") and so on. */
export interface TablePart {
  letters?: Letters;
  paragraph?: ParagraphFormat;
  lines?: Lines;
  fill?: string;
}

export type TableStyle = Readonly<Record<string, TablePart>>;

export const joinedParts = (...parts: (TablePart | undefined)[]): TablePart => ({
  letters: merged(...parts.map((part) => part?.letters)),
  paragraph: merged(...parts.map((part) => part?.paragraph)),
  lines: merged(...parts.map((part) => part?.lines)),
  fill: parts.findLast((part) => part?.fill)?.fill,
});

/** Which parts of the style the author wants to see. */
export type ShownParts = Record<'firstRow' | 'lastRow' | 'firstColumn' | 'lastColumn' | 'rowBands' | 'columnBands', boolean>;

/** A cell, which may take several rows and columns, in a table of `size`. */
export interface CellPlace {
  row: number;
  column: number;
  rows: number;
  columns: number;
}

export function cellLook(style: TableStyle, shown: ShownParts, place: CellPlace, size: Pick<CellPlace, 'rows' | 'columns'>) {
  const isFirst = { row: place.row === 0, column: place.column === 0 };
  const isLast = { row: place.row + place.rows >= size.rows, column: place.column + place.columns >= size.columns };
  const vertical = shown.firstRow && isFirst.row ? 'firstRow' : shown.lastRow && isLast.row ? 'lastRow' : undefined;
  const horizontal = shown.firstColumn && isFirst.column ? 'firstCol' : shown.lastColumn && isLast.column ? 'lastCol' : undefined;
  const band = (index: number, hasFirst: boolean) => ((index - (hasFirst ? 1 : 0)) % 2 ? 2 : 1);
  // The later ones are stronger.
  const names = [
    'wholeTbl',
    !horizontal && shown.columnBands && `band${band(place.column, shown.firstColumn)}Vert`,
    !vertical && shown.rowBands && `band${band(place.row, shown.firstRow)}Horz`,
    horizontal,
    vertical,
    vertical && horizontal && corners[vertical + horizontal],
  ];
  const parts = names.flatMap((name) => (name && style[name] ? [{ name, part: style[name] }] : []));
  const borders = parts.map(({ name, part: { lines = {} } }): Borders => {
    // A row of the style has its own edge above and below each cell, a column at the sides.
    const isRow = /Row|Horz|Cell/.test(name);
    const isColumn = /Col|Vert|Cell/.test(name);
    return {
      top: isRow || isFirst.row ? lines.top : lines.across,
      bottom: isRow || isLast.row ? lines.bottom : lines.across,
      left: isColumn || isFirst.column ? lines.left : lines.down,
      right: isColumn || isLast.column ? lines.right : lines.down,
    };
  });
  return { ...joinedParts(...parts.map(({ part }) => part)), borders: merged(...borders) };
}

const corners: Record<string, string> = {
  firstRowfirstCol: 'nwCell',
  firstRowlastCol: 'neCell',
  lastRowfirstCol: 'swCell',
  lastRowlastCol: 'seCell',
};
