import { modifyColor, rgb, type Theme } from '../package/colors.ts';
import { numberOf } from '../package/units.ts';
import { childrenOf, inside, isOn, type XmlElement } from '../package/xml.ts';
import { type Country, type NumberFormat, numberFormat } from './cellText.ts';
import { indexedColors } from './indexedColors.ts';

/** The look of cells of one format. Where it says nothing, they look like any plain cell. */
export interface CellLook {
  font?: string;
  size?: number;
  color?: string;
  bold?: boolean;
  italic?: boolean;
  underlined?: boolean;
  struck?: boolean;
  /** One colour, or several that run into each other. */
  fill?: string[];
  borders?: Partial<Record<Side, Border>>;
  /** In the words of the file: left, center, right, fill, justify, centerContinuous, distributed. */
  horizontal?: string;
  /** top, center, bottom, justify, distributed. */
  vertical?: string;
  wraps?: boolean;
  indent?: number;
  /** In degrees, upwards; 255 has the letters below each other. */
  rotation?: number;
}

export const sides = ['left', 'right', 'top', 'bottom'] as const;
type Side = (typeof sides)[number];

interface Border {
  /** thin, medium, thick, double, dashed, dotted … */
  style: string;
  color?: string;
}

/** The formats of a workbook's cells, by their positions. */
export interface Formats {
  looks: CellLook[];
  numbers: NumberFormat[];
  /** The number format of cells without one. */
  plain: NumberFormat;
}

export function readFormats(styles: XmlElement | undefined, theme: Theme, country: Country): Formats {
  const palette = childrenOf(inside(styles, 'x:colors', 'x:indexedColors'), 'x:rgbColor').map(({ attributes }) => rgb(attributes.rgb));
  const colorOf = (element?: XmlElement) => cellColor(element, theme, palette);
  const codes = new Map(
    childrenOf(inside(styles, 'x:numFmts'), 'x:numFmt').map(({ attributes }) => [attributes.numFmtId, attributes.formatCode]),
  );
  const fonts = childrenOf(inside(styles, 'x:fonts'), 'x:font').map((font) => readFont(font, colorOf));
  const fills = childrenOf(inside(styles, 'x:fills'), 'x:fill').map((fill) => readFill(fill, colorOf));
  const borders = childrenOf(inside(styles, 'x:borders'), 'x:border').map((border) => readBorders(border, colorOf));
  const formats = childrenOf(inside(styles, 'x:cellXfs'), 'x:xf');
  return {
    looks: formats.map((format) => {
      const { fontId, fillId, borderId } = format.attributes;
      return { ...fonts[Number(fontId)], fill: fills[Number(fillId)], borders: borders[Number(borderId)], ...readAlignment(format) };
    }),
    numbers: formats.map(({ attributes: { numFmtId } }) => numberFormat(numberOf(numFmtId) ?? 0, codes.get(numFmtId), country)),
    plain: numberFormat(0, undefined, country),
  };
}

type ColorOf = (element?: XmlElement) => string | undefined;

function readFont(font: XmlElement, colorOf: ColorOf): CellLook {
  return {
    font: inside(font, 'x:name')?.attributes.val,
    size: numberOf(inside(font, 'x:sz')?.attributes.val),
    color: colorOf(inside(font, 'x:color')),
    bold: isOn(inside(font, 'x:b')),
    italic: isOn(inside(font, 'x:i')),
    underlined: isOn(inside(font, 'x:u')) && inside(font, 'x:u')?.attributes.val !== 'none',
    struck: isOn(inside(font, 'x:strike')),
  };
}

/** A theme's colour in a file without a theme. */
const unknownFill = '#A5C6FA';

function readFill(fill: XmlElement, colorOf: ColorOf): string[] | undefined {
  const stops = childrenOf(inside(fill, 'x:gradientFill'), 'x:stop').map((stop) => colorOf(inside(stop, 'x:color')) ?? unknownFill);
  if (stops.length) return stops;
  const pattern = inside(fill, 'x:patternFill');
  const { patternType = 'none' } = pattern?.attributes ?? {};
  if (patternType === 'none') return;
  if (patternType === 'solid') return [colorOf(inside(pattern, 'x:fgColor')) ?? unknownFill];
  // Strokes and dots aren't drawn, only the colour behind them: text stays easy to read.
  const behind = colorOf(inside(pattern, 'x:bgColor'));
  return behind ? [behind] : undefined;
}

function readBorders(border: XmlElement, colorOf: ColorOf): CellLook['borders'] {
  const found = sides.flatMap((side) => {
    const line = inside(border, `x:${side}`);
    const style = line?.attributes.style ?? 'none';
    return style === 'none' ? [] : [[side, { style, color: colorOf(inside(line, 'x:color')) }]];
  });
  return found.length ? Object.fromEntries(found) : undefined;
}

function readAlignment(format: XmlElement): CellLook {
  const alignment = inside(format, 'x:alignment');
  const { horizontal, vertical, indent, textRotation } = alignment?.attributes ?? {};
  const rotation = numberOf(textRotation) ?? 0;
  return {
    horizontal: horizontal === 'general' ? undefined : horizontal,
    vertical,
    wraps: isOn(alignment, 'wrapText') && !!alignment?.attributes.wrapText,
    indent: numberOf(indent),
    // 91 to 180 lead downwards.
    rotation: rotation > 90 && rotation <= 180 ? 90 - rotation : rotation,
  };
}

/** The first four stand in another order than in the theme. */
const themeColors = 'lt1 dk1 lt2 dk2 accent1 accent2 accent3 accent4 accent5 accent6 hlink folHlink'.split(' ');

/** A file may have a palette of its own. Nothing stands for the automatic colour. */
function cellColor(element: XmlElement | undefined, theme: Theme, palette: (string | undefined)[]): string | undefined {
  const { attributes = {} } = element ?? {};
  const index = Number(attributes.indexed);
  const color = rgb(attributes.rgb) ?? theme[themeColors[Number(attributes.theme)] ?? ''] ?? palette[index] ?? indexedColors[index];
  const tint = numberOf(attributes.tint) ?? 0;
  if (!color || !tint) return color;
  return tint > 0 ? modifyColor(color, 1 - tint, tint) : modifyColor(color, 1 + tint);
}
