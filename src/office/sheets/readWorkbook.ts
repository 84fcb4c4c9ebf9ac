import { readTheme } from '../package/colors.ts';
import { childrenOf, inside, readXmlInPieces } from '../package/xml.ts';
import type { Reader } from '../readOffice.ts';
import { richText, textKeeper } from './cellContent.ts';
import { type CellLook, readFormats } from './readLooks.ts';
import { readSheet, type Worksheet } from './readSheet.ts';

export interface Workbook {
  kind: 'workbook';
  sheets: Worksheet[];
  /** The looks of cells, by the numbers that cells name. */
  looks: CellLook[];
}

export const readWorkbook: Reader<Workbook> = async (main, root, language, show) => {
  const [theme, styles, texts] = await Promise.all([readTheme(main), main.byType('styles'), main.byType('sharedStrings')]);
  const stringAt = stringsIn(await texts?.text());
  const from1904 = ['1', 'true'].includes(inside(root, 'x:workbookPr')?.attributes.date1904 ?? '');
  const formats = readFormats(await styles?.xml(), theme, { language, from1904 });
  const sources = { ...formats, stringAt, kept: textKeeper() };
  const sheets: Worksheet[] = [];
  const workbook = (sheets: Worksheet[]): Workbook => ({ kind: 'workbook', sheets, looks: formats.looks });
  for (const { attributes } of childrenOf(inside(root, 'x:sheets'), 'x:sheet')) {
    const part = attributes.state?.toLowerCase().includes('hidden') ? undefined : await main.byId(attributes['r:id']);
    if (!part) continue;
    const showFirst = (sheet: Worksheet) => sheets.length || show(workbook([sheet]));
    sheets.push(await readSheet(part, attributes.name ?? '', sources, showFirst));
  }
  return workbook(sheets);
};

/** The texts that cells share. The first rows need but few of them, so they are read as far as somebody asks. */
function stringsIn(part = ''): (place: number) => string {
  const strings: string[] = [];
  const pieces = readXmlInPieces(part, { 'x:si': (text) => strings.push(richText(text)) });
  return (place) => {
    while (place >= strings.length && part && !pieces.next().done);
    return strings[place] ?? '';
  };
}
