import type { Paper } from '../columns.ts';
import type { Alignment } from '../ticket.ts';
import { linesOf } from '../writing.ts';
import { toCp852 } from './cp852.ts';
import type { Printable } from './pictures.ts';
import { greyAt, type Pixels } from './pixels.ts';

interface Commands {
  start: (bold: boolean) => number[];
  bold: (on: boolean) => number[];
  /** For titles. */
  emphasized: (on: boolean) => number[];
  size: (width: number, height: number) => number[];
}

const [esc, gs, fs, lineFeed] = [0x1b, 0x1d, 0x1c, 0x0a];
const ascii = (text: string) => Array.from(text, (character) => character.charCodeAt(0));

const bold = (on: boolean) => [esc, ...ascii(on ? 'E1' : 'E0')];

/** The commands that nearly all receipt printers understand. */
const escPos: Commands = {
  // Reset, small letters, character set PC852, bold or not, and small letters once more for printers that know only this command.
  start: (on) => [esc, ...ascii('@'), esc, ...ascii('!'), 1, esc, ...ascii('t'), 18, ...bold(on), esc, ...ascii('M'), 1],
  bold,
  emphasized: (on) => [esc, ...ascii('E'), Number(on)],
  size: (width, height) => [gs, ...ascii('!'), ((width << 4) | height) & 0xff],
};

const starBold = (on: boolean) => [esc, ...ascii(on ? 'E' : 'F')];

/** The commands for Star's printers: letters and character set come from their print service. */
export const starLineMode: Commands = {
  start: starBold,
  bold: starBold,
  emphasized: () => [],
  size: () => [],
};

interface Look {
  paper: Paper;
  /** The whole ticket is bold, as weak printers need it. */
  bold: boolean;
  commands?: Commands;
}

/** The whole ticket as the printer gets it. */
export function ticketBytes(operations: readonly Printable[], look: Look): Uint8Array<ArrayBuffer> {
  const { start } = look.commands ?? escPos;
  return joined([start(look.bold), ...operations.flatMap((operation) => operationBytes(operation, look))]);
}

function joined(parts: readonly ArrayLike<number>[]) {
  const bytes = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let place = 0;
  for (const part of parts) {
    bytes.set(part, place);
    place += part.length;
  }
  return bytes;
}

function operationBytes(operation: Printable, { paper, bold, commands = escPos }: Look): ArrayLike<number>[] {
  if (operation.kind === 'qrCode') return [qrCode(operation.text)];
  if (operation.kind === 'dots') return raster(operation.dots, operation.position);

  // A printer goes to the next line by itself when one is full: a line end would leave an empty one.
  const end = operation.kind === 'rule' ? [] : [lineFeed];
  const lines = linesOf(operation, paper).flatMap((text) => [toCp852(text), end]);
  const isTitle = operation.kind === 'title';
  const { width, height } = isTitle ? { width: 1, height: 1 } : (operation.size ?? {});
  const sized = width || height ? [commands.size(width ?? 0, height ?? 0), ...lines, commands.size(0, 0)] : lines;
  const thicken = isTitle ? commands.emphasized : commands.bold;
  return !bold && (isTitle || operation.bold) ? [thicken(true), ...sized, thicken(false)] : sized;
}

function qrCode(text: string): number[] {
  const data = new TextEncoder().encode(text);
  const command = (name: string, ...values: number[]) => {
    const rest = [...ascii(`1${name}`), ...values];
    return [gs, ...ascii('(k'), rest.length & 0xff, rest.length >> 8, ...rest];
  };
  // Squares of 8 dots, the lowest error correction, the text; then print it.
  return [command('C', 8), command('E0'), command('P0', ...data), command('R0'), command('Q0')].flat();
}

/** Stripes of 24 dots; of each column 3 bytes from the top to the bottom. */
function raster(dots: Pixels, position: Alignment): number[][] {
  const { width, height } = dots;
  const align = { left: [], center: [esc, ...ascii('a1')], right: [esc, ...ascii('a2')] }[position];
  const parts = [[lineFeed, ...align, fs, ...ascii('.'), esc, ...ascii('3'), 16]];
  for (let top = 0; top < height; top += 24) {
    const stripe = [esc, ...ascii('*'), 33, width & 0xff, width >> 8];
    for (let x = 0; x < width; x++)
      for (let y = top; y < top + 24; y += 8) {
        let byte = 0;
        for (let bit = 0; bit < 8; bit++) byte = (byte << 1) | Number(greyAt(dots, x, y + bit) < 128);
        stripe.push(byte);
      }
    parts.push([...stripe, lineFeed]);
  }
  return [...parts, [esc, ...ascii('2')]];
}
