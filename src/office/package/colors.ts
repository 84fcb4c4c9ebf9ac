import type { Part } from './officePackage.ts';
import { inside } from './xml.ts';

/** A colour of a file ("4472C4") as one for the screen; nothing when it is none, such as "auto". */
export const rgb = (text: string | undefined): string | undefined =>
  text && /^([0-9a-f]{2})?[0-9a-f]{6}$/i.test(text) ? `#${text.slice(-6).toUpperCase()}` : undefined;

/** The colours of a file's theme by their names: dk1, lt1, dk2, lt2, accent1 to accent6, hlink and folHlink. */
export type Theme = Readonly<Record<string, string>>;

/** The colours of a file without a theme: white letters on a dark ground stay white. */
const plainColors: Theme = { lt1: '#FFFFFF', dk1: '#000000' };

/** Goes with the part that has a theme: the text, the workbook, a master. */
export async function readTheme(owner: Part): Promise<Theme> {
  const scheme = inside(await (await owner.byType('theme'))?.xml(), 'a:themeElements', 'a:clrScheme');
  const colors = scheme?.children.map(({ name, children: [color] }) => {
    const { lastClr, val } = color?.attributes ?? {};
    return [name.replace('a:', ''), rgb(lastClr ?? val)];
  });
  return { ...plainColors, ...Object.fromEntries(colors?.filter(([, color]) => color) ?? []) };
}

/** Lightens or darkens a colour: each of red, green and blue is multiplied, and then something is added to it, 1 being all. */
export function modifyColor(color: string, factor = 1, added = 0): string {
  const channels = [1, 3, 5].map((place) => {
    const channel = (Number.parseInt(color.slice(place, place + 2), 16) / 255) * factor + added;
    return Math.trunc(Math.min(Math.max(channel, 0), 1) * 255);
  });
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`.toUpperCase();
}
