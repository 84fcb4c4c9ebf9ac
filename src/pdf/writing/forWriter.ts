import { writeBarcode } from '../../printing/printers/codeWriter.ts';
import { type Cell, type Node, pageCount, pageNumber } from '../a4.ts';
import { readImage } from './readImage.ts';

type Written = Record<string, unknown>;

/** A part of a paper in the words of pdfmake, with the files of its images. */
export async function forWriter(content: Cell): Promise<{ content: Written; images: Record<string, ArrayBuffer> }> {
  const images: Record<string, ArrayBuffer> = {};
  const waiting: Promise<unknown>[] = [];

  const fill = (node: Written, fit: unknown, drawn: Promise<Written | undefined>) => {
    waiting.push(drawn.then((found) => Object.assign(node, found ? { ...found, fit } : nothing)));
    return node;
  };

  const write = (part: Cell): Written => {
    if (!part) return nothing;
    if (typeof part === 'string') return { text: part };
    if (Array.isArray(part)) return { stack: part.filter(Boolean).map(write) };
    const node = part as Node;
    if ('stack' in node) return { ...node, stack: node.stack.filter(Boolean).map(write) };
    if ('columns' in node) return { ...node, columns: node.columns.filter(Boolean).map(write) };
    if ('table' in node)
      return {
        ...node,
        layout: node.look ?? 'lines',
        table: { ...node.table, dontBreakRows: true, body: node.table.body.map((row) => row.map(write)) },
      };
    if ('picture' in node) {
      const { picture, fit, seeThrough, ...look } = node;
      return fill(look, fit, readImage(picture, fit, seeThrough).then(keep));
    }
    if ('code' in node) {
      const { code, fit, ...look } = node;
      return fill(look, fit, drawCode(code));
    }
    return { ...node };
  };

  const keep = (image: ArrayBuffer | undefined) => {
    if (!image) return;
    const name = crypto.randomUUID();
    images[name] = image;
    return { image: name };
  };

  const written = write(content);
  await Promise.all(waiting);
  return { content: written, images };
}

const nothing: Written = { text: '', fontSize: 0 };

interface WrittenTable {
  table: { body: readonly (readonly { border?: readonly boolean[] }[])[] };
}

const hasBorder = (cells: readonly { border?: readonly boolean[] }[] | undefined, side: number) =>
  !!cells?.some(({ border }) => border?.[side]);

const tight = { paddingLeft: () => 0, paddingRight: () => 0, paddingTop: () => 0, paddingBottom: () => 0 };

/** Most tables have lines only where cells ask for one: thin ones above and below, dashed ones between titles. */
const lines = {
  ...tight,
  defaultBorder: false,
  hLineWidth: (row: number, { table: { body } }: WrittenTable) => (hasBorder(body[row], 1) || hasBorder(body[row - 1], 3) ? 0.5 : 0),
  vLineWidth: (column: number, { table: { body } }: WrittenTable) => (body[0]?.[column - 1]?.border?.[2] ? 1 : 0),
  vLineStyle: () => ({ dash: { length: 3, space: 3 } }),
};

const grey = '#b0b0b3';
const box = { ...tight, hLineWidth: () => 1, vLineWidth: () => 1, hLineColor: () => grey, vLineColor: () => grey };

export const tableLayouts = { lines, box };

export async function drawCode({ format, text }: { format: 'QRCode' | 'PDF417'; text: string }) {
  const { svg, error } = await writeBarcode(text, {
    format,
    addQuietZones: false,
    options: format === 'PDF417' ? 'ecLevel=2' : 'ecLevel=L',
  });
  if (error) throw new Error(error);
  return { svg };
}

/** A copy of a head or foot with the numbers of one page. */
export function withPageNumbers<T>(content: T, page: number, pages: number): T {
  const text = JSON.stringify(content).replaceAll(pageNumber, String(page)).replaceAll(pageCount, String(pages));
  return JSON.parse(text);
}
