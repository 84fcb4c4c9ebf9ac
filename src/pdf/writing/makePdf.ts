import regular from '@expo-google-fonts/noto-sans/400Regular/NotoSans_400Regular.ttf?url';
import italic from '@expo-google-fonts/noto-sans/400Regular_Italic/NotoSans_400Regular_Italic.ttf?url';
import bold from '@expo-google-fonts/noto-sans/700Bold/NotoSans_700Bold.ttf?url';
import boldItalic from '@expo-google-fonts/noto-sans/700Bold_Italic/NotoSans_700Bold_Italic.ttf?url';
import pdfmake from 'pdfmake/build/pdfmake.js';
import { partMissing } from '../../server/partMissing.ts';
import { type A4Paper, page } from '../a4.ts';
import { drawCode, forWriter, tableLayouts, withPageNumbers } from './forWriter.ts';

const { left, top, right, bottom } = page;

const faces = { normal: regular, bold, italics: italic, bolditalics: boldItalic };

let ready: Promise<void> | undefined;

/** Loads what the first PDF would wait for: the letters, and what draws codes. */
export const prepare = () => Promise.all([loadFonts(), drawCode({ format: 'QRCode', text: '0' })]);

const loadFonts = () => {
  ready ??= fetchFonts().catch((error) => {
    ready = undefined;
    throw partMissing(error);
  });
  return ready;
};

async function fetchFonts() {
  const files = await Promise.all(
    Object.entries(faces).map(async ([face, address]) => {
      const answer = await fetch(address);
      if (!answer.ok) throw new Error(`${address}: ${answer.status}`);
      return [face, { data: withoutTables(new Uint8Array(await answer.arrayBuffer())) }] as const;
    }),
  );
  pdfmake.addVirtualFileSystem(Object.fromEntries(files) as never);
  pdfmake.addTableLayouts(tableLayouts);
  pdfmake.setFonts({ Noto: { normal: 'normal', bold: 'bold', italics: 'italics', bolditalics: 'bolditalics' } });
}

/**
 * Reading the tables for kerning and for scripts that join their letters takes longer than all else of a PDF, and anew for each. Croatian and
 * Italian do without them.
 */
function withoutTables(font: Uint8Array) {
  const view = new DataView(font.buffer);
  const tables = view.getUint16(4);
  for (let entry = 12; entry < 12 + 16 * tables; entry += 16) {
    const name = String.fromCharCode(...font.subarray(entry, entry + 4));
    if (['GPOS', 'GSUB', 'GDEF'].includes(name)) font[entry] = 0x2d;
  }
  return font;
}

export async function makePdf({ content, head, foot, fontSize, size }: A4Paper): Promise<Uint8Array> {
  await loadFonts();
  const parts = await Promise.all([head, content, foot].map(forWriter));
  const [header, body, footer] = parts.map(({ content }) => content);
  const sheet = {
    pageSize: size ?? 'A4',
    defaultStyle: { font: 'Noto', fontSize },
    images: Object.assign({}, ...parts.map(({ images }) => images)),
  };
  const write = (definition: object) => pdfmake.createPdf({ ...sheet, ...definition } as never).getBuffer();
  if (size) return write({ pageMargins: 0, content: body });

  /** The writer doesn't make room for head and foot by itself, so they are laid out alone first. */
  const heights = { head: 0, foot: 0 };
  await write({
    pageMargins: [left, 0, right, 0],
    content: [
      withPageNumbers(header, 1, 1),
      { text: ' ', id: 'head' },
      { stack: [withPageNumbers(footer, 1, 1)], pageBreak: 'before' },
      { text: ' ', id: 'foot' },
    ],
    pageBreakBefore({ id, startPosition }: { id?: keyof typeof heights; startPosition: { top: number } }) {
      if (id) heights[id] = startPosition.top;
      return false;
    },
  });
  return write({
    // With a point less, the last line of either would be lost.
    pageMargins: [left, top + heights.head + 1, right, bottom + heights.foot + 1],
    header: (page: number, pages: number) => ({ stack: [withPageNumbers(header, page, pages)], margin: [left, top, right, 0] }),
    footer: (page: number, pages: number) => ({ stack: [withPageNumbers(footer, page, pages)], margin: [left, 0, right, 0] }),
    content: body,
  });
}
