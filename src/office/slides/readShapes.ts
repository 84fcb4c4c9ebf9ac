import { colorIn, fillIn, firstAlternative, hasOwnFill, ownOf, pictureLoader, shapeFill, shapeLine } from '../package/drawing.ts';
import type { Part } from '../package/officePackage.ts';
import { numberOf, points } from '../package/units.ts';
import { inside, isTrue, type XmlElement } from '../package/xml.ts';
import { isDrawn, isSolid, outlineOf } from './outlines.ts';
import { isMargin, type Models, masterStyle, modelsOf, placeholderOf, shapeTree } from './placeholders.ts';
import { type Mover, moverOf, placeOf } from './places.ts';
import type { Shape, ShapePlace, ShapeText } from './presentation.ts';
import { readSlideTable } from './slideTable.ts';
import { readSlideText, type SlideLook } from './slideText.ts';

/** A slide, its layout or its master: each has shapes of its own. */
export interface SlideLayer {
  part: Part;
  root: XmlElement;
}

/** The looks that the shapes of a sheet take from elsewhere. */
export interface InheritedLook extends Models {
  look: SlideLook;
  /** For text outside of placeholders. */
  textStyle?: XmlElement;
  tableStyles?: XmlElement;
}

/** Placeholders are left out where they only hold sample text. */
export async function readShapes({ part, root }: SlideLayer, around: InheritedLook, hasPlaceholders: boolean): Promise<Shape[]> {
  const { colors } = around.look;
  const pictures = pictureLoader(part);

  const shapesIn = (parent: XmlElement | undefined, move: Mover, groupFill?: string): Shape[] =>
    (parent?.children ?? []).flatMap((element): Shape[] => {
      if (element.name === 'mc:AlternateContent') return firstAlternative(element, (way) => shapesIn(way, move, groupFill));
      const placeholder = placeholderOf(element);
      if (isHidden(element) || (placeholder && (!hasPlaceholders || isMargin(placeholder)))) return [];
      switch (element.name) {
        case 'p:grpSp': {
          const properties = inside(element, 'p:grpSpPr');
          return shapesIn(element, moverOf(inside(properties, 'a:xfrm'), move), fillIn(properties, colors) ?? groupFill);
        }
        case 'p:sp':
        case 'p:cxnSp':
        case 'p:pic':
          return shape([element, ...modelsOf(placeholder, around)], move, groupFill);
        case 'p:graphicFrame':
          return table(element, move);
      }
      return [];
    });

  /** `layers` are the shape itself and those that it follows. What it doesn't say, they say. */
  function shape(layers: [XmlElement, ...XmlElement[]], move: Mover, groupFill: string | undefined): Shape[] {
    const [element] = layers;
    const properties = layers.map((layer) => inside(layer, 'p:spPr'));
    const inner = properties.map((layer) => placeOf(inside(layer, 'a:xfrm'))).find((found) => found);
    if (!inner) return [];
    const place = move(inner);
    const geometry = properties.find((layer) => inside(layer, 'a:prstGeom') ?? inside(layer, 'a:custGeom'));
    const filled = layers.find(hasOwnFill) ?? element;
    const image = inside(element, 'p:blipFill') ?? inside(filled, 'p:spPr', 'a:blipFill');
    const text = readText(layers, place, geometry);
    const color = inside(filled, 'p:spPr', 'a:grpFill') ? groupFill : shapeFill(filled, colors);
    const isOnlyGround = !text && !image && !isDrawn(geometry);
    if (isOnlyGround && !(color && element.name === 'p:sp' && isSolid(geometry))) return [];
    const line = shapeLine(element, colors);
    return [
      {
        place,
        outline: outlineOf(geometry, place),
        color,
        picture: image && pictures.inFill(image),
        line: line ? { color: line, width: points(inside(properties[0], 'a:ln')?.attributes.w, 'emu') ?? 1 } : undefined,
        text,
        isOnlyGround,
      },
    ];
  }

  function readText(layers: [XmlElement, ...XmlElement[]], place: ShapePlace, geometry: XmlElement | undefined): ShapeText | undefined {
    const [element] = layers;
    const bodies = layers.map((layer) => inside(layer, 'p:txBody'));
    const placeholder = placeholderOf(element);
    const blocks = readSlideText(
      bodies[0],
      {
        general: [masterStyle(placeholder, around.master), placeholder ? undefined : around.textStyle],
        letters: { color: colorIn(inside(ownOf(element, 'style'), 'a:fontRef'), colors) },
        own: bodies.map((body) => inside(body, 'a:lstStyle')).reverse(),
        scale: shareOf(inside(bodies[0], 'a:bodyPr', 'a:normAutofit')?.attributes.fontScale),
      },
      around.look,
    );
    if (!blocks.some((block) => block.kind === 'table' || block.items.length)) return;
    const properties = bodies.map((body) => inside(body, 'a:bodyPr')?.attributes);
    const says = (name: string) => properties.find((layer) => layer?.[name] !== undefined)?.[name];
    const inset = (name: string, otherwise: number) => points(says(name), 'emu') ?? otherwise;
    // An ellipse has no room for text in its corners.
    const isRound = inside(geometry, 'a:prstGeom')?.attributes.prst === 'ellipse';
    const [across, down] = [place.width * corner, place.height * corner];
    return {
      blocks,
      anchor: anchors[says('anchor') ?? ''] ?? 'start',
      padding: isRound ? [down, across, down, across] : [inset('tIns', 3.6), inset('rIns', 7.2), inset('bIns', 3.6), inset('lIns', 7.2)],
      isUnbroken: says('wrap') === 'none',
      turn: turns[says('vert') ?? ''] ?? 0,
    };
  }

  function table(element: XmlElement, move: Mover): Shape[] {
    const content = inside(element, 'a:graphic', 'a:graphicData', 'a:tbl');
    const place = placeOf(inside(element, 'p:xfrm'));
    if (!content || !place) return [];
    const styles = [masterStyle(undefined, around.master), around.textStyle];
    const blocks = [readSlideTable(content, around.tableStyles, styles, around.look)];
    return [{ place: move(place), outline: '', text: { blocks, anchor: 'start', padding: [0, 0, 0, 0], isUnbroken: false, turn: 0 } }];
  }

  const shapes = shapesIn(shapeTree(root), (place) => place);
  await pictures.loaded();
  return shapes;
}

const isHidden = (shape: XmlElement) => isTrue(inside(shape.children[0], 'p:cNvPr')?.attributes.hidden);

/** "92500" and "92.5%" are the same. */
const shareOf = (text = '100%') =>
  text.endsWith('%') ? (numberOf(text.slice(0, -1)) ?? 100) / 100 : (numberOf(text) ?? 100_000) / 100_000;

/** How much of an ellipse's width lies beside the largest rectangle in it. */
const corner = (1 - Math.SQRT1_2) / 2;

const anchors: Record<string, ShapeText['anchor']> = { ctr: 'center', b: 'end' };

const turns: Record<string, ShapeText['turn']> = { vert: 90, vert270: 270 };
