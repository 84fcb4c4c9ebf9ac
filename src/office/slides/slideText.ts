import { type Block, type Item, type Letters, merged, type Paragraph, type ParagraphFormat } from '../blocks/blocks.ts';
import { plainBullet, written } from '../blocks/listNumbers.ts';
import { textIn } from '../blocks/symbols.ts';
import type { Theme } from '../package/colors.ts';
import { colorIn, fillIn } from '../package/drawing.ts';
import type { ThemeFonts } from '../package/themeFonts.ts';
import { numberOf, points } from '../package/units.ts';
import { inside, isOn, type XmlElement } from '../package/xml.ts';

export interface SlideLook {
  colors: Theme;
  fonts: ThemeFonts;
  /** The number of the slide. */
  number: number;
}

/** The styles that the text of a shape starts from. Each has an entry for each level of a list; the strongest comes last. */
export interface TextBase {
  general: (XmlElement | undefined)[];
  /** Stronger than the general styles. */
  letters?: Letters;
  own?: (XmlElement | undefined)[];
  /** Programs shrink a text that doesn't fit. */
  scale?: number;
}

/** Reads an `a:txBody` or `p:txBody`. */
export function readSlideText(body: XmlElement | undefined, base: TextBase, look: SlideLook): Block[] {
  const counts: number[] = [];
  const paragraphs = body?.children.filter(({ name }) => name === 'a:p') ?? [];
  return paragraphs.map((element): Paragraph => {
    const own = inside(element, 'a:pPr');
    const level = Number(/^[0-8]$/.exec(own?.attributes.lvl ?? '') ?? 0);
    const atLevel = (styles: (XmlElement | undefined)[] = []) => styles.map((style) => inside(style, `a:lvl${level + 1}pPr`));
    const [general, special] = [atLevel(base.general), [...atLevel(base.own), own]];
    const layers = [...general, ...special];
    const lettersIn = (layers: (XmlElement | undefined)[]) => layers.map((layer) => slideLetters(inside(layer, 'a:defRPr'), look));
    const format = merged(...layers.map(formatOf));
    const letters = merged({ color: look.colors.tx1 }, ...lettersIn(general), base.letters, ...lettersIn(special));
    const scaled = (letters: Letters): Letters => ({ ...letters, size: (letters.size ?? 18) * (base.scale ?? 1) });
    const items = element.children.flatMap((piece): Item[] => {
      const text = writtenBy(piece, look.number);
      if (!text) return [];
      return [textIn(scaled(merged(letters, slideLetters(inside(piece, 'a:rPr'), look))), text)];
    });
    const bullet = items.length ? bulletOf(layers, level, counts) : '';
    const first = items.find((item) => item.kind === 'text');
    const end = slideLetters(inside(element, 'a:endParaRPr'), look);
    return {
      kind: 'paragraph',
      format,
      size: scaled(merged(letters, end)).size,
      items,
      ...(bullet &&
        first && {
          number: { kind: 'text', text: `${bullet}\t`, letters: { ...first.letters, underline: 'none', background: undefined } },
        }),
    };
  });
}

function writtenBy(piece: XmlElement, slideNumber: number): string | undefined {
  if (piece.name === 'a:br') return '\n';
  if (piece.name === 'a:fld' && piece.attributes.type === 'slidenum') return String(slideNumber);
  return piece.name === 'a:r' || piece.name === 'a:fld' ? inside(piece, 'a:t')?.text : undefined;
}

/** The numbers of a list go on while nothing on a higher level comes between. */
function bulletOf(layers: (XmlElement | undefined)[], level: number, counts: number[]): string {
  const kinds = ['a:buNone', 'a:buChar', 'a:buAutoNum', 'a:buBlip'];
  const bullet = layers.map((layer) => layer?.children.find(({ name }) => kinds.includes(name))).findLast((found) => found);
  if (bullet?.name !== 'a:buAutoNum') {
    counts.length = Math.min(counts.length, level);
    if (bullet?.name === 'a:buBlip') return '•';
    const font = layers.map((layer) => inside(layer, 'a:buFont')).findLast((found) => found)?.attributes.typeface;
    return bullet?.name === 'a:buChar' ? plainBullet(bullet.attributes.char ?? '', font) : '';
  }
  counts.length = level + 1;
  const count = (counts[level] ?? (numberOf(bullet.attributes.startAt) ?? 1) - 1) + 1;
  counts[level] = count;
  // Such as "alphaLcParenR" and "arabicPeriod".
  const [, sign = '', size = '', end = ''] = /^(alpha|roman|arabic)(Lc|Uc)?(.*)$/.exec(bullet.attributes.type ?? '') ?? [];
  const kind = sign === 'arabic' ? 'decimal' : `${size === 'Lc' ? 'lower' : 'upper'}${sign === 'alpha' ? 'Letter' : 'Roman'}`;
  const number = written(count, kind);
  return end === 'ParenBoth' ? `(${number})` : number + (end === 'ParenR' ? ')' : end === 'Plain' ? '' : '.');
}

/** The look of letters that an `a:rPr` or `a:defRPr` describes. */
function slideLetters(properties: XmlElement | undefined, { colors, fonts }: SlideLook): Letters {
  if (!properties) return {};
  const { sz, b, i, u, cap, strike, baseline } = properties.attributes;
  const font = inside(properties, 'a:latin')?.attributes.typeface;
  const moved = numberOf(baseline);
  return {
    // "+mj-lt" and "+mn-lt" are those of the theme.
    font: font?.startsWith('+') ? fonts[font.startsWith('+mj') ? 'major' : 'minor'] : font,
    size: (numberOf(sz) ?? 0) / 100 || undefined,
    color: fillIn(properties, colors),
    background: colorIn(inside(properties, 'a:highlight'), colors),
    bold: b === undefined ? undefined : isOn(properties, 'b'),
    italic: i === undefined ? undefined : isOn(properties, 'i'),
    capitals: cap === undefined ? undefined : cap !== 'none',
    struck: strike === undefined ? undefined : strike !== 'noStrike',
    underline: u === undefined ? undefined : u === 'none' ? 'none' : u === 'dbl' ? 'double' : 'single',
    position: moved === undefined ? undefined : moved > 0 ? 'superscript' : moved < 0 ? 'subscript' : 'baseline',
  };
}

const alignments: Record<string, ParagraphFormat['align']> = { l: 'left', just: 'left', dist: 'left', ctr: 'center', r: 'right' };

function formatOf(properties: XmlElement | undefined): ParagraphFormat {
  const { algn = '', marL, indent } = properties?.attributes ?? {};
  const space = (name: string) => (numberOf(inside(properties, name, 'a:spcPts')?.attributes.val) ?? Number.NaN) / 100;
  const lines = (numberOf(inside(properties, 'a:lnSpc', 'a:spcPct')?.attributes.val?.replace('%', '000')) ?? 0) / 100_000;
  const height = space('a:lnSpc');
  return {
    align: alignments[algn],
    left: points(marL, 'emu'),
    firstLine: points(indent, 'emu'),
    before: space('a:spcBef') || undefined,
    after: space('a:spcAft') || undefined,
    lineHeight: lines ? { lines } : height ? { points: height } : undefined,
  };
}
