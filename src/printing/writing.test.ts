/*
 * Checks how tickets turn into lines of text, on the widths of real papers: 42 letters on 58 mm,
 * 32 on the small 58 mm and 92 on 112 mm. The first test reads a whole ticket through
 * `ticketText`, the others look at single rows through `linesOf`. Expected strings are exact, so a
 * change in how widths are shared out shows up here first.
 */
import { expect, test } from 'vitest';
import type { Paper } from './columns.ts';
import { bold, columns, dashes, enlarged, feed, image, line, qrCode, row, rule, spacedRow, type Ticket, title } from './ticket.ts';
import { linesOf, ticketText } from './writing.ts';

test('a ticket can be read as text', () => {
  const ticket: Ticket = (paper) => [
    image([]),
    title('Račun 1-1-1'),
    bold(row('Kupac', 'Šibenik d.o.o.')),
    rule,
    [line('Prva\r\nDruga', 'center'), false, undefined, ''],
    enlarged({ width: 1 }, line('desno', 'right'), rule),
    paper === '58 mm' && line('Ovaj tekst je dulji od papira i pisač ga sam lomi'),
    qrCode('https://a.hr'),
    feed(2),
    line('kraj'),
  ];
  // Doubled width leaves 21 letters, hence the shorter rule and `desno` ending at the 21st.
  // Centred texts start after 19 blanks: (42 - 4) / 2 is 19, and (42 - 5) / 2 = 18.5 is rounded
  // up. The false, undefined and empty entries print nothing.
  expect(ticketText(ticket, '58 mm')).toBe(
    `[image center]
Račun 1-1-1
Kupac                       Šibenik d.o.o.
------------------------------------------
                   Prva
                   Druga
                desno
---------------------
Ovaj tekst je dulji od papira i pisač ga s
am lomi
[QR code https://a.hr]


kraj`,
  );
});

/**
 * The fixed columns take 39 letters. That leaves 3 of 42 for the currency, so EURO becomes EUR,
 * and nothing at all of 32, which the last test relies on.
 */
const amount = columns([{ width: 24 }, {}, { width: 15, align: 'right' }]);
const lines = columns([{ width: 10, wrap: true }, { align: 'right' }], ' ');

// Plain text is cut at its column, but numbers are kept whole. They first take room from their
// neighbours: 7 + 12 + 11 letters and two blanks just fill 32. If that isn't enough, as with 8 +
// 10 + 14 and two blanks, the number that doesn't fit moves to a line of its own.
test.each<[string, ReturnType<typeof row>, Paper, string[]]>([
  ['halves', row('a'.repeat(26), '1'), '58 mm', [`${'a'.repeat(21)}${' '.repeat(20)}1`]],
  [
    'thirds of small paper',
    row('a'.repeat(12), 'b'.repeat(12), 'c'.repeat(12)),
    'small 58 mm',
    [`${'a'.repeat(11)}${'b'.repeat(11)}${'c'.repeat(10)}`],
  ],
  [
    'quarters with blanks',
    spacedRow(...['a', 'b', 'c', 'd'].map((letter) => letter.repeat(20))),
    '58 mm',
    ['aaaaaaaaaa bbbbbbbbbb cccccccccc ddddddddd'],
  ],
  ['what fixed columns leave', amount('Za platiti', 'EURO', '12,00'), '58 mm', [`Za platiti${' '.repeat(14)}EUR${' '.repeat(10)}12,00`]],
  ['a wrapping column', lines('Vijak M8 pocinčani', '2'), 'small 58 mm', [`Vijak M8 p${' '.repeat(21)}2`, `ocinčani${' '.repeat(24)}`]],
  ['dashes below a column', columns([{}, {}], ' ')('', dashes), '112 mm', [`${' '.repeat(47)}${'-'.repeat(45)}`]],
  ['a number that needs more', spacedRow('1.234,50', '0,00%', '1,00', '1.234,50'), 'small 58 mm', ['1.234,50 0,00%   1,00   1.234,50']],
  ['numbers that need more', row('25,00 %', '123.456,78 €', '30.864,20 €'), 'small 58 mm', ['25,00 % 123.456,78 € 30.864,20 €']],
  [
    'a number without room',
    spacedRow('123456789012', 'abcdefghijk', 'abcdefghijk'),
    'small 58 mm',
    [`${' '.repeat(11)}abcdefghij abcdefghij`, `123456789012${' '.repeat(20)}`],
  ],
  [
    'an amount without room',
    spacedRow('1.500,00', '112.500,00', '168.750.000,00'),
    'small 58 mm',
    ['1.500,00   112.500,00           ', `${' '.repeat(18)}168.750.000,00`],
  ],
  ['the number of a bill', row('Račun', '1234567/POSL1/123'), 'small 58 mm', [`Račun${' '.repeat(10)}1234567/POSL1/123`]],
])('columns: %s', (_, operation, paper, lines) => {
  // `linesOf` keeps the padding, so blanks at the end count here, unlike in `ticketText`, which
  // trims them.
  expect(linesOf(operation, paper)).toEqual(lines);
});

test('columns that do not fit the paper are refused', () => {
  // Making the columns doesn't fail yet, since the paper is known only when the lines are made.
  const wide = columns([{ width: 30 }, { width: 20 }]);
  expect(() => linesOf(wide('a', 'b'), '58 mm')).toThrow('Total text width (50) is different than page size (42)');
  expect(() => linesOf(amount('a', 'b', 'c'), 'small 58 mm')).toThrow('No more splits to make a column!');
});
