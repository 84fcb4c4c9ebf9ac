import type { Border, BorderSide, Letters, ParagraphFormat, TabStop } from '../blocks/blocks.ts';
import type { Lines } from '../blocks/tableStyle.ts';
import { rgb } from '../package/colors.ts';
import type { ThemeFonts } from '../package/themeFonts.ts';
import { numberOf, points } from '../package/units.ts';
import { childrenOf, inside, isOn, type XmlElement } from '../package/xml.ts';

/** The value of a property, in the attribute that most of them have. */
export const settingOf = (element: XmlElement | undefined) => element?.attributes['w:val'];

const toggle = (element: XmlElement | undefined) => element && isOn(element, 'w:val');

/** The look of letters that a `w:rPr` describes. `fonts` are those that a theme names. */
export function lettersOf(properties: XmlElement | undefined, fonts: ThemeFonts): Letters {
  const property = (name: string) => inside(properties, name);
  const underline = settingOf(property('w:u'));
  const color = settingOf(property('w:color'));
  return {
    font: fontOf(property('w:rFonts'), fonts),
    size: points(settingOf(property('w:sz')), 'halfPoints') || undefined,
    color: color === 'auto' ? color : rgb(color),
    background: fillOf(property('w:shd')) ?? highlights[settingOf(property('w:highlight')) ?? ''],
    bold: toggle(property('w:b')),
    italic: toggle(property('w:i')),
    struck: toggle(property('w:strike')) ?? toggle(property('w:dstrike')),
    capitals: toggle(property('w:caps')) ?? toggle(property('w:smallCaps')),
    hidden: toggle(property('w:vanish')),
    underline: underline === undefined || underline === 'single' || underline === 'double' ? underline : 'none',
    position: settingOf(property('w:vertAlign')) as Letters['position'],
  };
}

function fontOf(fonts: XmlElement | undefined, themeFonts: ThemeFonts) {
  const named = fonts?.attributes['w:asciiTheme'];
  return (named && themeFonts[named.slice(0, 5) as keyof ThemeFonts]) || fonts?.attributes['w:ascii'];
}

/** The markers of a pen. */
const highlights: Record<string, string> = {
  red: '#F44336',
  green: '#4CAF50',
  blue: '#2196F3',
  yellow: '#FFEB3B',
  cyan: '#00FFFF',
  magenta: '#FF00FF',
  darkRed: '#800000',
  darkGreen: '#008000',
  darkBlue: '#000080',
  darkYellow: '#808000',
  darkCyan: '#008080',
  darkMagenta: '#800080',
  darkGray: '#808080',
  lightGray: '#C0C0C0',
  black: '#000000',
  white: '#FFFFFF',
};

/** The colour behind text or a cell. */
export function fillOf(shading: XmlElement | undefined): string | undefined {
  return rgb(shading?.attributes[settingOf(shading) === 'solid' ? 'w:color' : 'w:fill']);
}

/** The look of a paragraph that its `w:pPr` describes. */
export function paragraphFormatOf(properties: XmlElement | undefined): ParagraphFormat {
  const property = (name: string) => inside(properties, name);
  const { attributes: indent = {} } = property('w:ind') ?? {};
  const { attributes: spacing = {} } = property('w:spacing') ?? {};
  const hanging = points(indent['w:hanging'], 'twips');
  const borders = property('w:pBdr');
  const stops = property('w:tabs');
  return {
    align: alignments[settingOf(property('w:jc')) ?? ''],
    left: points(indent['w:left'] ?? indent['w:start'], 'twips'),
    right: points(indent['w:right'] ?? indent['w:end'], 'twips'),
    firstLine: hanging === undefined ? points(indent['w:firstLine'], 'twips') : -hanging,
    before: points(spacing['w:before'], 'twips'),
    after: points(spacing['w:after'], 'twips'),
    joined: toggle(property('w:contextualSpacing')),
    lineHeight: lineHeightOf(spacing),
    fill: fillOf(property('w:shd')),
    borders: borders && bordersOf(borders),
    newPage: toggle(property('w:pageBreakBefore')),
    stops: stops && stopsOf(stops),
  };
}

/** Justified text stands at the left: narrow screens would tear it apart. */
export const alignments: Record<string, 'left' | 'center' | 'right'> = {
  left: 'left',
  start: 'left',
  both: 'left',
  distribute: 'left',
  center: 'center',
  right: 'right',
  end: 'right',
};

function lineHeightOf({ 'w:line': line, 'w:lineRule': rule = 'auto' }: XmlElement['attributes']): ParagraphFormat['lineHeight'] {
  const height = numberOf(line);
  // "At least" is what any text has on the screen.
  if (!height || rule === 'atLeast') return;
  return rule === 'auto' ? { lines: height / 240 } : { points: height / 20 };
}

/** The tab stops of a text. It can take away those of its style. */
const stopsOf = (stops: XmlElement): TabStop[] =>
  childrenOf(stops, 'w:tab')
    .filter((stop) => settingOf(stop) !== 'clear')
    .map((stop) => ({
      place: points(stop.attributes['w:pos'], 'twips') ?? 0,
      align: alignments[settingOf(stop) ?? ''],
      leader: leaders[stop.attributes['w:leader'] ?? ''],
    }));

const leaders: Record<string, TabStop['leader']> = {
  dot: 'dotted',
  middleDot: 'dotted',
  hyphen: 'dashed',
  underscore: 'solid',
  heavy: 'solid',
};

const sides: Record<string, BorderSide | 'across' | 'down'> = {
  'w:top': 'top',
  'w:right': 'right',
  'w:end': 'right',
  'w:bottom': 'bottom',
  'w:left': 'left',
  'w:start': 'left',
  'w:insideH': 'across',
  'w:insideV': 'down',
};

export function bordersOf(element: XmlElement | undefined): Lines {
  const borders = element?.children.flatMap((border) => {
    const side = sides[border.name];
    return side ? [[side, borderOf(border)]] : [];
  });
  return Object.fromEntries(borders ?? []);
}

function borderOf(border: XmlElement): Border {
  const kind = settingOf(border) ?? 'single';
  const isNone = kind === 'nil' || kind === 'none';
  const width = points(border.attributes['w:sz'], 'eighths') ?? 0.5;
  return {
    // Two lines and what is between them.
    width: isNone ? 0 : kind === 'double' ? 3 * width : width,
    style: kind === 'double' || kind === 'dotted' ? kind : kind.startsWith('dash') ? 'dashed' : 'solid',
    color: rgb(border.attributes['w:color']) ?? '#000000',
  };
}
