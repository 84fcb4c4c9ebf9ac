import type { CSSProperties } from 'react';
import { type CellLook, sides } from './readLooks.ts';

type Horizontal = 'left' | 'right' | 'center' | 'justify';

/** How cells of one look are drawn. */
export interface LookStyle {
  cell: CSSProperties;
  size: number;
  wraps: boolean;
  /** Nothing where numbers stand on the right and texts on the left. */
  align?: Horizontal;
  /** Centred over the empty cells that follow. */
  isAcross: boolean;
  /** Text that is turned. */
  turned?: CSSProperties;
}

const aligns: Record<string, Horizontal> = {
  left: 'left',
  right: 'right',
  center: 'center',
  centerContinuous: 'center',
  justify: 'justify',
  distributed: 'justify',
};

const lines: Record<string, string> = {
  medium: '2px solid',
  thick: '3px solid',
  double: '3px double',
  dashed: '1px dashed',
  mediumDashed: '2px dashed',
  dotted: '1px dotted',
  hair: '1px dotted',
};

/** The look of letters in most cells. It stands on the table: thousands of cells are drawn quicker without a look of their own. */
export function lettersStyle({ color, font, size, bold, italic }: CellLook = {}): CSSProperties {
  return {
    color: color ?? 'black',
    fontFamily: `${font ? `"${font.replace(/["\\]/g, '')}", ` : ''}Arial, sans-serif`,
    fontSize: size ?? 11,
    fontWeight: bold ? 'bold' : 'normal',
    fontStyle: italic ? 'italic' : 'normal',
  };
}

export function lookStyle(look: CellLook, plain: CellLook = {}): LookStyle {
  const { fill, horizontal = '', vertical, indent = 0, rotation = 0, size = 11 } = look;
  const align = aligns[horizontal];
  const inherited = Object.entries(lettersStyle(plain));
  const letters = Object.entries(lettersStyle(look)).filter(
    ([name, value]) => !inherited.some((same) => same[0] === name && same[1] === value),
  );
  const cell: CSSProperties = { ...Object.fromEntries(letters), ...borderStyle(look.borders) };
  if (fill) cell.background = fill.length > 1 ? `linear-gradient(90deg, ${fill})` : fill[0];
  if (look.underlined || look.struck) cell.textDecoration = `${look.underlined ? 'underline' : ''} ${look.struck ? 'line-through' : ''}`;
  if (align) cell.textAlign = align;
  if (vertical === 'center' || vertical === 'top') cell.verticalAlign = vertical === 'top' ? 'top' : 'middle';
  if (indent) cell[align === 'right' ? 'paddingRight' : 'paddingLeft'] = 2 + indent * 7;
  return {
    cell,
    size,
    wraps: !!look.wraps || align === 'justify',
    align,
    isAcross: horizontal === 'centerContinuous',
    turned: rotation
      ? { rotate: rotation > 0 && rotation <= 90 ? '180deg' : undefined, textOrientation: rotation === 255 ? 'upright' : undefined }
      : undefined,
  };
}

const borderStyle = (borders: CellLook['borders']): CSSProperties =>
  Object.fromEntries(
    sides.flatMap((side) => {
      const border = borders?.[side];
      const name = `border${side[0]?.toUpperCase()}${side.slice(1)}`;
      return border ? [[name, `${lines[border.style] ?? '1px solid'} ${border.color ?? 'black'}`]] : [];
    }),
  );
