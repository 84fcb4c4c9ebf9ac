import type { Part } from '../package/officePackage.ts';
import { childrenOf, inside } from '../package/xml.ts';
import type { EmbeddedFont } from './document.ts';

/** The fonts that the file brings along. One that it only names, or that is damaged, is left out. */
export async function readFonts(main: Part): Promise<EmbeddedFont[]> {
  const table = await main.byType('fontTable');
  const fonts = childrenOf(await table?.xml(), 'w:font').map(async (font) => {
    const embedded = inside(font, 'w:embedRegular')?.attributes;
    const name = font.attributes['w:name'];
    const content = await (await table?.byId(embedded?.['r:id']))?.blob();
    const key = embedded?.['w:fontKey'];
    if (!name || !content || !key) return [];
    return [{ name, content: deobfuscated(new Uint8Array(await content.arrayBuffer()), key) }];
  });
  return (await Promise.all(fonts)).flat();
}

/** So that nobody takes a font out of the file, its first 32 bytes are mixed with a key, whose last byte comes first. */
function deobfuscated(font: Uint8Array<ArrayBuffer>, key: string): Uint8Array<ArrayBuffer> {
  const bytes = (key.match(/[0-9a-f]{2}/gi) ?? []).map((byte) => Number.parseInt(byte, 16)).reverse();
  return font.map((byte, index) => (index < 32 ? byte ^ (bytes[index % 16] ?? 0) : byte));
}
