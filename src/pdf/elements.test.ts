import { expect, test } from 'vitest';
import { contentWidth } from './a4.ts';
import { lineTable } from './elements.ts';

const amount = { title: 'Iznos', width: 90, cell: () => '72,00' };
const name = { title: 'Naziv', cell: () => '356938035643809/356938035643817' };

// The writer breaks a word only where it knows the width.
test.each([
  ['on a sheet', {}, contentWidth - 2],
  ['without dashes between the titles', { plain: true }, contentWidth],
  ['beside something else', { room: 300 }, 298],
])('a table %s has its width whatever stands in it', (_, look, width) => {
  const table = lineTable([name, amount, false, name], ['line'], look);
  const widths: readonly unknown[] = 'table' in table ? table.table.widths : [];
  expect(widths).toEqual([(width - 90) / 2, 90, (width - 90) / 2]);
});
