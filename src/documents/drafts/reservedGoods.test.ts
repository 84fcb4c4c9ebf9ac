import { expect, test } from 'vitest';
import type { DraftLine } from './draftLine.ts';
import { reservedFor } from './reservedGoods.ts';
import { article, draftLine } from './testing.ts';

const [screw, nut] = [article(), article({ acIdent: 'MATICA-8' })];
/** Of three orders: one is for another warehouse, and one names none. */
const reserved = [
  { article: 'VIJAK-8', warehouse: 'VP', quantity: 10 },
  { article: 'VIJAK-8', warehouse: 'MP', quantity: 5 },
  { article: 'VIJAK-8', quantity: 1 },
];

test.each<[string, sold: typeof screw, warehouse: string, others: DraftLine[], quantity: number]>([
  ['all that its orders have there', screw, 'VP ', [], 11],
  ['that of the other warehouse, after it was changed', screw, 'MP', [], 6],
  ['nothing of another article', nut, 'VP', [], 0],
  ['what other lines have left', screw, 'VP', [draftLine(screw, { quantity: 4 }, 2), draftLine(nut, { quantity: 9 }, 3)], 7],
  ['nothing when these have taken more', screw, 'VP', [draftLine(screw, { quantity: 40 }, 2)], 0],
  ['no more when some comes back', screw, 'VP', [draftLine(screw, { quantity: -4 }, 2)], 11],
])('a line can have of the reserved goods %s', (_, sold, warehouse, others, quantity) => {
  const line = draftLine(sold, { quantity: 3 });
  expect(reservedFor({ items: [line, ...others], reserved }, line, warehouse).quantity).toBe(quantity);
});
