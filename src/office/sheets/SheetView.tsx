import { type CSSProperties, memo, type ReactNode, useLayoutEffect, useMemo, useRef } from 'react';
import { classes } from '../../ui/classes.ts';
import { useIsNear } from '../../ui/zoom/useIsNear.ts';
import { breakable } from '../breakable.tsx';
import paper from '../paper.module.css';
import type { LookStyle } from './lookStyle.ts';
import { cellsOf, type SheetCell, type SheetColumn, type SheetRow, type Worksheet } from './readSheet.ts';
import css from './SheetView.module.css';

/** Columns and looks, which all rows of a sheet share. */
interface Grid {
  columns: readonly SheetColumn[];
  /** The left edges of all columns, and last the right edge of the sheet. */
  edges: readonly number[];
  looks: readonly LookStyle[];
}

interface SheetViewProps {
  sheet: Worksheet;
  looks: readonly LookStyle[];
  /** The look of letters in all cells whose own look says nothing else. */
  letters: CSSProperties;
}

/** A table whose rows are drawn while they are in sight or near. */
export function SheetView({ sheet: { columns, rows }, looks, letters }: SheetViewProps) {
  const grid = useMemo(() => {
    const edges = [0];
    for (const { width } of columns) edges.push((edges.at(-1) ?? 0) + width);
    return { columns, edges, looks };
  }, [columns, looks]);
  const blocks = useMemo(() => blocksOf(rows), [rows]);
  return (
    <table className={classes(paper.paper, css.table)} style={{ ...letters, width: grid.edges.at(-1) }}>
      <colgroup>
        {columns.map(({ width }, index) => (
          <col key={index} style={{ width }} />
        ))}
      </colgroup>
      {blocks.map((rows, index) => (
        <Block key={index} rows={rows} grid={grid} />
      ))}
    </table>
  );
}

/** Rows that are drawn together. A cell that covers several rows needs all of them in one block. */
function blocksOf(rows: readonly SheetRow[]): SheetRow[][] {
  const blocks: SheetRow[][] = [];
  for (const row of rows) {
    const block = blocks.at(-1);
    if (block && (block.length < 20 || cellsOf(row).some(isCovered))) block.push(row);
    else blocks.push([row]);
  }
  return blocks;
}

const isCovered = ({ rows }: SheetCell) => rows === 0;

const Block = memo(function Block({ rows, grid }: { rows: readonly SheetRow[]; grid: Grid }) {
  const place = useRef<HTMLTableSectionElement>(null);
  const isNear = useIsNear(place, '50%');
  /** Texts that need more lines here may have made it higher than the file says. */
  const drawn = useRef({ rows, height: heightOf(rows) });
  useLayoutEffect(() => {
    if (isNear && place.current) drawn.current = { rows, height: place.current.offsetHeight };
  }, [isNear, rows]);
  return (
    <tbody ref={place}>
      {isNear ? (
        rows.map((row, index) => (
          <tr key={index} style={{ height: row.height }}>
            {drawRow(row, grid)}
          </tr>
        ))
      ) : (
        <tr style={{ height: drawn.current.rows === rows ? drawn.current.height : heightOf(rows) }} />
      )}
    </tbody>
  );
});

const heightOf = (rows: readonly SheetRow[]) => rows.reduce((sum, { height }) => sum + height, 0);

function drawRow(row: SheetRow, grid: Grid): ReactNode[] {
  const drawn: ReactNode[] = [];
  const fill = (end: number) => {
    for (let column = drawn.length; column < end; column++) {
      const look = grid.looks[row.look ?? grid.columns[column]?.look ?? -1];
      drawn.push(<td key={column} style={look?.cell} />);
    }
  };
  const cells = cellsOf(row);
  cells.forEach((cell, index) => {
    fill(cell.column);
    drawn.push(isCovered(cell) ? null : drawCell(cells, index, grid));
    // So that the next ones find their places.
    for (let more = 1; more < (cell.columns ?? 1); more++) drawn.push(null);
  });
  fill(grid.columns.length);
  return drawn;
}

function drawCell(cells: readonly SheetCell[], index: number, grid: Grid): ReactNode {
  const { column, columns, rows, text, side, look: name, lastLook, color } = cells[index] as SheetCell;
  const look = grid.looks[name];
  const style = { ...look?.cell };
  if (color) style.color = color;
  if (lastLook !== undefined) {
    const { borderRight, borderBottom } = grid.looks[lastLook]?.cell ?? {};
    Object.assign(style, { borderRight, borderBottom });
  }
  return (
    <td key={column} className={side && css[side]} colSpan={columns} rowSpan={rows} style={style}>
      {text && drawText(cells, index, grid, look)}
    </td>
  );
}

function drawText(cells: readonly SheetCell[], index: number, { edges }: Grid, look?: LookStyle): ReactNode {
  const { column, columns = 1, text, side } = cells[index] as SheetCell;
  if (look?.turned) {
    return (
      <div className={css.turned} style={look.turned}>
        {text}
      </div>
    );
  }
  if (look?.wraps) return <div className={css.wrapped}>{breakable(text)}</div>;
  const line = text.replaceAll('\n', ' ');
  // Even if it had but the widest letters.
  const fits = text.length * (look?.size ?? 11) < widthOf(edges, column, column + columns);
  if (fits || side === 'right') return line;
  return (
    <div className={css.line} style={roomBeside(cells, index, edges, look)}>
      {breakable(line)}
    </div>
  );
}

const widthOf = (edges: readonly number[], from: number, to: number) => (edges[to] ?? 0) - (edges[from] ?? 0);

/** A text runs over the empty cells beside it, up to the next one with something in it. */
function roomBeside(cells: readonly SheetCell[], index: number, edges: readonly number[], look?: LookStyle): CSSProperties | undefined {
  const { column, columns = 1, rows = 1, side } = cells[index] as SheetCell;
  if (columns > 1 || rows > 1) return;
  const isFull = (cell: SheetCell) => cell.text !== '' || isCovered(cell);
  const [before, after] = [cells.slice(0, index).findLast(isFull), cells.slice(index + 1).find(isFull)];
  const left = widthOf(edges, before ? before.column + (before.columns ?? 1) : 0, column);
  const right = widthOf(edges, column + 1, after?.column ?? edges.length - 1);
  if (look?.isAcross) return { marginRight: -right };
  const align = look?.align ?? side;
  if (align === 'center') return { marginInline: -Math.min(left, right) };
  if (align === 'right') return { marginLeft: -left };
  return { marginRight: -right };
}
