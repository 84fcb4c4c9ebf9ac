import type { CSSProperties } from 'react';
import css from './Blocks.module.css';
import type { Block, Border, Borders, Item, Letters, Paragraph, ParagraphFormat, Placed, Table, Text } from './blocks.ts';
import { Picture } from './Picture.tsx';

export const Blocks = ({ blocks }: { blocks: Block[] }) =>
  blocks.map((block, index) =>
    block.kind === 'table' ? <TableView key={index} table={block} /> : <ParagraphView key={index} paragraph={block} />,
  );

function ParagraphView({ paragraph: { format, size, number, items } }: { paragraph: Paragraph }) {
  const first = items.find((item) => item.kind === 'text');
  return (
    <div className={css.paragraph} style={{ ...paragraphStyle(format), fontSize: first?.letters.size ?? size }}>
      {number && (
        <span className={css.number} style={{ ...lettersStyle(number.letters), minWidth: Math.max(-(format.firstLine ?? 0), 0) }}>
          {number.text}
        </span>
      )}
      <Items items={items} tab={format.tab} />
      {!items.length && <br />}
    </div>
  );
}

function paragraphStyle({ align, left, right, firstLine, before, after, lineHeight, fill, borders, tab }: ParagraphFormat): CSSProperties {
  return {
    textAlign: align,
    margin: [before, right, after, left].map((length = 0) => `${length}px`).join(' '),
    textIndent: firstLine,
    lineHeight: lineHeight && ('lines' in lineHeight ? lineHeight.lines * 1.2 : `${lineHeight.points}px`),
    background: fill,
    tabSize: `${tab?.place || 36}px`,
    ...(borders && { padding: '1px 4px', ...bordersStyle(borders) }),
  };
}

/** The only tab of a paragraph leads to its stop, as in a table of contents or before a signature; others to the next multiple of it. */
function Items({ items, tab }: { items: Item[]; tab: ParagraphFormat['tab'] }) {
  const tabs = items.filter((item) => item.kind === 'text').reduce((count, { text }) => count + text.split('\t').length - 1, 0);
  if (!tab || tabs !== 1) return items.map((item, index) => <ItemView key={index} item={item} />);
  const place = items.findIndex((item) => item.kind === 'text' && item.text.includes('\t'));
  const tabbed = items[place] as Text;
  const [before = '', after = ''] = tabbed.text.split('\t');
  const isAtEnd = tab.align === 'right';
  return (
    <span className={isAtEnd ? css.line : undefined}>
      <span
        className={css.untilStop}
        style={isAtEnd ? { flex: 1 } : { minWidth: `min(${tab.place}px, 100% * ${tab.place} / var(--room))` }}
      >
        <span>
          <Items items={[...items.slice(0, place), { ...tabbed, text: before }]} tab={undefined} />
        </span>
        <span className={css.gap} style={{ borderBottomStyle: tab.leader }}>
          {'\t'}
        </span>
      </span>
      <span>
        <Items items={[{ ...tabbed, text: after }, ...items.slice(place + 1)]} tab={undefined} />
      </span>
    </span>
  );
}

function ItemView({ item }: { item: Item }) {
  switch (item.kind) {
    case 'text':
      return <span style={lettersStyle(item.letters)}>{item.text}</span>;
    case 'picture':
      return <Picture picture={item.picture} style={placeStyle(item)} />;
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
  const line = struck
    ? 'line-through'
    : underline && underline !== 'none'
      ? `underline ${underline === 'double' ? 'double' : ''}`
      : undefined;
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

/** The picture keeps its shape when the page is narrower. */
const placeStyle = ({ width, height, side }: Placed): CSSProperties => ({
  width,
  maxWidth: '100%',
  aspectRatio: width && height ? width / height : undefined,
  float: side,
  margin: side && `0 ${side === 'left' ? 8 : 0}px 4px ${side === 'right' ? 8 : 0}px`,
});

function bordersStyle({ top, right, bottom, left }: Borders = {}): CSSProperties {
  const line = (border?: Border) => border && `${border.width}px ${border.style} ${border.color}`;
  return { borderTop: line(top), borderRight: line(right), borderBottom: line(bottom), borderLeft: line(left) };
}

function TableView({ table: { widths, align, indent, rows } }: { table: Table }) {
  const width = widths.reduce((sum, width) => sum + width, 0) || undefined;
  const margin = align === 'center' ? '0 auto' : align === 'right' ? '0 0 0 auto' : `0 0 0 ${Math.max(indent, 0)}px`;
  return (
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
  );
}

/** What a font is called that came with a file. */
export const embedded = (font: string) => `embedded ${font}`;

function familiesOf(font: string): string {
  const kind = /courier|mono|consolas/i.test(font)
    ? 'monospace'
    : /times|serif|roman|cambria|georgia|garamond|palatino|book/i.test(font) && !/sans/i.test(font)
      ? 'serif'
      : 'sans-serif';
  return [...[embedded(font), font].map((name) => JSON.stringify(name)), kind].join(', ');
}
