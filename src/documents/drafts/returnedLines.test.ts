import { expect, test } from 'vitest';
import { hasFixedTerms, withFixedTerms } from '../prices/offeredTerms.ts';
import type { DraftLine, EditedLine, EnteredLine } from './draftLine.ts';
import { saveLine } from './lines.ts';
import { asReturn, comesBack, refusalOfReturn } from './returnedLines.ts';
import { article, draftLine } from './testing.ts';

const tool = (acIdent: string) => article({ acIdent, acUm: 'KOM', anUmtoUm2: 2 });
const [hammer, saw, chisel] = [tool('ČEKIĆ'), { ...tool('PILA'), acActive: 'F' }, tool('DLIJETO')] as const;
const source = (sold: typeof hammer, anNo: number, entered: Partial<EnteredLine>) =>
  draftLine(sold, { originPantheonDetails: [{ acKey: '2631000000001', anNo }], ...entered }, anNo - 1);

/** Two hammers were sold, a third one cheaper, and a saw, which isn't sold any more, was taken back: that is undone now. */
const first = source(hammer, 1, { quantity: -2, packQuantity: -1, price: 10 });
const cheaper = source(hammer, 2, { quantity: -1, price: 8 });
const undone = source(saw, 3, { quantity: 1, price: 20 });
const returnable = [first, cheaper, undone];
const hammerLine = draftLine(hammer, { quantity: 1, price: 12 });

const changed = (line: EditedLine, quantity: number): EditedLine => ({ ...line, entered: { ...line.entered, quantity } });
const more = (sold: typeof hammer, quantity = 1): EditedLine => changed({ ...hammerLine, article: sold, number: undefined }, quantity);

test.each<[string, items: typeof returnable, entered: EditedLine, quantities: (number | string)[]]>([
  ['one typed without a minus comes back', returnable, changed(first, 1), ['-1 × 10', '-1 × 8', '1 × 20']],
  ['one typed with a minus too', returnable, changed(first, -1), ['-1 × 10', '-1 × 8', '1 × 20']],
  ['what had come back is sold again', returnable, changed(undone, -1), ['-2 × 10', '-1 × 8', '1 × 20']],
  ['all that came back was scanned', [], more(hammer), ['-1 × 10']],
  ['a scan counts for the line that is missing, at its price', [first], more(hammer), ['-2 × 10', '-1 × 8']],
  ['a carton fills several lines', [], more(hammer, 3), ['-2 × 10', '-1 × 8']],
  ['three are too many for a line of two', returnable, changed(first, 3), ['refused']],
  ['a scan when all of them come back already', returnable, more(hammer), ['refused']],
  ['another article is sold', [first], more(chisel), ['-2 × 10', '1 × 12']],
])('of a document that takes others back: %s', (_, items, entered, expected) => {
  const draft = { items, returnable, negateValues: true };
  const saved = refusalOfReturn(draft, entered) ? undefined : saveLine(draft, entered, { appendToItemIfExists: false }, new Date());
  expect(saved?.draft.items.map((line) => `${line.entered.quantity} × ${line.entered.price}`) ?? ['refused']).toEqual(expected);
});

const sold = { ...hammerLine, number: 9 };
const soldOut = { ...asReturn(hammerLine), number: 9 };

test.each<[string, items: DraftLine[], entered: EditedLine, quantities: string[]]>([
  ['more came back than was written', [first], changed(first, 3), ['-3 × 10']],
  ['a scan counts, also after the line was deleted', [], more(hammer), ['-1 × 10']],
  ['what is sold too is sold by a scan', [first, sold], more(hammer), ['-2 × 10', '1 × 12', '1 × 12']],
  ['a minus stands for the line that came back and was deleted', [sold], more(hammer, -1), ['1 × 12', '-1 × 10']],
  ['its own line still comes back', [first, sold], changed(first, 1), ['-1 × 10', '1 × 12']],
  [
    'what the copied one sells goes out',
    [first],
    { ...source(hammer, 4, { quantity: 2, price: 9 }), number: undefined },
    ['-2 × 10', '2 × 9'],
  ],
  ['but not with a minus', [first], { ...source(hammer, 4, { quantity: -1, price: 9 }), number: undefined }, ['-3 × 10']],
  ['what it takes back comes back, also behind that', [sold], changed({ ...first, number: undefined }, 2), ['1 × 12', '-2 × 10']],
  ['a sold line can be turned', [first, sold], changed(sold, -1), ['-2 × 10', '-1 × 12']],
  ['what is sold out comes back when the user says so', [], asReturn(more(chisel, 2)), ['-2 × 12']],
  ['so does the next one', [soldOut], changed({ ...soldOut, number: undefined }, 1), ['-2 × 12']],
  [
    'at another price it is another line',
    [soldOut],
    { ...soldOut, number: undefined, entered: { ...soldOut.entered, price: 7 } },
    ['-1 × 12', '-1 × 7'],
  ],
])('of a document in which goods come back: %s', (_, items, entered, expected) => {
  const draft = { items, returnable: items.includes(soldOut) ? [] : [first] };
  expect(refusalOfReturn(draft, entered)).toBeUndefined();
  const saved = saveLine(draft, entered, { appendToItemIfExists: false }, new Date());
  expect(saved?.draft.items.map((line) => `${line.entered.quantity} × ${line.entered.price}`)).toEqual(expected);
});

test('where each article stands once, one that is sold doesn’t make up for one that comes back', () => {
  const saved = saveLine({ items: [first, sold], returnable: [first] }, more(hammer), { appendToItemIfExists: true }, new Date());
  expect(saved?.draft.items.map(({ entered }) => entered.quantity)).toEqual([-2, 2]);
});

test('another article in the place of one that comes back is sold', () => {
  const entered = { ...more(chisel), number: soldOut.number };
  const saved = saveLine({ items: [soldOut], returnable: [] }, entered, { appendToItemIfExists: false }, new Date());
  expect(saved && comesBack(saved.draft, saved.line)).toBe(false);
});

test('packages come back with their pieces', () => {
  const saved = saveLine(
    { items: [first], returnable, negateValues: true },
    changed(first, 2),
    { appendToItemIfExists: false },
    new Date(),
  );
  expect(saved?.line.entered).toMatchObject({ quantity: -2, packQuantity: -1 });
});

test('of a line whose pieces are scanned one by one, only their share of the packages comes back, and its terms stay for any customer', () => {
  const [one, many] = [source(hammer, 1, { quantity: -1, price: 10 }), source(hammer, 2, { quantity: -8, packQuantity: -4, price: 8 })];
  const sold = { items: [], returnable: [one, many].map(withFixedTerms), negateValues: true };
  const saved = saveLine(sold, more(hammer, 3), { appendToItemIfExists: false }, new Date());
  expect(saved?.draft.items.map((line) => [line.entered.quantity, line.entered.packQuantity, hasFixedTerms(line)])).toEqual([
    [-1, 0, true],
    [-2, -1, true],
  ]);
});
