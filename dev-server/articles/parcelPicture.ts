import { crc32 } from 'node:zlib';
import { png } from '../core/png.ts';

const size = 240;

/** A parcel in the colour of its category: the company never got around to photographing its goods. */
export function parcelPicture(category: string, draw = png): Uint8Array {
  const colour = [0, 1, 2].map((part) => 90 + (crc32(category + part) % 130));
  const inLight = (light: number) => [...colour.map((part) => Math.min(255, part * light)), 255];
  const sides = { lid: inLight(1.25), left: inLight(1), right: inLight(0.75), beside: [255, 255, 255, 255] };
  return draw(size, size, (x, y) => sides[sideAt(x - size / 2, y - size / 2)]);
}

/** The side of the parcel that is seen at a point, looking down on one of its corners. */
function sideAt(x: number, y: number) {
  const edge = 90;
  const slope = Math.abs(x) / 2;
  if (Math.abs(x) > edge || y < slope - edge || y > edge - slope) return 'beside';
  if (y < -slope) return 'lid';
  return x < 0 ? 'left' : 'right';
}
