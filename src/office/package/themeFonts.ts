import type { Part } from './officePackage.ts';
import { inside } from './xml.ts';

/** The fonts of a theme, which files name without saying what they are: one for headings, one for text. */
export type ThemeFonts = Readonly<Partial<Record<'major' | 'minor', string>>>;

/** Goes with the part that has a theme. */
export async function readThemeFonts(owner: Part): Promise<ThemeFonts> {
  const scheme = inside(await (await owner.byType('theme'))?.xml(), 'a:themeElements', 'a:fontScheme');
  const fontOf = (name: string) => inside(scheme, name, 'a:latin')?.attributes.typeface;
  return { major: fontOf('a:majorFont'), minor: fontOf('a:minorFont') };
}
