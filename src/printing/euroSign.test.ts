import { expect, test } from 'vitest';
import type { Paper } from './columns.ts';
import { row } from './ticket.ts';
import { linesOf } from './writing.ts';

test.each<[Paper, string]>([
  ['58 mm', '1 EUR'.padStart(42)],
  ['small 58 mm', '1 €'.padStart(32)],
])('amounts in euros on %s paper', (paper, printed) => expect(linesOf(row('', '1 €'), paper)).toEqual([printed]));
