import { childrenOf, inside, type XmlElement } from '../package/xml.ts';
import type { Letters, ParagraphFormat } from './document.ts';
import { bordersOf, fillOf, lettersOf, merged, paragraphFormatOf, settingOf, type ThemeFonts } from './formats.ts';
import { type ListPlace, type Lists, levelAt, placeOf } from './numbering.ts';

export interface Style {
  letters: Letters;
  paragraph: ParagraphFormat;
  place?: ListPlace;
  /** Of a table: the whole one, its first row ("firstRow"), every other row ("band1Horz") and so on. */
  parts: Record<string, TablePart>;
}

export interface TablePart {
  letters: Letters;
  paragraph: ParagraphFormat;
  borders: ReturnType<typeof bordersOf>;
  cellBorders: ReturnType<typeof bordersOf>;
  fill?: string;
}

export interface Styles {
  /** What holds where nothing else is said. */
  defaults: Pick<Style, 'letters' | 'paragraph'>;
  /** A style with all that it is based on; without an id the one that its kind has by itself. */
  style: (kind: 'paragraph' | 'character' | 'table', id: string | undefined) => Style;
}

export function readStyles(styles: XmlElement | undefined, lists: Lists, fonts: ThemeFonts): Styles {
  const elements = childrenOf(styles, 'w:style');
  const known = new Map<string, Style>();

  function styleOf(id: string | undefined): Style {
    const style = elements.find(({ attributes }) => id !== undefined && attributes['w:styleId'] === id);
    if (!id || !style) return plain;
    const done = known.get(id);
    if (done) return done;
    // One that is based on itself ends here.
    known.set(id, plain);
    const base = styleOf(settingOf(inside(style, 'w:basedOn')));
    const properties = inside(style, 'w:pPr');
    const place = placeOf(properties) ? { ...base.place, ...placeOf(properties) } : base.place;
    const indents = placeOf(properties) && levelAt(lists, place)?.paragraph;
    const found: Style = {
      letters: merged(base.letters, lettersOf(inside(style, 'w:rPr'), fonts)),
      paragraph: merged(base.paragraph, indents, paragraphFormatOf(properties)),
      place,
      parts: { ...base.parts },
    };
    const parts = [style, ...childrenOf(style, 'w:tblStylePr')];
    for (const part of style.attributes['w:type'] === 'table' ? parts : []) {
      const name = part.attributes[part === style ? '' : 'w:type'] ?? 'wholeTable';
      found.parts[name] = joined(base.parts[name], partOf(part, fonts));
    }
    known.set(id, found);
    return found;
  }

  const byItself = (kind: string) =>
    elements.find(({ attributes }) => attributes['w:type'] === kind && /^(1|true|on)$/.test(attributes['w:default'] ?? ''));
  const ids = Object.fromEntries(['paragraph', 'table'].map((kind) => [kind, byItself(kind)?.attributes['w:styleId']]));
  const defaults = inside(styles, 'w:docDefaults');
  return {
    defaults: {
      letters: lettersOf(inside(defaults, 'w:rPrDefault', 'w:rPr'), fonts),
      paragraph: paragraphFormatOf(inside(defaults, 'w:pPrDefault', 'w:pPr')),
    },
    style: (kind, id) => styleOf(id ?? ids[kind]),
  };
}

const plain: Style = { letters: {}, paragraph: {}, parts: {} };

const partOf = (part: XmlElement, fonts: ThemeFonts): TablePart => ({
  letters: lettersOf(inside(part, 'w:rPr'), fonts),
  paragraph: paragraphFormatOf(inside(part, 'w:pPr')),
  borders: bordersOf(inside(part, 'w:tblPr', 'w:tblBorders')),
  cellBorders: bordersOf(inside(part, 'w:tcPr', 'w:tcBorders')),
  fill: fillOf(inside(part, 'w:tcPr', 'w:shd')),
});

/** The later ones win, each property by itself. */
export const joined = (...parts: (TablePart | undefined)[]): TablePart => ({
  letters: merged(...parts.map((part) => part?.letters)),
  paragraph: merged(...parts.map((part) => part?.paragraph)),
  borders: merged(...parts.map((part) => part?.borders)),
  cellBorders: merged(...parts.map((part) => part?.cellBorders)),
  fill: parts.findLast((part) => part?.fill)?.fill,
});
