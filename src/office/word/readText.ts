import { type Block, type Item, type Letters, merged, type Paragraph, type Placed, type Text, type TextBox } from '../blocks/blocks.ts';
import { plainSigns, textIn } from '../blocks/symbols.ts';
import { rgb, type Theme } from '../package/colors.ts';
import { firstAlternative, isDark, ownOf, pictureLoader, shapeFill, shapeLine, sizeOf } from '../package/drawing.ts';
import type { Part } from '../package/officePackage.ts';
import type { ThemeFonts } from '../package/themeFonts.ts';
import { numberOf, points } from '../package/units.ts';
import { childrenOf, inside, isOn, isTrue, type XmlElement } from '../package/xml.ts';
import { lettersOf, paragraphFormatOf, settingOf } from './formats.ts';
import { formulaText } from './formulaText.ts';
import { levelAt, listCounter, listPlace, type NumberedLists } from './numbering.ts';
import { endnote, footnote, pageBreak } from './pages.ts';
import { readTable, type Surroundings } from './readTable.ts';
import type { Styles } from './styles.ts';

/** The parts of a file that all its texts share. */
export interface DocumentLook {
  styles: Styles;
  lists: NumberedLists;
  fonts: ThemeFonts;
  theme: Theme;
  /** How wide the lines are. */
  room: number;
}

/** Reads the paragraphs and tables of `element`, which stands in `part`. */
export async function readText(element: XmlElement, part: Part, { styles, lists, fonts, theme, room }: DocumentLook): Promise<Block[]> {
  const nextNumber = listCounter(lists);
  const pictures = pictureLoader(part);
  /** One entry for each field that is open, which tells whether its result has begun. The formula stands before it. */
  const fields: boolean[] = [];

  const sections = element.children.flatMap((child) => (child.name === 'w:sectPr' ? child : (inside(child, 'w:pPr', 'w:sectPr') ?? [])));
  /** A section says itself whether it begins on a new page, but stands at its own end. */
  const endsPage = (section: XmlElement | undefined) => {
    const next = section && sections[sections.indexOf(section) + 1];
    return !!next && !['continuous', 'nextColumn'].includes(settingOf(inside(next, 'w:type')) ?? '');
  };

  const blocksIn = (parent: XmlElement, around: Surroundings): Block[] => {
    const blocks = parent.children.flatMap((child): Block[] => {
      if (child.name === 'w:p') return paragraph(child, around);
      if (child.name === 'w:tbl') return [table(child, around)];
      return wrappers.has(child.name) ? blocksIn(child, around) : [];
    });
    for (const [index, block] of blocks.entries()) joinParagraphs(block, blocks[index + 1]);
    return blocks;
  };

  function table(element: XmlElement, around: Surroundings) {
    const style = styles.style('table', settingOf(inside(element, 'w:tblPr', 'w:tblStyle')));
    return readTable(element, style.table, (cell, own) => blocksIn(cell, { ...own, fill: own.fill ?? around.fill }));
  }

  function paragraph(element: XmlElement, around: Surroundings): Paragraph[] {
    const properties = inside(element, 'w:pPr');
    const mark = inside(properties, 'w:rPr');
    const id = settingOf(inside(properties, 'w:pStyle'));
    const style = styles.style('paragraph', id);
    const place = listPlace(properties) ? { ...style.place, ...listPlace(properties) } : style.place;
    const level = levelAt(lists, place);
    const format = merged(
      styles.defaults.paragraph,
      around.paragraph,
      style.paragraph,
      listPlace(properties) && level?.paragraph,
      paragraphFormatOf(properties),
    );
    const letters = merged(styles.defaults.letters, around.letters, style.letters);
    const fill = format.fill ?? around.fill;
    const items = joined(itemsIn(element, letters, fill));
    const isGone = ['w:del', 'w:moveFrom', 'w:vanish'].some((name) => isOn(inside(mark, name), 'w:val'));
    if (isGone && !items.length) return [];
    if (endsPage(inside(properties, 'w:sectPr'))) items.push(textOf(pageBreak, {}, undefined));
    const number = level && place && nextNumber(place);
    return [
      {
        kind: 'paragraph',
        style: id,
        format,
        size: merged(letters, lettersOf(mark, fonts)).size,
        items,
        ...(number && { number: textOf(number + level.gap, merged(letters, lettersOf(mark, fonts), level.letters), fill) }),
      },
    ];
  }

  const itemsIn = (parent: XmlElement, letters: Letters, fill: string | undefined): Item[] =>
    parent.children.flatMap((child) => {
      if (child.name === 'w:r') return run(child, letters, fill);
      if (child.name === 'm:oMath') return [textOf(formulaText(child), letters, fill)];
      return wrappers.has(child.name) ? itemsIn(child, letters, fill) : [];
    });

  function run(element: XmlElement, around: Letters, fill: string | undefined): Item[] {
    const properties = inside(element, 'w:rPr');
    const style = settingOf(inside(properties, 'w:rStyle'));
    const letters = merged(
      around,
      style === undefined ? undefined : styles.style('character', style).letters,
      lettersOf(properties, fonts),
    );
    const pieces = element.children.flatMap((piece) => pieceOf(piece, letters, fill));
    return letters.hidden ? [] : pieces;
  }

  function pieceOf(piece: XmlElement, letters: Letters, fill: string | undefined): Item[] {
    if (piece.name === 'w:fldChar') {
      const step = piece.attributes['w:fldCharType'];
      const answer = step === 'begin' && !fields.includes(false) ? answerIn(inside(piece, 'w:ffData')) : '';
      if (step !== 'begin') fields.pop();
      if (step !== 'end') fields.push(step === 'separate');
      return answer ? [textOf(answer, letters, fill)] : [];
    }
    if (fields.includes(false)) return [];
    switch (piece.name) {
      case 'w:footnoteReference':
      case 'w:endnoteReference': {
        const key = piece.name === 'w:footnoteReference' ? footnote : endnote;
        const hasSign = /^(1|true|on)$/.test(piece.attributes['w:customMarkFollows'] ?? '');
        return [{ ...textOf('', letters, fill), note: key(piece.attributes['w:id']), hasSign }];
      }
      case 'mc:AlternateContent':
        return firstAlternative(piece, (way) => way.children.flatMap((child) => pieceOf(child, letters, fill)));
      case 'w:drawing':
        return piece.children.flatMap(drawing);
      case 'w:pict':
      case 'w:object':
        return piece.children.flatMap(olderShape);
    }
    const written = writtenBy(piece);
    return written ? [textOf(written, letters, fill)] : [];
  }

  /** `frame` stands in the line, or is anchored beside it. */
  function drawing(frame: XmlElement): Item[] {
    if (isTrue(inside(frame, 'wp:docPr')?.attributes.hidden)) return [];
    const size = sizeOf(inside(frame, 'wp:extent'));
    return shapesIn(inside(frame, 'a:graphic', 'a:graphicData'), { ...size, ...anchoredAt(frame, size.width, room) });
  }

  const shapesIn = (parent: XmlElement | undefined, placed: Placed): Item[] =>
    (parent?.children ?? []).flatMap((shape): Item[] => {
      // The shapes of a group follow each other.
      if (shape.name === 'wpg:wgp' || shape.name === 'wpg:grpSp') return shapesIn(shape, {});
      const own = placed.width ? placed : { ...placed, ...sizeOf(inside(ownOf(shape, 'spPr'), 'a:xfrm', 'a:ext')) };
      if (shape.name === 'pic:pic') {
        const turn = (numberOf(inside(shape, 'pic:spPr', 'a:xfrm')?.attributes.rot) ?? 0) / 60_000;
        return [{ kind: 'picture', ...own, turn, picture: pictures.inFill(inside(shape, 'pic:blipFill')) }];
      }
      const content = inside(shape, 'wps:txbx', 'w:txbxContent');
      return content ? [box(content, own, shapeFill(shape, theme), shapeLine(shape, theme))] : [];
    });

  /** As Word wrote shapes until 2007, and still writes objects of other programs. */
  function olderShape(shape: XmlElement): Item[] {
    if (shape.name === 'v:group') return shape.children.flatMap(olderShape);
    const [width, height] = ['width', 'height'].map((name) => {
      const length = new RegExp(`(?:^|;)\\s*${name}:([\\d.]+)(pt|in)`).exec(shape.attributes.style ?? '');
      return length ? Number(length[1]) * (length[2] === 'in' ? 72 : 1) : undefined;
    });
    const content = inside(shape, 'v:textbox', 'w:txbxContent');
    if (content) return [box(content, { width, height }, rgb(shape.attributes.fillcolor?.replace('#', '')))];
    const id = inside(shape, 'v:imagedata')?.attributes['r:id'];
    return id ? [{ kind: 'picture', width, height, picture: pictures.byId(id) }] : [];
  }

  const box = (content: XmlElement, placed: Placed, fill?: string, line?: string): TextBox => ({
    kind: 'box',
    ...placed,
    fill,
    line,
    blocks: blocksIn(content, { letters: {}, paragraph: {}, fill }),
  });

  const blocks = blocksIn(element, { letters: {}, paragraph: {} });
  await pictures.loaded();
  return blocks;
}

/** Elements around text that don't change it: links, fields, forms, formulas, and text that was added or moved here while changes were tracked. */
const wrappers = new Set([
  'w:hyperlink',
  'w:fldSimple',
  'w:sdt',
  'w:sdtContent',
  'w:smartTag',
  'w:customXml',
  'w:ins',
  'w:moveTo',
  'w:dir',
  'w:bdo',
  'm:oMathPara',
]);

function writtenBy(piece: XmlElement): string {
  switch (piece.name) {
    case 'w:t':
      return piece.text.replace(/[\t\n\r]+/g, ' ');
    case 'w:tab':
    case 'w:ptab':
      return '\t';
    case 'w:br':
      return piece.attributes['w:type'] === 'page' ? pageBreak : '\n';
    case 'w:cr':
      return '\n';
    case 'w:noBreakHyphen':
      return '\u2011';
    case 'w:sym':
      return plainSigns(String.fromCharCode(Number.parseInt(piece.attributes['w:char'] ?? '', 16)), piece.attributes['w:font']);
    default:
      return '';
  }
}

/** A field of a form to tick off, or to choose from a list, keeps its answer apart from the text. */
function answerIn(form: XmlElement | undefined): string {
  const box = inside(form, 'w:checkBox');
  if (box) return isOn(inside(box, 'w:checked') ?? inside(box, 'w:default'), 'w:val') ? '☒' : '☐';
  const list = inside(form, 'w:ddList');
  const chosen = numberOf(settingOf(inside(list, 'w:result') ?? inside(list, 'w:default'))) ?? 0;
  return settingOf(childrenOf(list, 'w:listEntry')[chosen]) ?? '';
}

/** Letters without a colour of their own are black or white, whatever can be read on `fill`. */
function textOf(text: string, letters: Letters, fill: string | undefined): Text {
  const behind = letters.background ?? fill;
  const readable = behind && isDark(behind) ? '#FFFFFF' : undefined;
  return textIn({ ...letters, color: letters.color === 'auto' ? readable : (letters.color ?? readable) }, text);
}

/** Paragraphs of one style may stand close to each other, and a frame goes around all that have the same. */
function joinParagraphs(above: Block, below: Block | undefined) {
  if (above.kind !== 'paragraph' || below?.kind !== 'paragraph') return;
  const [upper, lower] = [above.format, below.format];
  if (above.style === below.style && upper.joined) upper.after = 0;
  if (above.style === below.style && lower.joined) lower.before = 0;
  if (upper.borders && JSON.stringify({ ...upper.borders, top: 0 }) === JSON.stringify({ ...lower.borders, top: 0 })) {
    upper.borders = { ...upper.borders, bottom: undefined };
    lower.borders = { ...lower.borders, top: undefined };
    upper.after = lower.before = 0;
  }
}

/** Programs cut a text into many runs that look the same. */
function joined(items: Item[]): Item[] {
  const result: Item[] = [];
  for (const item of items) {
    const last = result.at(-1);
    const isMore = last?.kind === 'text' && item.kind === 'text' && !isApart(last) && !isApart(item);
    if (isMore && JSON.stringify(last.letters) === JSON.stringify(item.letters)) last.text += item.text;
    else result.push(item);
  }
  return result;
}

const isApart = ({ text, note }: Text) => !!note || text === pageBreak;

/** The place of something that is anchored to a paragraph. Text flows around it when that leaves enough room for the lines. */
function anchoredAt(anchor: XmlElement, width: number, room: number): Pick<Placed, 'side' | 'isBeside'> {
  const across = inside(anchor, 'wp:positionH');
  if (!across) return {};
  const isBeside = ['wp:wrapSquare', 'wp:wrapTight', 'wp:wrapThrough'].some((wrap) => inside(anchor, wrap)) && width < room * 0.6;
  const align = inside(across, 'wp:align')?.text.trim();
  if (align === 'center') return { side: align };
  const middle = (points(inside(across, 'wp:posOffset')?.text, 'emu') ?? 0) + width / 2;
  return { side: align === 'right' || (align !== 'left' && middle > room / 2) ? 'right' : 'left', isBeside };
}
