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

export function lookStyle(look: CellLook): LookStyle {
  const { fill, horizontal = '', vertical, indent = 0, rotation = 0, size = 11 } = look;
  const align = aligns[horizontal];
  return {
    cell: {
      ...borderStyle(look.borders),
      background: fill && (fill.length > 1 ? `linear-gradient(90deg, ${fill})` : fill[0]),
      color: look.color,
      fontFamily: look.font && `"${look.font.replace(/["\\]/g, '')}", Arial, sans-serif`,
      fontSize: size,
      fontWeight: look.bold ? 'bold' : undefined,
      fontStyle: look.italic ? 'italic' : undefined,
      textDecoration: [look.underlined && 'underline', look.struck && 'line-through'].filter(Boolean).join(' ') || undefined,
      verticalAlign: vertical === 'center' ? 'middle' : vertical === 'top' ? 'top' : undefined,
      [align === 'right' ? 'paddingRight' : 'paddingLeft']: indent ? 2 + indent * 7 : undefined,
    },
    size,
    wraps: !!look.wraps || align === 'justify',
    align,
    isAcross: horizontal === 'centerContinuous',
    turned: rotation
      ? { rotate: rotation > 0 && rotation <= 90 ? '180deg' : undefined, textOrientation: rotation === 255 ? 'upright' : undefined }
      : undefined,
  };
}

export const borderStyle = (borders: CellLook['borders'], of: readonly (typeof sides)[number][] = sides): CSSProperties =>
  Object.fromEntries(
    of.flatMap((side) => {
      const border = borders?.[side];
      const name = `border${side[0]?.toUpperCase()}${side.slice(1)}`;
      return border ? [[name, `${lines[border.style] ?? '1px solid'} ${border.color ?? 'black'}`]] : [];
    }),
  );
