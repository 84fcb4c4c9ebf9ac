import { expect, test } from 'vitest';
import { bold, type Content, enlarged, feed, line, operationsOf, qrCode, rule, title } from '../ticket.ts';
import { starLineMode, ticketBytes } from './escPos.ts';
import type { Printable } from './pictures.ts';

const hexOf = (content: Content, look?: Partial<Parameters<typeof ticketBytes>[1]>) =>
  Buffer.from(ticketBytes(operationsOf(content) as Printable[], { paper: '58 mm', bold: false, ...look })).toString('hex');
const hex = (...texts: string[]) => texts.join('').replaceAll(' ', '').toLowerCase();
const blanks = (count: number) => '20'.repeat(count);

test.each<[string, Content, string]>([
  ['a Croatian line, in which no command can hide', line('Šđ„ž”\u001b@ €'), `E6 D0 22 A7 22 20 40 20 45 55 52 ${blanks(31)} 0A`],
  ['a bold one', bold(line('a')), `1B4531 61 ${blanks(41)} 0A 1B4530`],
  ['double width and triple height', enlarged({ width: 1, height: 2 }, line('a')), `1D2112 61 ${blanks(20)} 0A 1D2100`],
  ['a title', title('a'), `1B4501 1D2111 61 ${blanks(20)} 0A 1D2100 1B4500`],
  ['dashes, which end no line', rule, '2D'.repeat(42)],
  ['empty lines', feed(3), '0A 0A 0A'],
  ['a QR code', qrCode('ab'), '1D286B0300314308 1D286B0300314530 1D286B050031503061 62 1D286B0300315230 1D286B0300315130'],
])('a printer gets %s', (_, content, expected) => {
  expect(hexOf(content)).toBe(hex('1B40 1B2101 1B7412 1B4530 1B4D01', expected));
});

test('a bold ticket is bold from the start', () => {
  expect(hexOf(bold(title('a')), { bold: true })).toBe(hex('1B40 1B2101 1B7412 1B4531 1B4D01', `1D2111 61 ${blanks(20)} 0A 1D2100`));
});

test("Star's printers know bold letters only", () => {
  const content = [title('a'), bold(enlarged({ height: 1 }, line('b')))];
  expect(hexOf(content, { commands: starLineMode })).toBe(hex('1B46', `61 ${blanks(20)} 0A`, `1B45 62 ${blanks(41)} 0A 1B46`));
});

test('an image goes in stripes of 24 dots', () => {
  // 2 dots wide and 25 high: black but for the top right one.
  const dots = { width: 2, height: 25, greys: new Uint8ClampedArray(50).fill(127).with(1, 128) as Uint8ClampedArray };
  const bytes = ticketBytes([{ kind: 'dots', dots, position: 'right' }], { paper: '58 mm', bold: true, commands: starLineMode });
  expect(Buffer.from(bytes).toString('hex')).toBe(
    hex('1B45', '0A 1B6132 1C2E 1B3310', '1B2A210200 FFFFFF 7FFFFF 0A', '1B2A210200 800000 800000 0A', '1B32'),
  );
});
