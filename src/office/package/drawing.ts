// Colours, fills, sizes and pictures, which texts and slides write in the same way.
import { modifyColor, rgb, type Theme } from './colors.ts';
import type { Part } from './officePackage.ts';
import { numberOf, points } from './units.ts';
import { childrenOf, inside, type XmlElement } from './xml.ts';

/** A colour such as `a:srgbClr` or `a:schemeClr`, lightened and darkened as it says. `element` is what has it, such as `a:solidFill`. */
export function colorIn(element: XmlElement | undefined, theme: Theme): string | undefined {
  const color = element?.children.find(({ name }) => name.endsWith('Clr'));
  const { val = '', lastClr } = color?.attributes ?? {};
  const plain = color?.name === 'a:schemeClr' ? theme[val] : (rgb(lastClr ?? val) ?? named[val]);
  if (!plain) return;
  const share = (name: string) => {
    const value = numberOf(inside(color, name)?.attributes.val);
    return value === undefined ? undefined : value / 100_000;
  };
  const tint = share('a:tint') ?? 1;
  const changed = modifyColor(modifyColor(plain, share('a:lumMod'), share('a:lumOff')), (share('a:shade') ?? 1) * tint, 1 - tint);
  const opacity = Math.round((share('a:alpha') ?? 1) * 255);
  return opacity < 255 ? changed + opacity.toString(16).padStart(2, '0') : changed;
}

const named: Record<string, string> = { black: '#000000', white: '#FFFFFF', red: '#FF0000', green: '#008000', blue: '#0000FF' };

/** The colour that a shape is filled with. For a gradient it is the middle one, so that text stands out from it as meant. */
export function fillIn(properties: XmlElement | undefined, theme: Theme): string | undefined {
  const stops = childrenOf(inside(properties, 'a:gradFill', 'a:gsLst'), 'a:gs').flatMap((stop) => colorIn(stop, theme) ?? []);
  if (!stops.length) return colorIn(inside(properties, 'a:solidFill') ?? inside(properties, 'a:pattFill', 'a:bgClr'), theme);
  const channels = [1, 3, 5, 7].map((place) => {
    const sum = stops.reduce((sum, color) => sum + Number.parseInt(color.slice(place, place + 2) || 'ff', 16), 0);
    return Math.round(sum / stops.length)
      .toString(16)
      .padStart(2, '0');
  });
  return `#${channels.join('')}`;
}

/** The colour that a shape is filled with: its own, or that of its style. */
export function shapeFill(shape: XmlElement, theme: Theme): string | undefined {
  const properties = ownOf(shape, 'spPr');
  return inside(properties, 'a:noFill') ? undefined : (fillIn(properties, theme) ?? colorIn(styleOf(shape, 'a:fillRef'), theme));
}

/** Whether a shape tells by itself how it is filled, if only that it isn't. */
export const hasOwnFill = (shape: XmlElement): boolean =>
  !!ownOf(shape, 'spPr')?.children.some(({ name }) => name.endsWith('Fill')) || !!styleOf(shape, 'a:fillRef');

/** The colour of the line around a shape. */
export function shapeLine(shape: XmlElement, theme: Theme): string | undefined {
  const line = inside(ownOf(shape, 'spPr'), 'a:ln');
  if (inside(line, 'a:noFill')) return;
  return colorIn(inside(line, 'a:solidFill') ?? styleOf(shape, 'a:lnRef'), theme);
}

/** Texts and slides begin the names of the same things differently: "wps:spPr", "p:spPr". */
export const ownOf = (shape: XmlElement, name: string) => shape.children.find((child) => child.name.endsWith(`:${name}`));

/** Number 0 of a theme's fills and lines is none. */
function styleOf(shape: XmlElement, name: string) {
  const found = inside(ownOf(shape, 'style'), name);
  return found?.attributes.idx === '0' ? undefined : found;
}

export interface Size {
  width: number;
  height: number;
}

/** `element` is an `a:ext` or a `wp:extent`. */
export const sizeOf = (element: XmlElement | undefined): Size => ({
  width: points(element?.attributes.cx, 'emu') ?? 0,
  height: points(element?.attributes.cy, 'emu') ?? 0,
});

/** Black can't be read on it. */
export function isDark(color: string): boolean {
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((place) => Number.parseInt(color.slice(place, place + 2), 16));
  return red * 0.3 + green * 0.59 + blue * 0.11 < 110;
}

/** Things that not every program knows are written in several ways. This reads the first that gives something. */
export function firstAlternative<Found>(element: XmlElement, read: (way: XmlElement) => Found[]): Found[] {
  for (const way of element.children) {
    const found = read(way);
    if (found.length) return found;
  }
  return [];
}

export interface PictureContent {
  /** Nothing when the file lacks it. */
  content?: Blob;
  /** The share that is cut off at the top, right, bottom and left, in percent. */
  cut?: number[];
}

/** Fetches the pictures of a part while what stands around them is read. */
export function pictureLoader(part: Part) {
  const loading: Promise<void>[] = [];
  const byId = (id: string | undefined, cut?: number[]): PictureContent => {
    const picture: PictureContent = cut?.some((side) => side > 0) ? { cut } : {};
    const load = async () => {
      picture.content = await (await part.byId(id))?.blob();
    };
    loading.push(load());
    return picture;
  };
  /** `fill` is the `a:blipFill` that shows it. */
  const inFill = (fill: XmlElement | undefined) => {
    const { t, r, b, l } = inside(fill, 'a:srcRect')?.attributes ?? {};
    const cut = [t, r, b, l].map((side) => Math.max((numberOf(side) ?? 0) / 1000, 0));
    return byId(inside(fill, 'a:blip')?.attributes['r:embed'], cut);
  };
  return { byId, inFill, loaded: () => Promise.all(loading) };
}
