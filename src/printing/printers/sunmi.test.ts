import { expect, test } from 'vitest';
import { bold, type Content, enlarged, feed, line, operationsOf, row, rule, title } from '../ticket.ts';
import type { PrintableAsFiles } from './pictures.ts';
import { sunmiCalls } from './sunmi.ts';

/** The calls between the beginning and the end of every ticket, in short: "24", "bold", "(text)", "init" … */
function callsOf(content: Content, isBold = false) {
  const calls = sunmiCalls(operationsOf(content) as PrintableAsFiles[], { paper: 'small 58 mm', bold: isBold });
  return calls.slice(3, -1).map((call) => {
    if (call.method === 'PRINT_TEXT') return `(${call.text})`;
    if (call.method === 'RAW_DATA') return { '1b4501': 'bold', '1b4500': 'not bold' }[Buffer.from(call.data).toString('hex')];
    return call.method === 'FONT_SIZE' ? call.size : call.method;
  });
}

const init = 'INIT_PRINTER';

test.each<[string, Content, unknown[], unknown[]]>([
  ['a line', line('a'), ['(a\n)', init], ['bold', '(a\n)', init, 'bold']],
  [
    'bold lines',
    bold(line('a'), row('b')),
    ['bold', '(a\n)', init, 'not bold', 'bold', `(${'b'.padStart(32)}\n)`, init, 'not bold'],
    ['bold', '(a\n)', init, 'bold', 'bold', `(${'b'.padStart(32)}\n)`, init, 'bold'],
  ],
  [
    'large letters',
    enlarged({ width: 1 }, line('a'.repeat(30))),
    ['bold', `(${'a'.repeat(30)}\n)`, init, 'not bold'],
    ['bold', `(${'a'.repeat(30)}\n)`, init, 'bold'],
  ],
  ['a title', title('a'), [42, 'bold', '(a\n)', init], ['bold', '(a\n)', init, 'bold']],
  ['dashes', rule, [24, `(${'-'.repeat(32)}\n)`, init], [24, 'bold', `(${'-'.repeat(32)}\n)`, init, 'bold']],
  ['an empty line', feed(1), ['(\n\n)', init], ['(\n\n)', init]],
])('the built-in printer prints %s', (_, content, calls, callsInBold) => {
  expect(callsOf(content)).toEqual(calls);
  expect(callsOf(content, true)).toEqual(callsInBold);
});
