/*
 * Draws the paragraphs and tables of a document as HTML. A list of blocks is cut into pieces, and
 * each block becomes a paragraph, whose items are laid out in lines and at tab stops, or a table.
 * Table cells and text boxes hold blocks themselves and come back to the same entry, so nesting
 * has no fixed depth. Plain numbers of the model go into the styles as CSS pixels. Widths that
 * shrink with the page divide by the CSS variable --room, which has to be a number without a unit.
 */
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { chunk } from '../../ui/columns.ts';
import { useIsNear } from '../../ui/zoom/useIsNear.ts';
import { useWidth } from '../../ui/zoom/useWidth.ts';
import { breakable } from '../breakable.tsx';
import css from './Blocks.module.css';
import type {
  Block,
  Border,
  Borders,
  Item,
  Letters,
  Paragraph,
  ParagraphFormat,
  Picture as PictureItem,
  Placed,
  Table,
  TabStop,
} from './blocks.ts';
import { Picture } from './Picture.tsx';

interface BlocksProps {
  blocks: Block[];
  /** Far below what is seen first. */
  isFar?: boolean;
}

/**
 * 450 blocks give pieces of 200, 200 and 50, of which the first is drawn at once. With isFar even
 * that one waits.
 */
export const Blocks = ({ blocks, isFar = false }: BlocksProps) =>
  chunk(blocks, mostAtOnce).map((piece, index) =>
    index || isFar ? <LaterBlocks key={index} blocks={piece} /> : <BlocksInSight key={index} blocks={piece} />,
  );

/**
 * Counts blocks, not their size: a table is one block however many rows it has, and each of its
 * cells starts a count of its own.
 */
const mostAtOnce = 200;

/** A long text would keep the page busy for many seconds: what stands further down is made when it comes near, and stays then. */
function LaterBlocks({ blocks }: { blocks: Block[] }) {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(place);
  const [isMade, setMade] = useState(false);
  // Set while rendering, so React renders again before it goes on to the children. Nothing sets it
  // back, which keeps the height from jumping when the reader scrolls away. Until then a full
  // piece holds 200 * 20 = 4000 pixels free.
  if (isNear && !isMade) setMade(true);
  return (
    <div ref={place} style={{ minHeight: isMade ? undefined : blocks.length * usualHeight }}>
      {isMade && <BlocksInSight blocks={blocks} />}
    </div>
  );
}

/** Of a paragraph, in pixels. */
const usualHeight = 20;

const BlocksInSight = ({ blocks }: { blocks: Block[] }) =>
  blocks.map((block, index) =>
    block.kind === 'table' ? <TableView key={index} table={block} /> : <ParagraphView key={index} paragraph={block} />,
  );

function ParagraphView({ paragraph }: { paragraph: Paragraph }) {
  const { format, size, number, items } = paragraph;
  // Its size becomes that of the whole paragraph; without any text the paragraph's own size
  // counts, so that an empty line keeps its height.
  const first = items.find((item) => item.kind === 'text');
  const anchored = items.filter((item) => item.kind !== 'text' && item.side);
  const inLine = items.filter((item) => !anchored.includes(item));
  return (
    <>
      {/* The paragraph's indents don't move what is only anchored to it. */}
      <Items items={anchored} stops={[]} />
      <div className={css.paragraph} style={{ ...paragraphStyle(format), fontSize: first?.letters.size ?? size }}>
        <Items items={inLine} stops={stopsOf(paragraph)}>
          {number && (
            <span className={css.number} style={{ ...lettersStyle(number.letters), minWidth: Math.max(-(format.firstLine ?? 0), 0) }}>
              {number.text}
            </span>
          )}
        </Items>
        {!inLine.length && <br />}
      </div>
    </>
  );
}

/** Counted from where the text begins. What hangs out of the paragraph has a stop at its indent, and the number of a list has passed it. */
function stopsOf({ format: { stops = [], left = 0, firstLine = 0 }, number }: Paragraph): TabStop[] {
  // With left 36, firstLine -18 and a stop at 72, the text begins at 18 and the stops become 18
  // (the indent) and 54. With a number the text begins at 36, and only the stop at 72 stays, as
  // 36. A paragraph without stops gets none for its indent either.
  const start = number ? left : left + firstLine;
  const all = stops.length && start < left ? [{ place: left }, ...stops] : stops;
  return all.filter(({ place }) => place > start).map((stop) => ({ ...stop, place: stop.place - start }));
}

/**
 * Margins go in the CSS order top, right, bottom, left. A line height of 1.5 lines becomes the
 * factor 1.8, which follows the font size, while one in points stays fixed.
 */
function paragraphStyle({ align, left, right, firstLine, before, after, lineHeight, fill, borders }: ParagraphFormat): CSSProperties {
  return {
    textAlign: align,
    margin: [before, right, after, left].map((length = 0) => `${length}px`).join(' '),
    textIndent: firstLine,
    lineHeight: lineHeight && ('lines' in lineHeight ? lineHeight.lines * 1.2 : `${lineHeight.points}px`),
    background: fill,
    ...(borders && { padding: '1px 4px', ...bordersStyle(borders) }),
  };
}

/** The number of a list comes first, as `children`. */
function Items({ items, stops, children }: { items: Item[]; stops: TabStop[]; children?: ReactNode }) {
  // Without stops or without a tab in the text, the items simply follow one another.
  if (!stops.length || !items.some((item) => item.kind === 'text' && item.text.includes('\t'))) {
    return (
      <>
        {children}
        {items.map((item, index) => (
          <ItemView key={index} item={item} />
        ))}
      </>
    );
  }
  // Lines are cut before tabs, because each line counts its stops from the beginning again. Only
  // the first one carries the number.
  return split(items, '\n').map((line, index) => (
    <TabbedLine key={index} parts={split(line, '\t')} stops={stops}>
      {index === 0 && children}
    </TabbedLine>
  ));
}

/** Each part but the last one reaches to the next stop. Those at the right margin leave the rest of the line to the part before. */
function TabbedLine({ parts, stops, children }: { parts: Item[][]; stops: TabStop[]; children: ReactNode }) {
  const [first] = stops;
  // Tabs beyond the last stop go on in steps of 36: after a single stop at 100 come 136 and 172,
  // with the leader of the first stop.
  const stopAt = (index: number): TabStop =>
    stops[index] ?? { place: (stops.at(-1)?.place ?? 0) + 36 * (index - stops.length + 1), leader: first?.leader };
  // The last part is left out, since no tab follows it.
  const fillsLine = parts.some((_, index) => index < parts.length - 1 && stopAt(index).align === 'right');
  return (
    <span className={fillsLine ? css.filledLine : css.line}>
      {children}
      {parts.map((part, index) => {
        const content = part.map((item, index) => <ItemView key={index} item={item} />);
        if (index === parts.length - 1) return <span key={index}>{content}</span>;
        const { place, align, leader } = stopAt(index);
        // Stops at 100 and 250 give widths of 100 and 150. They are least widths, so a longer text
        // stretches its part, and on a narrow page they shrink to their share of the room.
        const length = place - (index ? stopAt(index - 1).place : 0);
        return (
          <span
            key={index}
            className={css.untilStop}
            style={align === 'right' ? { flex: 1 } : { minWidth: `min(${length}px, 100% * ${length} / var(--room))` }}
          >
            <span>{content}</span>
            <span className={css.gap} style={{ borderBottomStyle: leader }}>
              {'\t'}
            </span>
          </span>
        );
      })}
    </span>
  );
}

/** Cuts a text where `sign` stands. */
function split(items: Item[], sign: string): Item[][] {
  // There is always at least one part. "\tb" cut at the tab gives an empty part and "b": the empty
  // text is dropped but its part stays, so that the tab still leads to its stop. Pictures and
  // boxes join the part that is open.
  const parts: Item[][] = [[]];
  for (const item of items) {
    const texts = item.kind === 'text' ? item.text.split(sign) : [''];
    for (const [index, text] of texts.entries()) {
      if (index) parts.push([]);
      if (item.kind !== 'text') parts.at(-1)?.push(item);
      else if (text) parts.at(-1)?.push({ ...item, text });
    }
  }
  return parts;
}

/**
 * A box gives up the aspect ratio of its place, so its height follows from the text in it.
 */
function ItemView({ item }: { item: Item }) {
  switch (item.kind) {
    case 'text':
      return <span style={lettersStyle(item.letters)}>{breakable(item.text)}</span>;
    case 'picture':
      return item.turn ? <TurnedPicture item={item} turn={item.turn} /> : <Picture picture={item.picture} style={placeStyle(item)} />;
    case 'box':
      return (
        <div
          className={css.box}
          style={{ ...placeStyle(item), aspectRatio: undefined, background: item.fill, border: item.line && `1px solid ${item.line}` }}
        >
          <Blocks blocks={item.blocks} />
        </div>
      );
  }
}

function lettersStyle({ font, size, color, background, bold, italic, struck, underline, position }: Letters): CSSProperties {
  // Struck wins: letters that are both struck and underlined show only the strike.
  const line = struck
    ? 'line-through'
    : underline && underline !== 'none'
      ? `underline ${underline === 'double' ? 'double' : ''}`
      : undefined;
  // Raised and lowered letters get two thirds of their size, so 12 becomes 8. Without a size, 10
  // is assumed.
  const isMoved = position === 'superscript' || position === 'subscript';
  return {
    fontFamily: font && familiesOf(font),
    fontSize: isMoved ? (size ?? 10) * (2 / 3) : size,
    color,
    background,
    fontWeight: bold ? 700 : undefined,
    fontStyle: italic ? 'italic' : undefined,
    textDecoration: line,
    verticalAlign: isMoved ? (position === 'superscript' ? 'super' : 'sub') : undefined,
  };
}

/** A picture that lies on its side takes as much room across as it is high. */
function TurnedPicture({ item, turn }: { item: PictureItem; turn: number }) {
  const { width = 1, height = 1 } = item;
  // Rounds to quarter turns: 90 and 270 lie on the side, 180 doesn't. Comparing with 0 also covers
  // negative turns, whose remainder is -1.
  const isOnSide = Math.round(turn / 90) % 2 !== 0;
  const room = isOnSide ? { ...item, width: height, height: width } : item;
  // Percentages of the swapped room: a picture of 200 by 100 gets a room of 100 by 200, and 200%
  // by 50% of that is 200 by 100 again, before it is turned.
  const size = isOnSide ? { width: `${(100 * width) / height}%`, height: `${(100 * height) / width}%` } : { width: '100%', height: '100%' };
  return (
    <span className={css.turned} style={placeStyle(room)}>
      <Picture picture={item.picture} style={{ ...size, rotate: `${turn}deg` }} />
    </span>
  );
}

/** On a narrower page it is smaller, and a picture keeps its shape. */
function placeStyle({ width, height, side, isBeside }: Placed): CSSProperties {
  const size = { width, maxWidth: '100%', aspectRatio: width && height ? width / height : undefined };
  if (!side) return size;
  const [left, right] = [side === 'left', side === 'right'];
  // What is centred can't float, so it gets a line of its own even if text should flow around it.
  if (!isBeside || side === 'center') return { ...size, display: 'block', marginLeft: left ? 0 : 'auto', marginRight: right ? 0 : 'auto' };
  return { ...size, maxWidth: `min(100%, 100% * ${width} / var(--room))`, float: side, margin: left ? '0 8px 4px 0' : '0 0 4px 8px' };
}

/**
 * A border of width 0 is still written out, unlike a missing one, which leaves that side to the
 * stylesheet.
 */
function bordersStyle({ top, right, bottom, left }: Borders = {}): CSSProperties {
  const line = (border?: Border) => border && `${border.width}px ${border.style} ${border.color}`;
  return { borderTop: line(top), borderRight: line(right), borderBottom: line(bottom), borderLeft: line(left) };
}

/** Words and amounts in a table stay whole: where it is too wide for its page it is drawn smaller. */
function Fitted({ children }: { children: ReactNode }) {
  const frame = useRef<HTMLDivElement>(null);
  const room = useWidth(frame);
  // Runs before the browser paints, so the unscaled table is never seen. The table has to be the
  // first element in the frame.
  useLayoutEffect(() => {
    if (!room) return;
    const table = frame.current?.firstElementChild as HTMLElement;
    // Back to full size first, or the width would be measured at the scale of the last time.
    Object.assign(table.style, { zoom: '1', overflowWrap: 'break-word' });
    const scale = Math.min(room / table.offsetWidth, 1);
    // In a room of 600, a table of 800 is drawn at 0.75. One of 1500 would need 0.4, so it stays
    // at 0.5 and its words may break: unlike "break-word", "anywhere" also lets the columns get
    // narrower than their longest word.
    Object.assign(table.style, scale < smallest ? { zoom: smallest, overflowWrap: 'anywhere' } : { zoom: scale });
  }, [room]);
  return <div ref={frame}>{children}</div>;
}

/** The smallest scale of a table: below it, letters can only be read with a zoom that shows few words at a time. */
const smallest = 0.5;

function TableView({ table: { widths, share, align, indent, rows } }: { table: Table }) {
  // The share wins over the columns. If all widths are 0, the sum gives no width and the browser
  // works it out.
  const width = share ? `${share}%` : widths.reduce((sum, width) => sum + width, 0) || undefined;
  const margin = align === 'center' ? '0 auto' : align === 'right' ? '0 0 0 auto' : `0 0 0 ${Math.max(indent, 0)}px`;
  return (
    <Fitted>
      <table className={css.table} style={{ width, margin }}>
        <colgroup>
          {widths.map((width, index) => (
            <col key={index} style={{ width: width || undefined }} />
          ))}
        </colgroup>
        <tbody>
          {rows.map(({ height, cells }, index) => (
            <tr key={index} style={{ height }}>
              {cells.map((cell, index) => (
                <td
                  key={index}
                  colSpan={cell.columns}
                  rowSpan={cell.rows}
                  style={{ ...bordersStyle(cell.borders), background: cell.fill, verticalAlign: cell.anchor }}
                >
                  <Blocks blocks={cell.blocks} />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </Fitted>
  );
}

/** The name for a font that came with a file. */
export const embedded = (font: string) => `embedded ${font}`;

/**
 * "sans" is excluded because names such as "Sans Serif" contain "serif" too.
 */
function familiesOf(font: string): string {
  const kind = /courier|mono|consolas/i.test(font)
    ? 'monospace'
    : /times|serif|roman|cambria|georgia|garamond|palatino|book/i.test(font) && !/sans/i.test(font)
      ? 'serif'
      : 'sans-serif';
  // The font from the file comes first, then one of that name on the device, then the general
  // kind. Quoting keeps names with spaces or commas in one piece.
  return [...[embedded(font), font].map((name) => JSON.stringify(name)), kind].join(', ');
}
