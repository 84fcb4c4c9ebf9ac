import { readTheme } from '../package/colors.ts';
import type { Part } from '../package/officePackage.ts';
import { readThemeFonts } from '../package/themeFonts.ts';
import { points } from '../package/units.ts';
import { childrenOf, inside, type XmlElement } from '../package/xml.ts';
import type { Reader } from '../readOffice.ts';
import type { PaperSize, WordDocument } from './document.ts';
import { readFonts } from './fonts.ts';
import { readLists } from './numbering.ts';
import { endnote, footnote, pagesOf } from './pages.ts';
import { type DocumentLook, readText } from './readText.ts';
import { readStyles } from './styles.ts';

export const readWord: Reader<WordDocument> = async (main, root) => {
  const [styleSheet, numbering] = await Promise.all(['styles', 'numbering'].map(async (type) => (await main.byType(type))?.xml()));
  const fonts = await readThemeFonts(main);
  const lists = readLists(numbering, styleSheet, fonts);
  const body = inside(root, 'w:body');
  const paper = readPaper(inside(body, 'w:sectPr'));
  const room = paper.width - paper.left - paper.right;
  const look = { fonts, lists, styles: readStyles(styleSheet, lists, fonts), theme: await readTheme(main), room };
  const notes = new Map([...(await readNotes(main, 'footnote', footnote, look)), ...(await readNotes(main, 'endnote', endnote, look))]);
  return {
    kind: 'document',
    paper,
    pages: pagesOf(body ? await readText(body, main, look) : [], notes),
    fonts: await readFonts(main),
  };
};

/** A4 with the usual margins where the file doesn't say. */
function readPaper(section: XmlElement | undefined): PaperSize {
  const size = inside(section, 'w:pgSz')?.attributes;
  const margins = inside(section, 'w:pgMar')?.attributes;
  const length = (text: string | undefined, otherwise: number) => Math.abs(points(text, 'twips') ?? otherwise);
  return {
    width: length(size?.['w:w'], 595) || 595,
    height: length(size?.['w:h'], 842),
    top: length(margins?.['w:top'], 72),
    right: length(margins?.['w:right'], 72),
    bottom: length(margins?.['w:bottom'], 72),
    left: length(margins?.['w:left'], 72),
  };
}

async function readNotes(main: Part, name: string, key: (id?: string) => string, look: DocumentLook) {
  const part = await main.byType(`${name}s`);
  const notes = part ? childrenOf(await part.xml(), `w:${name}`) : [];
  const texts = notes.map(async (note) => [key(note.attributes['w:id']), await readText(note, part as Part, look)] as const);
  return Promise.all(texts);
}
