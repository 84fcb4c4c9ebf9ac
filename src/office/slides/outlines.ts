import { numberOf } from '../package/units.ts';
import { childrenOf, inside, type XmlElement } from '../package/xml.ts';

interface Size {
  width: number;
  height: number;
}

/** The line around a shape as SVG writes it. `properties` are those of the shape. */
export function outlineOf(properties: XmlElement | undefined, size: Size): string {
  const own = inside(properties, 'a:custGeom', 'a:pathLst', 'a:path');
  if (own) return drawnPath(own, size);
  const preset = inside(properties, 'a:prstGeom');
  const adjustments = childrenOf(inside(preset, 'a:avLst'), 'a:gd').map(({ attributes }) => numberOf(attributes.fmla?.replace('val ', '')));
  return (presets[preset?.attributes.prst ?? ''] ?? rectangle)(size, adjustments);
}

/** Whether a shape is drawn as it is. Any other is a plain box around its text. */
export const isDrawn = (properties: XmlElement | undefined) =>
  !!inside(properties, 'a:custGeom', 'a:pathLst', 'a:path') || (inside(properties, 'a:prstGeom')?.attributes.prst ?? '') in presets;

/** Whether a text can stand on a preset shape: connectors, arcs and brackets are lines, and frames are open in the middle. */
export const isSolid = (properties: XmlElement | undefined) =>
  !/^arc$|^line|Connector\d|brac|frame|donut|noSmoking/i.test(inside(properties, 'a:prstGeom')?.attributes.prst ?? '');

const rectangle = ({ width, height }: Size) => `M0 0H${width}V${height}H0Z`;

const line = ({ width, height }: Size) => `M0 0L${width} ${height}`;

const presets: Record<string, (size: Size, adjustments: (number | undefined)[]) => string> = {
  rect: rectangle,
  roundRect: (size, [radius]) => rounded(size, radius, true),
  round2SameRect: (size, [radius]) => rounded(size, radius, false),
  ellipse: ({ width, height }) => {
    const [x, y] = [width / 2, height / 2];
    return `M0 ${y}A${x} ${y} 0 0 1 ${width} ${y}A${x} ${y} 0 0 1 0 ${y}Z`;
  },
  parallelogram: ({ width, height }, [slant = 25_000]) => {
    const shift = Math.min((slant / 25_400) * height, width);
    return `M${shift} 0H${width}L${width - shift} ${height}H0Z`;
  },
  // The upper half of a ring.
  blockArc: ({ width, height }, [, , thickness = 25_000]) => {
    const middle = { x: width / 2, y: height / 2 };
    const [outer, inner] = [1, -1].map((side) => Math.max(middle.y + (side * thickness) / 2000, 0)) as [number, number];
    const above = `M${middle.x - outer} ${middle.y}A${outer} ${outer} 0 0 1 ${middle.x + outer} ${middle.y}`;
    return `${above}H${middle.x + inner}A${inner} ${inner} 0 0 0 ${middle.x - inner} ${middle.y}Z`;
  },
  line,
  straightConnector1: line,
};

function rounded({ width, height }: Size, adjustment: number | undefined, isAlsoBelow: boolean): string {
  const radius = Math.min((adjustment ?? 0) / 1000, width / 2, height / 2);
  const corner = (x: number, y: number) => `a${radius} ${radius} 0 0 1 ${x * radius} ${y * radius}`;
  const top = `M0 ${radius}${corner(1, -1)}H${width - radius}${corner(1, 1)}`;
  return isAlsoBelow ? `${top}V${height - radius}${corner(-1, 1)}H${radius}${corner(-1, -1)}Z` : `${top}V${height}H0Z`;
}

const commands: Record<string, string> = { 'a:moveTo': 'M', 'a:lnTo': 'L', 'a:cubicBezTo': 'C', 'a:quadBezTo': 'Q', 'a:close': 'Z' };

/** It has a room of its own, which is stretched to the shape. Without one its points show how large it is. */
function drawnPath(path: XmlElement, { width, height }: Size): string {
  const steps = path.children.map((step) => ({
    command: commands[step.name] ?? '',
    points: childrenOf(step, 'a:pt').map(({ attributes }) => [numberOf(attributes.x) ?? 0, numberOf(attributes.y) ?? 0] as const),
  }));
  const all = steps.flatMap(({ points }) => points);
  const largest = { x: Math.max(0, ...all.map(([x]) => x)), y: Math.max(0, ...all.map(([, y]) => y)) };
  const [across, down] = [numberOf(path.attributes.w), numberOf(path.attributes.h)];
  const same = largest.x > largest.y ? width / largest.x : height / (largest.y || 1);
  const [scaleX, scaleY] = [across ? width / across : same, down ? height / down : same];
  return steps.map(({ command, points }) => command && command + points.map(([x, y]) => `${x * scaleX} ${y * scaleY}`).join(' ')).join('');
}
