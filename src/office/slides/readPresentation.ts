import { readTheme } from '../package/colors.ts';
import { colorIn, fillIn, pictureLoader, sizeOf } from '../package/drawing.ts';
import type { Part } from '../package/officePackage.ts';
import { readThemeFonts } from '../package/themeFonts.ts';
import { childrenOf, inside, isOn, type XmlElement } from '../package/xml.ts';
import type { Reader } from '../readOffice.ts';
import { withoutBareGrounds } from './grounds.ts';
import type { Fill, Presentation, Slide } from './presentation.ts';
import { readShapes, type SlideLayer } from './readShapes.ts';
import type { SlideLook } from './slideText.ts';

export const readPresentation: Reader<Presentation> = async (main, root) => {
  const size = sizeOf(inside(root, 'p:sldSz'));
  const textStyle = inside(root, 'p:defaultTextStyle');
  const tableStyles = await (await main.byType('tableStyles'))?.xml();
  const masters = new Map<Part, ReturnType<typeof readMaster>>();

  async function readSlide(part: Part | undefined, number: number): Promise<Slide[]> {
    const root = await part?.xml();
    if (!part || !root || !isOn(root, 'show')) return [];
    const layout = await sheetOf(await part.byType('slideLayout'));
    const masterPart = await layout?.part.byType('slideMaster');
    const reading = masterPart && (masters.get(masterPart) ?? readMaster(masterPart));
    if (reading) masters.set(masterPart, reading);
    const master = await reading;
    const slide = { part, root };
    const mapping = [root, layout?.root].map((sheet) => inside(sheet, 'p:clrMapOvr', 'a:overrideClrMapping')).find((found) => found);
    const look = { ...lookOf(master, mapping), number };
    const around = { look, layout: layout?.root, master: master?.root, textStyle, tableStyles };
    // Each can do without the shapes of those behind it.
    const showsLayout = isOn(root, 'showMasterSp');
    const behind = [showsLayout && isOn(layout?.root, 'showMasterSp') && master, showsLayout && layout].filter((sheet) => !!sheet);
    const shapes = await Promise.all([...behind.map((sheet) => readShapes(sheet, around, false)), readShapes(slide, around, true)]);
    return [{ background: await readBackground([slide, layout, master], look), shapes: withoutBareGrounds(shapes.flat()) }];
  }

  const slides = childrenOf(inside(root, 'p:sldIdLst'), 'p:sldId').map(async ({ attributes }, index) =>
    readSlide(await main.byId(attributes['r:id']), index + 1),
  );
  return {
    kind: 'presentation',
    width: size.width || 720,
    height: size.height || 540,
    slides: (await Promise.all(slides)).flat(),
  };
};

const sheetOf = async (part: Part | undefined): Promise<SlideLayer | undefined> => part && { part, root: await part.xml() };

const readMaster = async (part: Part) => ({
  part,
  root: await part.xml(),
  colors: await readTheme(part),
  fonts: await readThemeFonts(part),
});

/** Slides speak of text and background, and a mapping tells which colours of the theme these are. */
function lookOf(master: Awaited<ReturnType<typeof readMaster>> | undefined, mapping: XmlElement | undefined): Omit<SlideLook, 'number'> {
  if (!master) return { colors: {}, fonts: {} };
  const names = Object.entries((mapping ?? inside(master.root, 'p:clrMap'))?.attributes ?? {});
  const mapped = names.flatMap(([name, color]) => (master.colors[color] ? [[name, master.colors[color]]] : []));
  return { colors: { ...master.colors, ...Object.fromEntries(mapped) }, fonts: master.fonts };
}

/** The slide's own, or that of its layout or master. */
async function readBackground(sheets: (SlideLayer | undefined)[], { colors }: SlideLook): Promise<Fill> {
  const sheet = sheets.find((found) => inside(found?.root, 'p:cSld', 'p:bg'));
  const background = inside(sheet?.root, 'p:cSld', 'p:bg');
  const own = inside(background, 'p:bgPr');
  const image = inside(own, 'a:blipFill');
  const color = fillIn(own, colors) ?? colorIn(inside(background, 'p:bgRef'), colors);
  if (!sheet || !image) return { color };
  const pictures = pictureLoader(sheet.part);
  const picture = pictures.inFill(image);
  await pictures.loaded();
  return { color, picture };
}
