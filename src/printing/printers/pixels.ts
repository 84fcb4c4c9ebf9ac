/** A picture in shades of grey, row by row: 0 is black, 255 white. */
export interface Pixels {
  width: number;
  height: number;
  greys: Uint8ClampedArray;
}

export const greyAt = ({ width, height, greys }: Pixels, x: number, y: number) =>
  x < width && y < height ? (greys[y * width + x] ?? 255) : 255;

function drawn(width: number, height: number, greyOf: (x: number, y: number) => number): Pixels {
  const greys = new Uint8ClampedArray(width * height);
  for (let index = 0; index < greys.length; index++) greys[index] = greyOf(index % width, Math.floor(index / width));
  return { width, height, greys };
}

/** The picture in another size. Each new dot takes the nearest of the old ones: codes keep their sharp edges. */
export const withSize = (pixels: Pixels, width: number, height: number): Pixels =>
  drawn(width, height, (x, y) => greyAt(pixels, Math.floor((x * pixels.width) / width), Math.floor((y * pixels.height) / height)));

/** The picture so large that its longer side has this many dots. */
export function withLongerSide(pixels: Pixels, longerSide: number): Pixels {
  const { width, height } = pixels;
  const shorterSide = Math.max(1, Math.round((Math.min(width, height) / Math.max(width, height)) * longerSide));
  return height < width ? withSize(pixels, longerSide, shorterSide) : withSize(pixels, shorterSide, longerSide);
}

/** The picture after a quarter turn to the right. */
export const withQuarterTurn = (pixels: Pixels): Pixels =>
  drawn(pixels.height, pixels.width, (x, y) => greyAt(pixels, y, pixels.height - 1 - x));

/** The picture from black to white: its darkest shade becomes the one and its lightest the other, so that a pale logo prints too. */
export function withContrast(pixels: Pixels): Pixels {
  const darkest = pixels.greys.reduce((least, grey) => Math.min(least, grey), 255);
  const lightest = pixels.greys.reduce((most, grey) => Math.max(most, grey), 0);
  if (darkest === lightest) return pixels;
  return { ...pixels, greys: pixels.greys.map((grey) => ((grey - darkest) * 255) / (lightest - darkest)) };
}
