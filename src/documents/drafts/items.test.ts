import { expect, test } from 'vitest';
import { activityTime } from './activityTime.ts';
import type { Draft } from './draft.ts';
import type { NewItem } from './draftItem.ts';
import { addItem, barcodeCounter, countBarcode, itemsWithSameArticle, quantityOf, removeItems, saveItem } from './items.ts';
import { itemCards, toggleCodeFilter, toggleGrouping } from './itemView.ts';
import { markInactiveSource, promotionBlock, shadowsByArticle, shadowsWithoutItems } from './shadowItems.ts';
import { article, item, picked, withSerials } from './testing.ts';

const now = new Date(2026, 6, 5, 9, 30);
const screw = article({ acIdent: 'VIJAK-8 ' });
const nut = article({ acIdent: 'MATICA' });
const discontinued = article({ acIdent: 'STARO', acActive: 'F' });

const once = { appendToItemIfExists: true };
const each = { appendToItemIfExists: false };

const entered = (sold = screw, quantity = 1, more: Partial<NewItem> = {}): NewItem => {
  const { number: _, ...added } = item(sold, { quantity });
  return { ...added, ...more };
};
const draftWith = (...items: Draft['items']): Draft => ({ items });
const numbers = ({ items }: Draft) => items.map(({ number }) => number);

test.each<[string, Draft, number]>([
  ['the first item has 1', draftWith(), 1],
  ['copied items count from 0', draftWith(item(nut, {}, 0), item(nut, {}, 1), item(nut, {}, 2)), 3],
  ['a deleted number in between stays free', draftWith(item(nut, {}, 5), item(nut, {}, 2)), 6],
])('%s', (_, draft, number) => expect(numbers(addItem(draft, entered(), now)?.draft ?? draftWith()).at(-1)).toBe(number));

test('an article that is not sold any more gets into no document, and is not changed where it stands', () => {
  const draft = draftWith(item(discontinued, { quantity: 2 }));
  const marked = markInactiveSource(item(screw, {}, 2));
  expect(addItem(draft, entered(discontinued), now)).toBeUndefined();
  expect(saveItem(draft, entered(discontinued), once, now)).toBeUndefined();
  expect(saveItem(draft, item(screw, { quantity: 3 }, 1), once, now)).toBeUndefined();
  expect(saveItem({ items: [marked] }, item(screw, {}, 2), once, now)).toBeUndefined();
});

const scan = (scanDate: string) => ({ scanContent: '385', scanDate });

test('where an article stands once, its quantity, scans and serial numbers grow, and nothing else of it changes', () => {
  const first = item(screw, { quantity: 0.1, price: 10, note: 'hitno', scans: [scan('2026-07-05T08:00:00.000')] });
  const draft = draftWith(item(nut), withSerials({ ...first, number: 2 }, picked('A'), picked('B')));
  const more = entered(article({ acIdent: 'VIJAK-8' }), 0.2);
  const pallet = { shortCode: 'Z1K', createdAt: '2026-07-05T09:00:00.000' };
  const change = saveItem(
    draft,
    withSerials(
      { ...more, entered: { ...more.entered, price: 12, scans: [scan('2026-07-05T09:00:00.000')] } },
      picked('C'),
      picked('A', { quantity: 2, relatedPallet: pallet }),
    ),
    once,
    now,
  );
  expect(change).toMatchObject({ isNew: false, item: { number: 2, entered: { quantity: 0.3, price: 10, note: 'hitno' } } });
  expect(change?.item.entered.scans).toHaveLength(2);
  expect(change?.item.serials).toEqual({
    serials: [picked('A', { quantity: 3, relatedPallet: pallet }), picked('B'), picked('C')],
    usedSerials: [],
    quantityReached: false,
  });
  expect(change?.draft.items[1]).toBe(change?.item);
});

test('more of a batch that lies on a finished pallet is a line of its own on the next one', () => {
  const [first, next] = ['Z1K', 'Z1L'].map((shortCode) => ({ shortCode, createdAt: '2026-07-05T09:00:00.000' }));
  const draft = draftWith(withSerials(item(screw), picked('A', { relatedPallet: first })));
  const isNew = (pallet: typeof first, serial: string) =>
    saveItem({ ...draft, pallet }, withSerials(entered(), picked(serial)), once, now)?.isNew;
  expect([isNew(next, 'A'), isNew(first, 'A'), isNew(next, 'B')]).toEqual([true, false, false]);
});

test('without serial numbers for what came later, those that are there do not make up the quantity', () => {
  const draft = draftWith(withSerials(item(screw, { quantity: 1 }), picked('A')));
  expect(saveItem(draft, entered(), once, now)?.item.serials).toMatchObject({ serials: [picked('A')], quantityReached: false });
});

test('elsewhere each entry is a line of its own', () => {
  expect(saveItem(draftWith(item(screw)), entered(), each, now)).toMatchObject({ isNew: true, item: { number: 2 } });
});

test('a changed item takes its place, and keeps its fields and the time of its entry', () => {
  const added = addItem(draftWith(item(nut)), entered(screw, 1, { extra: { 17: 'crveno' } }), now);
  const change = saveItem(added?.draft ?? draftWith(), item(screw, { quantity: 7 }, 2), once, new Date(2026, 6, 6));
  expect(change).toMatchObject({ isNew: false, item: { number: 2, entered: { quantity: 7 }, extra: { 17: 'crveno' } } });
  expect(activityTime(change?.item ?? item(screw))).toEqual(now);
});

test('an item that was scanned tells when that was last', () => {
  const scans = [scan('2026-07-05T08:00:00.000'), scan('2026-07-05T07:00:00Z'), scan('2026-07-05T08:30:00.000')];
  expect(activityTime(item(screw, { scans }))).toEqual(new Date(2026, 6, 5, 9));
  expect(activityTime({ ...item(screw), extra: { _documentItemActivityTimestamp: 'jučer' } })).toBeUndefined();
});

test('removing items leaves the others with their numbers', () => {
  const [one, two, three] = [item(screw, {}, 1), item(nut, {}, 2), item(screw, {}, 3)];
  expect(numbers(removeItems(draftWith(one, two, three), [one, three]))).toEqual([2]);
  expect(itemsWithSameArticle(draftWith(one, two, three), one)).toEqual([three]);
});

test('every scanned barcode counts', () => {
  expect(barcodeCounter(draftWith())).toBe(0);
  expect(countBarcode(countBarcode({ items: [], additionalFields: { other: 'x' } })).additionalFields).toEqual({
    other: 'x',
    barcodeCounter: 2,
  });
});

const grouping = { showArticlesGroupedByCodeButSeparate: true };
const [one, two, three] = [item(screw, {}, 1), item(nut, {}, 2), item(screw, {}, 3)];

test.each([
  ['grouped by article', grouping, { isGrouped: true }, [[1, 3], [2]]],
  ['one by one', grouping, { isGrouped: false }, [[1], [2], [3]]],
  ['only one article', grouping, { isGrouped: false, codeFilter: ' VIJAK-8' }, [[1], [3]]],
  [
    'one by one where the type does not group',
    { showArticlesGroupedByCodeButSeparate: false },
    { isGrouped: true, codeFilter: 'MATICA' },
    [[1], [2], [3]],
  ],
])('items are shown %s', (_, type, view, cards) => {
  expect(itemCards([one, two, three], type, view).map((lines) => lines.map(({ number }) => number))).toEqual(cards);
});

test('choosing an article shows its lines, and choosing it again all', () => {
  const chosen = toggleCodeFilter({ isGrouped: true }, 'MATICA ');
  expect(chosen).toEqual({ isGrouped: false, codeFilter: 'MATICA ' });
  expect(toggleCodeFilter(chosen, 'MATICA')).toEqual({ isGrouped: false });
  expect(toggleCodeFilter({ isGrouped: true, codeFilter: '' }, '')).toEqual({ isGrouped: false, codeFilter: '' });
  expect(toggleGrouping(chosen)).toEqual({ isGrouped: true });
});

test('what a document is expected to contain', () => {
  const expected = [
    item(screw, { quantity: 0.1 }, -1),
    item(nut, {}, -2),
    markInactiveSource(item(screw, {}, -3)),
    item(screw, { quantity: 0.2 }, -4),
  ];
  const draft = { ...draftWith(one), shadowItems: expected };
  expect(quantityOf(shadowsByArticle(draft).get('VIJAK-8') ?? [])).toBe(0.3);
  expect(shadowsWithoutItems(draft).map(({ number }) => number)).toEqual([-2, -3]);
});

test.each([
  [item(screw, {}, -2), true, 'documentTypeDisallowsPromotion'],
  [item(screw, {}, -2), false, undefined],
  [item(screw, {}, 4), true, undefined],
  [markInactiveSource(item(screw, {}, -2)), false, 'inactiveSourceArticle'],
])('whether an expected line can become an item (%#)', (shadow, disableUsingShadowItemAsItemBase, reason) => {
  expect(promotionBlock(shadow, { disableUsingShadowItemAsItemBase })).toBe(reason);
});
