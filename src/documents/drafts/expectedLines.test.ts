import { expect, test } from 'vitest';
import { beginExpected } from './expectedLines.ts';
import { saveLine } from './lines.ts';
import { article, draftLine, picked, withSerials } from './testing.ts';

const hammer = article({ acIdent: 'ČEKIĆ' });
/** An order's lines, with their numbers there. Who buys more pays less for the second one. */
const order = [
  { anNo: 1, quantity: 2, price: 10, rebate1: 0 },
  { anNo: 4, quantity: 5, price: 8, rebate1: 20 },
];
const shadowItems = order.map(({ anNo, ...terms }, index) =>
  draftLine(hammer, { ...terms, originPantheonAnNo: anNo, originPantheonDetails: [{ acKey: '2601000000001', anNo }] }, -1 - index),
);

/** The document after so many were scanned, one scan after the other. */
function scanned(quantities: number[], appendToItemIfExists = false) {
  const type = { appendToItemIfExists, disableUsingShadowItemAsItemBase: false };
  return quantities.reduce(
    (draft, quantity) => {
      const line = beginExpected(draft, { article: hammer }, quantity, type) ?? expect.fail('Nobody expects it');
      return saveLine(draft, line, type, new Date())?.draft ?? expect.fail('It was refused');
    },
    { items: [], shadowItems } as Parameters<typeof saveLine>[0],
  ).items;
}

test.each<[string, number[], boolean, [number, number, number, number][]]>([
  ['one', [1], false, [[1, 1, 10, 0]]],
  ['all of the first line', [1, 1], true, [[1, 2, 10, 0]]],
  [
    'more than the first line waits for',
    [3],
    false,
    [
      [1, 2, 10, 0],
      [4, 1, 8, 20],
    ],
  ],
  [
    'some of the second line',
    [2, 1, 1],
    true,
    [
      [1, 2, 10, 0],
      [4, 2, 8, 20],
    ],
  ],
  [
    'more than anybody has ordered',
    [9],
    false,
    [
      [1, 4, 10, 0],
      [4, 5, 8, 20],
    ],
  ],
])(
  'expected goods that are scanned fill the lines of the order one after the other, at their prices: %s',
  (_, quantities, append, lines) => {
    const taken = scanned(quantities, append).map(({ entered: { originPantheonAnNo, quantity, price, rebate1 } }) => [
      originPantheonAnNo,
      quantity,
      price,
      rebate1,
    ]);
    expect(taken).toEqual(lines);
  },
);

test('what has come into stock since the document was begun can be taken', () => {
  const tHeStock = [{ acIdent: 'ČEKIĆ', acWarehouse: 'SKL-ZG', anStock: 7 }] as never;
  const line = beginExpected({ items: [], shadowItems }, { article: { ...hammer, tHeStock } }, 1, {} as never);
  expect(line?.article?.tHeStock).toEqual(tHeStock);
});

test('goods with serial numbers stay together', () => {
  const line = withSerials(beginExpected({ items: [], shadowItems }, { article: hammer }, 3, {} as never) ?? expect.fail(), picked('1-3'));
  const saved = saveLine({ items: [], shadowItems }, line, { appendToItemIfExists: false }, new Date());
  expect(saved?.draft.items.map(({ entered }) => entered.quantity)).toEqual([3]);
});

test.each([
  ['nobody expects', { article: article({ acIdent: 'PILA' }) }, false],
  ['the document type wants to be entered anew', { article: hammer }, true],
])('an article that %s is no expected line', (_, line, disableUsingShadowItemAsItemBase) => {
  expect(beginExpected({ items: [], shadowItems }, line, 1, { disableUsingShadowItemAsItemBase })).toBeUndefined();
});
