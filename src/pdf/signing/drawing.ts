// Drawings made with a finger, as lines through points.

export interface Point {
  x: number;
  y: number;
}

export type Drawing = readonly (readonly Point[])[];

export interface PadSize {
  width: number;
  height: number;
}

type Area = Point & PadSize;

const usualPen = 5;

/** Draws what was signed: round where the finger turned, and a dot where it only touched. */
export function ink(context: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D, drawing: Drawing, penWidth = usualPen) {
  Object.assign(context, { lineWidth: penWidth, lineCap: 'round', lineJoin: 'round', strokeStyle: 'black' });
  context.beginPath();
  for (const line of drawing) {
    const [start] = line;
    if (!start) continue;
    context.moveTo(start.x, start.y);
    line.forEach(({ x, y }, index) => {
      const next = line[index + 1] ?? { x, y };
      context.quadraticCurveTo(x, y, (x + next.x) / 2, (y + next.y) / 2);
    });
  }
  context.stroke();
}

/** Pictures of signatures are half as large as what was drawn. */
const scale = 0.5;

/** In dots: a drawing no larger than this is only a dot or a dash, and stays where it was made. */
const smallest = 20;

/** The part of the pad that becomes the picture, in dots: the drawing without its empty margins. Nothing when nobody drew. */
export function inkedArea(drawing: Drawing, pad: PadSize): Area | undefined {
  const points = drawing.flat();
  if (!points.length) return;
  const range = (values: number[], most: number) => {
    const from = Math.max(0, Math.floor((Math.min(...values) - usualPen / 2) * scale));
    const to = Math.min(Math.ceil(most * scale), Math.ceil((Math.max(...values) + usualPen / 2) * scale));
    return [from, to - from] as const;
  };
  const [x, width] = range(
    points.map(({ x }) => x),
    pad.width,
  );
  const [y, height] = range(
    points.map(({ y }) => y),
    pad.height,
  );
  if (width <= smallest && height <= smallest)
    return { x: 0, y: 0, width: Math.ceil(pad.width * scale), height: Math.ceil(pad.height * scale) };
  return { x, y, width, height };
}

/** The drawing as a see-through PNG file. */
export async function asPng(drawing: Drawing, pad: PadSize): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const area = inkedArea(drawing, pad);
  if (!area) return;
  const canvas = new OffscreenCanvas(area.width, area.height);
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.setTransform(scale, 0, 0, scale, -area.x, -area.y);
  ink(context, drawing);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}
