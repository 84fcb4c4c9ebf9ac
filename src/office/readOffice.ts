// How a kind of office file is read and shown:
// - A reader, in a folder of its own, takes the file's main part and answers a plain model: data that can be sent to the page, pictures as
//   blobs. It runs in a worker and in Node, and finds other parts by `byId` and `byType`. It stands in the table below, under the name of the
//   main part's first element.
// - A view draws the model; `OfficeViewer.tsx` gives it the room across. One point is one unit, and the viewer does the zooming.
// - Texts and slides are made of the same paragraphs, tables and pictures: `blocks/` has their model and draws them.
// - Tests read the files in `samples/`, beside which lie the words or cells that are expected of them.
// - What is odd in a file takes its default, so that the rest shows; what its author hid stays hidden.
import type { Language } from '../text/languages.ts';
import { openPackage, type Part } from './package/officePackage.ts';
import type { XmlElement } from './package/xml.ts';
import { readWorkbook, type Workbook } from './sheets/readWorkbook.ts';
import type { Presentation } from './slides/presentation.ts';
import { readPresentation } from './slides/readPresentation.ts';
import type { WordDocument } from './word/document.ts';
import { readWord } from './word/readWord.ts';

/** The content of a file. `kind` tells the viewer how to draw it. */
export type OfficeModel = WordDocument | Workbook | Presentation;

/** Shows the beginning of a long file, while the rest is still being read. */
type Show<Model> = (beginning: Model) => void;

/** Gets the main part with its tree, and the language in which the file's numbers and dates are written. */
export type Reader<Model extends { kind: string }> = (
  main: Part,
  root: XmlElement,
  language: Language,
  show: Show<Model>,
) => Promise<Model>;

const readers: Record<string, Reader<OfficeModel>> = {
  'w:document': readWord,
  'x:workbook': readWorkbook,
  'p:presentation': readPresentation,
};

export async function readOffice(file: Blob, language: Language, show: Show<OfficeModel> = () => {}): Promise<OfficeModel> {
  const main = await openPackage(file);
  const root = await main.xml();
  const read = readers[root.name];
  if (!read) throw new Error(`Not read: ${root.name}`);
  return read(main, root, language, show);
}
