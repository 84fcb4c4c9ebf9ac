import type { DocumentType, User } from '../session/user.ts';

/**
 * The content of an A4 paper is data. A layout is a pure function that answers it, without screen, server or clock:
 *
 *     export const parcelPdf = (parcel: Parcel, settings: PdfSettings): A4Paper =>
 *       onLetterhead(settings, [
 *         documentHeading('Paket', parcel.number),
 *         lineTable(
 *           [
 *             { title: 'Naziv', cell: ({ name }) => name },
 *             { title: 'Iznos', width: 60, align: 'right', cell: ({ amount }) => formatNumber(amount) },
 *           ],
 *           parcel.items,
 *         ),
 *         parcel.note && small(parcel.note),
 *         signatures(settings),
 *         bottomText(settings),
 *       ]);
 *
 * The words of a node (`stack`, `columns`, `fontSize`, `margin` …) are those of pdfmake, with `picture` and `code` besides. Sizes are in points, 72
 * to the inch. Parts that are missing (`false`, `undefined`, '') print nothing. Parts that several layouts share lie in frame.ts, elements.ts
 * and sections.ts.
 *
 * `await writePdf(parcelPdf(parcel, settings), parcel.number)` makes the file, in a worker. Tests read a paper as text:
 * `expect(paperText(parcelPdf(parcel, settings))).toBe(…)`.
 */
export interface A4Paper {
  content: Content;
  /** On every page. They take the room that they need. */
  head?: Content;
  foot?: Content;
  fontSize: number;
  /** The size of a sheet that isn't A4, in points. It has no margins, and everything on it has its own place. */
  size?: { width: number; height: number };
}

/** The data that a layout gets besides its document. */
export interface PdfSettings {
  type: DocumentType;
  user: Pick<User, 'companySettings' | 'pantheonUser'>;
  /** An image of what the customer signed. */
  signature?: ArrayLike<number> | null;
}

export type Content = string | Node | readonly Content[] | false | null | undefined | 0;

/** The largest that something may become, in its proportions. */
type Size = [width: number, height: number];

export type Margin = [left: number, top: number, right: number, bottom: number];

interface Look {
  bold?: boolean;
  italics?: boolean;
  fontSize?: number;
  color?: string;
  alignment?: 'left' | 'center' | 'right' | 'justify';
  margin?: Margin;
  /** Among columns. Those without one share what the others leave. */
  width?: number | `${number}%` | 'auto';
  /** Among columns. */
  verticalAlignment?: 'bottom';
  /** Goes to the next page as a whole. */
  unbreakable?: boolean;
  pageBreak?: 'before';
  /** From where it would stand. What follows stands there too. */
  relativePosition?: { x: number; y: number };
  /** On the sheet, whatever stands around it. */
  absolutePosition?: { x: number; y: number };
  /** For long codes: goes on in the next line wherever the line ends. */
  wordBreak?: 'break-all';
  /** It is one of the file's bookmarks too. */
  outline?: true;
  /** Stays in one line, even where the line is too short. */
  noWrap?: boolean;
}

export type Cell = Content | (Node & { fillColor?: string; border?: Border });

export type Border = [left: boolean, top: boolean, right: boolean, bottom: boolean];

interface Table {
  /** `*` shares what the others leave. */
  widths: readonly (number | '*' | 'auto' | `${number}%`)[];
  body: readonly (readonly Cell[])[];
  /** So many rows stand on each page that the table reaches. */
  headerRows?: number;
  heights?: number;
}

export type Node = Look &
  (
    | { text: string | readonly (string | (Look & { text: string }))[] }
    | { stack: readonly Content[] }
    | { columns: readonly Content[]; columnGap?: number }
    /** A box has a grey line around all its cells. */
    | { table: Table; look?: 'box' }
    /** The file of an image. One that can't be read prints nothing. */
    | { picture: ArrayLike<number>; fit: Size; seeThrough?: boolean }
    | { svg: string; fit: Size }
    | { svg: string; width: number; height: number }
    | { code: { format: 'QRCode' | 'PDF417'; text: string }; fit: Size }
  );

/** Stands for the number of the page in the text of a foot, as `pageCount` does for how many there are. */
export const pageNumber = '\uE000';
export const pageCount = '\uE001';

const millimeters = 72 / 25.4;
export const page = {
  width: 210 * millimeters,
  left: 20 * millimeters,
  top: 10 * millimeters,
  right: 10 * millimeters,
  bottom: 10 * millimeters,
};
export const contentWidth = page.width - page.left - page.right;
