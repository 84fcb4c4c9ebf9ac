import type { Block, BorderSide } from '../blocks/blocks.ts';

/** A Word file as it is drawn; all lengths are points. */
export interface WordDocument {
  kind: 'document';
  paper: PaperSize;
  pages: Page[];
  fonts: EmbeddedFont[];
}

/** Its size and its margins. */
export type PaperSize = Record<'width' | 'height' | BorderSide, number>;

/** Lasts until the author begins a new one: how much paper the text takes is up to the screen. */
export interface Page {
  blocks: Block[];
  notes: Block[];
}

export interface EmbeddedFont {
  name: string;
  content: Uint8Array<ArrayBuffer>;
}
