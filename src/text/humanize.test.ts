import { expect, test } from 'vitest';
import { humanize } from './humanize.ts';

test.each([
  ['tekst', undefined, 'tekst'],
  ['2430000000123', 'asAcKey', '24-300-000123'],
  ['2026-03-05T06:04:00Z', 'date', '05. 03. 2026.'],
  ['2026-03-05T06:04:00Z', 'datetime', '05. 03. 2026. 07:04'],
  ['uskoro', 'date', 'uskoro'],
  ['00120', 'trim0', '12'],
  // Blanks first, then zeros: the blanks behind the zeros stay.
  [' 00 12 0', 'trim 0', ' 12 '],
  [1234.5, undefined, '1.234,50'],
  [1234.5, 'integer', '1.235'],
  [true, undefined, 'Da'],
  [false, undefined, 'Ne'],
  [new Date(2026, 2, 5), undefined, '05. 03. 2026.'],
  [new Date(2026, 2, 5, 7, 4), undefined, '05. 03. 2026. 07:04'],
  [null, undefined, ''],
  [['a'], undefined, ''],
])('%j with the format %s reads "%s"', (value, format, text) => expect(humanize(value, undefined, format)).toBe(text));
