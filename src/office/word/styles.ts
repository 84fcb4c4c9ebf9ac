import { type Letters, merged, type ParagraphFormat } from '../blocks/blocks.ts';
import { joinedParts, type TablePart, type TableStyle } from '../blocks/tableStyle.ts';
import type { ThemeFonts } from '../package/themeFonts.ts';
import { childrenOf, inside, type XmlElement } from '../package/xml.ts';
import { bordersOf, fillOf, lettersOf, paragraphFormatOf, settingOf } from './formats.ts';
import { type ListPlace, levelAt, listPlace, type NumberedLists } from './numbering.ts';

export interface Style {
  letters: Letters;
  paragraph: ParagraphFormat;
  place?: ListPlace;
  table: TableStyle;
}

export interface Styles {
  /** The look of text without a style. */
  defaults: Pick<Style, 'letters' | 'paragraph'>;
  /** A style with all that it is based on; without an id the one that its kind has by itself. */
  style: (kind: 'paragraph' | 'character' | 'table', id: string | undefined) => Style;
}

export function readStyles(styles: XmlElement | undefined, lists: NumberedLists, fonts: ThemeFonts): Styles {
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
    const place = listPlace(properties) ? { ...base.place, ...listPlace(properties) } : base.place;
    const indents = listPlace(properties) && levelAt(lists, place)?.paragraph;
    const found: Style = {
      letters: merged(base.letters, lettersOf(inside(style, 'w:rPr'), fonts)),
      paragraph: merged(base.paragraph, indents, paragraphFormatOf(properties)),
      place,
      table: base.table,
    };
    if (style.attributes['w:type'] === 'table') {
      const parts = [style, ...childrenOf(style, 'w:tblStylePr')].map((part): [string, TablePart] => {
        const name = (part !== style && part.attributes['w:type']) || 'wholeTbl';
        return [name, joinedParts(base.table[name], partOf(part, fonts))];
      });
      found.table = { ...base.table, ...Object.fromEntries(parts) };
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
      letters: merged({ size: 10 }, lettersOf(inside(defaults, 'w:rPrDefault', 'w:rPr'), fonts)),
      paragraph: paragraphFormatOf(inside(defaults, 'w:pPrDefault', 'w:pPr')),
    },
    style: (kind, id) => styleOf(id ?? ids[kind]),
  };
}

const plain: Style = { letters: {}, paragraph: {}, table: {} };

const partOf = (part: XmlElement, fonts: ThemeFonts): TablePart => ({
  letters: lettersOf(inside(part, 'w:rPr'), fonts),
  paragraph: paragraphFormatOf(inside(part, 'w:pPr')),
  lines: merged(bordersOf(inside(part, 'w:tblPr', 'w:tblBorders')), bordersOf(inside(part, 'w:tcPr', 'w:tcBorders'))),
  fill: fillOf(inside(part, 'w:tcPr', 'w:shd')),
});
