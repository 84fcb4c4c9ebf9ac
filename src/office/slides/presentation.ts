import type { Block } from '../blocks/blocks.ts';
import type { PictureContent } from '../package/drawing.ts';

/** Slides as they are drawn; all lengths are points. */
export interface Presentation {
  kind: 'presentation';
  width: number;
  height: number;
  slides: Slide[];
}

export interface Slide {
  background: Fill;
  /** From the one at the back to the one in front. */
  shapes: Shape[];
}

export interface Fill {
  color?: string;
  picture?: PictureContent;
}

export interface Shape extends Fill {
  place: ShapePlace;
  /** The path that is filled and lined, as SVG writes it, in points from the corner of the shape. */
  outline: string;
  line?: { color: string; width: number };
  text?: ShapeText;
  /** A box in place of an outline that isn't known. It is drawn for the texts that lie on it: white ones would vanish. */
  isOnlyGround?: boolean;
}

/** It is turned clockwise around its middle, in degrees, after it was mirrored. */
export interface ShapePlace {
  x: number;
  y: number;
  width: number;
  height: number;
  turn: number;
  isMirrored: boolean;
  isUpsideDown: boolean;
}

export interface ShapeText {
  blocks: Block[];
  anchor: 'start' | 'center' | 'end';
  /** Between the text and the edges: top, right, bottom, left. */
  padding: number[];
  /** Lines only end where the author ended them. */
  isUnbroken: boolean;
  /** Degrees by which the lines are turned in their shape. */
  turn: 0 | 90 | 270;
}
