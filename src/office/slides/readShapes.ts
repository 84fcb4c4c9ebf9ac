import { colorIn, firstAlternative, ownOf, pictureLoader, shapeFill, shapeLine } from '../package/drawing.ts';
import type { Part } from '../package/officePackage.ts';
import { numberOf, points } from '../package/units.ts';
import { inside, type XmlElement } from '../package/xml.ts';
import { isDrawn, outlineOf } from './outlines.ts';
import { type Mover, moverOf, placeOf } from './places.ts';
import type { Shape, ShapeText } from './presentation.ts';
import { readSlideTable } from './slideTable.ts';
import { type Look, readSlideText, type TextBase } from './slideText.ts';

/** A slide, its layout or its master: each has shapes of its own. */
export interface Sheet {
  part: Part;
  root: XmlElement;
}

/** What the shapes of a sheet take from elsewhere. */
export interface Surroundings {
  look: Look;
  /** Their placeholders tell where those of a slide stand, and how their text looks. */
  layout?: XmlElement;
  master?: XmlElement;
  /** For text outside of placeholders. */
  textStyle?: XmlElement;
  tableStyles?: XmlElement;
}

const shapeTree = (root: XmlElement | undefined) => inside(root, 'p:cSld', 'p:spTree');

/** Placeholders are left out where they only hold sample text. */
export async function readShapes({ part, root }: Sheet, around: Surroundings, hasPlaceholders: boolean): Promise<Shape[]> {
  const { colors } = around.look;
  const pictures = pictureLoader(part);

  const shapesIn = (parent: XmlElement | undefined, move: Mover, groupFill: string | undefined): Shape[] =>
    (parent?.children ?? []).flatMap((element): Shape[] => {
      if (element.name === 'mc:AlternateContent') return firstAlternative(element, (way) => shapesIn(way, move, groupFill));
      const [own] = element.children;
      const isHidden = /^(1|true)$/.test(inside(own, 'p:cNvPr')?.attributes.hidden ?? '');
      const holder = inside(own, 'p:nvPr', 'p:ph');
      if (isHidden || (holder && (!hasPlaceholders || margins.has(holder.attributes.type ?? '')))) return [];
      switch (element.name) {
        case 'p:grpSp': {
          const properties = inside(element, 'p:grpSpPr');
          return shapesIn(
            element,
            moverOf(inside(properties, 'a:xfrm'), move),
            colorIn(inside(properties, 'a:solidFill'), colors) ?? groupFill,
          );
        }
        case 'p:sp':
        case 'p:cxnSp':
        case 'p:pic':
          return shape(element, modelsOf(holder, around), move, groupFill);
        case 'p:graphicFrame':
          return table(element, move);
      }
      return [];
    });

  function shape(element: XmlElement, models: XmlElement[], move: Mover, groupFill: string | undefined): Shape[] {
    const all = [element, ...models];
    const properties = all.map((one) => inside(one, 'p:spPr'));
    const inner = properties.map((found) => placeOf(inside(found, 'a:xfrm'))).find((found) => found);
    if (!inner) return [];
    const place = move(inner);
    const withFill = properties.findIndex((found) => found?.children.some(({ name }) => /Fill$/.test(name)));
    const filled = all[Math.max(withFill, 0)] as XmlElement;
    const fillProperties = inside(filled, 'p:spPr');
    const color = inside(fillProperties, 'a:grpFill') ? groupFill : shapeFill(filled, colors);
    const image = inside(element, 'p:blipFill') ?? inside(fillProperties, 'a:blipFill');
    const geometry = properties.find((found) => inside(found, 'a:prstGeom') ?? inside(found, 'a:custGeom'));
    const text = textOf(element, models);
    // An ellipse has no room for text in its corners.
    if (text && inside(geometry, 'a:prstGeom')?.attributes.prst === 'ellipse') {
      const [across, down] = [place.width * corner, place.height * corner];
      text.padding = [down, across, down, across];
    }
    const picture = image && pictures.inFill(image);
    if (!text && !picture && !isDrawn(geometry)) return [];
    const line = shapeLine(element, colors);
    return [
      {
        place,
        outline: outlineOf(geometry, place),
        color,
        picture,
        line: line ? { color: line, width: points(inside(properties[0], 'a:ln')?.attributes.w, 'emu') ?? 1 } : undefined,
        text,
      },
    ];
  }

  function textOf(element: XmlElement, models: XmlElement[]): ShapeText | undefined {
    const all = [element, ...models];
    const bodies = all.map((one) => inside(one, 'p:txBody'));
    const properties = bodies.map((body) => inside(body, 'a:bodyPr'));
    const says = (name: string) => properties.find((found) => found?.attributes[name] !== undefined)?.attributes[name];
    const fit = inside(properties[0], 'a:normAutofit')?.attributes.fontScale;
    const reference = inside(ownOf(element, 'style'), 'a:fontRef');
    const base: TextBase = {
      general: generalStyles(inside(element.children[0], 'p:nvPr', 'p:ph'), around),
      letters: { color: colorIn(reference, colors) },
      own: bodies.map((body) => inside(body, 'a:lstStyle')).reverse(),
      scale: (numberOf(fit?.replace('%', '000')) ?? 100_000) / 100_000,
    };
    const blocks = readSlideText(bodies[0], base, around.look);
    if (!blocks.some((block) => block.kind === 'paragraph' && block.items.length)) return;
    const inset = (name: string, otherwise: number) => points(says(name), 'emu') ?? otherwise;
    return {
      blocks,
      anchor: anchors[says('anchor') ?? ''] ?? 'start',
      padding: [inset('tIns', 3.6), inset('rIns', 7.2), inset('bIns', 3.6), inset('lIns', 7.2)],
      isUnbroken: says('wrap') === 'none',
      turn: says('vert') === 'vert270' ? 270 : says('vert') === 'vert' ? 90 : 0,
    };
  }

  function table(element: XmlElement, move: Mover): Shape[] {
    const content = inside(element, 'a:graphic', 'a:graphicData', 'a:tbl');
    const inner = placeOf(inside(element, 'p:xfrm'));
    if (!content || !inner) return [];
    const blocks = [readSlideTable(content, around.tableStyles, generalStyles(undefined, around), around.look)];
    const place = move(inner);
    return [{ place, outline: '', text: { blocks, anchor: 'start', padding: [0, 0, 0, 0], isUnbroken: false, turn: 0 } }];
  }

  const shapes = shapesIn(shapeTree(root), (place) => place, undefined);
  await pictures.loaded();
  return shapes;
}

/** How much of an ellipse's width lies beside the largest rectangle in it. */
const corner = (1 - Math.SQRT1_2) / 2;

const anchors: Record<string, ShapeText['anchor']> = { ctr: 'center', b: 'end' };

/** Date, footer, header and number of the slide. */
const margins = new Set(['dt', 'ftr', 'hdr', 'sldNum']);

const kindOf = (holder: XmlElement | undefined) => {
  const { type = 'body' } = holder?.attributes ?? {};
  return { ctrTitle: 'title', subTitle: 'body', obj: 'body' }[type] ?? type;
};

/** The placeholders of layout and master that one of a slide follows. */
function modelsOf(holder: XmlElement | undefined, { layout, master }: Surroundings): XmlElement[] {
  if (!holder) return [];
  const inSheet = (sheet: XmlElement | undefined, test: (found: XmlElement) => boolean) =>
    shapeTree(sheet)?.children.find(({ children: [own] }) => {
      const found = inside(own, 'p:nvPr', 'p:ph');
      return !!found && test(found);
    });
  const isSame = (found: XmlElement) => found.attributes.idx === holder.attributes.idx && kindOf(found) === kindOf(holder);
  const inLayout =
    inSheet(layout, isSame) ??
    inSheet(layout, ({ attributes: { idx } }) => idx !== undefined && idx === holder.attributes.idx) ??
    inSheet(layout, (found) => kindOf(found) === kindOf(holder));
  const kind = kindOf(inside(inLayout?.children[0], 'p:nvPr', 'p:ph') ?? holder);
  const inMaster = inSheet(master, (found) => kindOf(found) === kind);
  return [inLayout, inMaster].filter((found) => found !== undefined);
}

function generalStyles(holder: XmlElement | undefined, { master, textStyle }: Surroundings) {
  const styles = inside(master, 'p:txStyles');
  if (!holder) return [inside(styles, 'p:otherStyle'), textStyle];
  const kind = kindOf(holder);
  return [inside(styles, kind === 'title' ? 'p:titleStyle' : margins.has(kind) ? 'p:otherStyle' : 'p:bodyStyle')];
}
