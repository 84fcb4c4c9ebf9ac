import { numberOf, points } from '../package/units.ts';
import { inside, isOn, type XmlElement } from '../package/xml.ts';
import type { Block, Border, Borders, Cell, Row, Side, Table } from './document.ts';
import { alignments, bordersOf, fillOf, merged, settingOf } from './formats.ts';
import { joined, type Style, type TablePart } from './styles.ts';

/** What a cell hands down to the text in it. */
export type Surroundings = Pick<TablePart, 'letters' | 'paragraph' | 'fill'>;

/** `read` gets a cell, and answers what stands in it. */
export function readTable(table: XmlElement, style: Style, read: (cell: XmlElement, around: Surroundings) => Block[]): Table {
  const properties = inside(table, 'w:tblPr');
  const shown = throughWrappers(table, 'w:tr').filter((row) => !['w:del', 'w:hidden'].some((name) => inside(row, 'w:trPr', name)));
  const places = shown.map(placesIn);
  const widths = columnWidths(table, places.flat());
  const bandsOf = partNames(properties, shown, widths.length);
  const tableBorders = bordersOf(inside(properties, 'w:tblBorders'));

  const rows = shown.map((row, rowIndex): Row => {
    const cells = (places[rowIndex] ?? []).flatMap((place): Cell[] => {
      const { element, column, columns } = place;
      if (place.isContinued) return [];
      const below = places.slice(rowIndex + 1).findIndex((others) => !others.some((other) => other.column === column && other.isContinued));
      const rows = below < 0 ? places.length - rowIndex : below + 1;
      const cellProperties = inside(element, 'w:tcPr');
      const edges = {
        top: rowIndex === 0,
        bottom: rowIndex + rows === places.length,
        left: column === 0,
        right: column + columns >= widths.length,
      };
      const names = ['wholeTable', ...bandsOf(rowIndex, column, edges.right)];
      const parts = names.flatMap((name) => style.parts[name] ?? []);
      const look = joined(...parts);
      const fill = fillOf(inside(cellProperties, 'w:shd')) ?? look.fill;
      const borders = merged<Borders>(
        atEdges(merged(style.parts.wholeTable?.borders, tableBorders), edges),
        ...names.map((name) => atEdges(style.parts[name]?.cellBorders, partEdges(name, edges))),
        bordersOf(inside(cellProperties, 'w:tcBorders')),
      );
      const anchor = anchors[settingOf(inside(cellProperties, 'w:vAlign')) ?? ''];
      const blocks = read(element, { letters: look.letters, paragraph: look.paragraph, fill });
      return [{ blocks, columns, rows, borders, fill, anchor }];
    });
    return { height: points(settingOf(inside(row, 'w:trPr', 'w:trHeight')), 'twips'), cells };
  });
  return {
    kind: 'table',
    widths,
    align: alignments[settingOf(inside(properties, 'w:jc')) ?? ''],
    indent: points(inside(properties, 'w:tblInd')?.attributes['w:w'], 'twips') ?? 0,
    rows,
  };
}

const anchors: Record<string, Cell['anchor']> = { center: 'middle', bottom: 'bottom' };

/** Forms lay their fields around whole rows and cells. */
export function throughWrappers(element: XmlElement | undefined, name: string): XmlElement[] {
  return (element?.children ?? []).flatMap((child) => {
    if (child.name === name) return [child];
    return ['w:sdt', 'w:sdtContent', 'w:customXml', 'w:ins'].includes(child.name) ? throughWrappers(child, name) : [];
  });
}

interface Place {
  element: XmlElement;
  column: number;
  columns: number;
  /** The cell above goes on here. */
  isContinued: boolean;
}

function placesIn(row: XmlElement): Place[] {
  let column = numberOf(settingOf(inside(row, 'w:trPr', 'w:gridBefore'))) ?? 0;
  return throughWrappers(row, 'w:tc').map((element) => {
    const properties = inside(element, 'w:tcPr');
    const columns = Math.max(numberOf(settingOf(inside(properties, 'w:gridSpan'))) ?? 1, 1);
    const merge = inside(properties, 'w:vMerge');
    const place = { element, column, columns, isContinued: !!merge && settingOf(merge) !== 'restart' };
    column += columns;
    return place;
  });
}

/** Cells know their widths better than the table: some programs give it the same number for all columns. */
function columnWidths(table: XmlElement, places: Place[]): number[] {
  const count = Math.max(0, ...places.map(({ column, columns }) => column + columns));
  const grid = inside(table, 'w:tblGrid')?.children ?? [];
  return Array.from({ length: count }, (_, index) => {
    const own = places.find(({ column, columns }) => column === index && columns === 1);
    const { 'w:w': width, 'w:type': unit } = inside(own?.element, 'w:tcPr', 'w:tcW')?.attributes ?? {};
    const said = unit === 'dxa' ? points(width, 'twips') : undefined;
    return said || points(grid[index]?.attributes['w:w'], 'twips') || 0;
  });
}

/** Which parts of its style a cell belongs to, the strongest last. */
function partNames(properties: XmlElement | undefined, rows: XmlElement[], columnCount: number) {
  const look = inside(properties, 'w:tblLook');
  const bits = Number.parseInt(settingOf(look) ?? '0', 16);
  const has = (name: string, bit: number) => (look?.attributes[`w:${name}`] === undefined ? !!(bits & bit) : isOn(look, `w:${name}`));
  /** Rows may also say it themselves. */
  const says = (row: number, digit: number) => settingOf(inside(rows[row], 'w:trPr', 'w:cnfStyle'))?.[digit] === '1';
  const hasFirstRow = has('firstRow', 0x20) || says(0, 0);
  const hasLastRow = has('lastRow', 0x40) || says(rows.length - 1, 1);
  const hasFirstColumn = has('firstColumn', 0x80);
  const hasLastColumn = has('lastColumn', 0x100);
  const band = (index: number, hasFirst: boolean) => ((index - (hasFirst ? 1 : 0)) % 2 ? 2 : 1);
  return (row: number, column: number, endsRow: boolean): string[] => {
    const isFirstRow = hasFirstRow && row === 0;
    const isLastRow = hasLastRow && row === rows.length - 1;
    const isFirstColumn = hasFirstColumn && column === 0;
    const isLastColumn = hasLastColumn && endsRow && columnCount > 1;
    const corner = `${isFirstRow ? 'n' : isLastRow ? 's' : ''}${isFirstColumn ? 'w' : isLastColumn ? 'e' : ''}Cell`;
    return [
      ...(has('noVBand', 0x400) || isFirstColumn || isLastColumn ? [] : [`band${band(column, hasFirstColumn)}Vert`]),
      ...(has('noHBand', 0x200) || isFirstRow || isLastRow ? [] : [`band${band(row, hasFirstRow)}Horz`]),
      ...(isFirstColumn ? ['firstCol'] : isLastColumn ? ['lastCol'] : []),
      ...(isFirstRow ? ['firstRow'] : isLastRow ? ['lastRow'] : []),
      ...(corner.length === 6 ? [corner] : []),
    ];
  };
}

type Edges = Record<Side, boolean>;

/** A row of the style has an edge of its own above and below each cell, a column at its sides. */
function partEdges(name: string, edges: Edges): Edges {
  if (/Row|Horz|Cell/.test(name)) return { ...edges, top: true, bottom: true, ...(name.endsWith('Cell') && { left: true, right: true }) };
  return /Col|Vert/.test(name) ? { ...edges, left: true, right: true } : edges;
}

/** Inside, the lines between cells count. */
function atEdges(borders: (Borders & { across?: Border; down?: Border }) | undefined, edges: Edges): Borders {
  return {
    top: edges.top ? borders?.top : borders?.across,
    bottom: edges.bottom ? borders?.bottom : borders?.across,
    left: edges.left ? borders?.left : borders?.down,
    right: edges.right ? borders?.right : borders?.down,
  };
}
