// Paragraphs and tables, as texts and slides have them. Every format is worked out, all lengths are points, colours are "#RRGGBB".

import type { PictureContent } from '../package/drawing.ts';

export type Block = Paragraph | Table;

export interface Paragraph {
  kind: 'paragraph';
  style?: string;
  format: ParagraphFormat;
  /** The size of its letters, also when there are none. */
  size?: number;
  /** The number or bullet that it has in a list. */
  number?: Text;
  items: Item[];
}

export type Item = Text | Picture | TextBox;

export interface Text {
  kind: 'text';
  /** "\n" ends a line, "\t" leaves a gap. */
  text: string;
  letters: Letters;
  /** The note whose number it is. */
  note?: string;
  /** The note has no number, but a sign that the author chose, such as "*". It follows in the text. */
  hasSign?: boolean;
}

/** Without a side it stands in the line. */
export interface Placed {
  width?: number;
  height?: number;
  side?: 'left' | 'center' | 'right';
  /** Text flows around it. */
  isBeside?: boolean;
}

export interface Picture extends Placed {
  kind: 'picture';
  picture: PictureContent;
  /** Clockwise, in degrees. */
  turn?: number;
}

export interface TextBox extends Placed {
  kind: 'box';
  blocks: Block[];
  fill?: string;
  /** The colour around it. */
  line?: string;
}

/** How letters look. */
export interface Letters {
  font?: string;
  size?: number;
  /** "auto" is black or white, whatever can be read on the background. */
  color?: string;
  background?: string;
  bold?: boolean;
  italic?: boolean;
  struck?: boolean;
  capitals?: boolean;
  hidden?: boolean;
  underline?: 'none' | 'single' | 'double';
  position?: 'baseline' | 'superscript' | 'subscript';
}

export interface ParagraphFormat {
  align?: 'left' | 'center' | 'right';
  left?: number;
  right?: number;
  /** Counts from the left indent. The number of a list stands out by it. */
  firstLine?: number;
  before?: number;
  after?: number;
  /** No space to a neighbour of the same style. */
  joined?: boolean;
  lineHeight?: { lines: number } | { points: number };
  fill?: string;
  borders?: Borders;
  newPage?: boolean;
  stops?: TabStop[];
}

/** The place that a tab leads to, and the line that fills its gap. */
export interface TabStop {
  place: number;
  align?: 'left' | 'center' | 'right';
  leader?: 'dotted' | 'dashed' | 'solid';
}

export type BorderSide = 'top' | 'right' | 'bottom' | 'left';
export type Borders = Partial<Record<BorderSide, Border>>;

export interface Border {
  /** 0 where the author wants none. */
  width: number;
  style: 'solid' | 'double' | 'dotted' | 'dashed';
  color: string;
}

export interface Table {
  kind: 'table';
  /** The widths of its columns. */
  widths: number[];
  /** How much of the line it takes, in percent, whatever its columns need. */
  share?: number;
  align?: 'left' | 'center' | 'right';
  indent: number;
  rows: TableRow[];
}

export interface TableRow {
  height?: number;
  cells: Cell[];
}

export interface Cell {
  blocks: Block[];
  /** How many columns and rows it takes. */
  columns: number;
  rows: number;
  borders: Borders;
  fill?: string;
  anchor?: 'middle' | 'bottom';
}

/** The later ones win, but only where they say something. */
export function merged<Format extends object>(...formats: (Format | undefined)[]): Format {
  const said = formats.flatMap((format) => Object.entries(format ?? {}).filter(([, value]) => value !== undefined));
  return Object.fromEntries(said) as Format;
}
