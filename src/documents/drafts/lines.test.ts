import { expect, test } from 'vitest';
import { activityTime } from './activityTime.ts';
import type { Draft } from './draft.ts';
import type { DraftLine, NewLine } from './draftLine.ts';
import { appendLine, linesWithSameArticle, quantityOf, saveLine, withoutLines } from './lines.ts';
import { promotionBlock, shadowsByArticle, shadowsWithoutLines, withInactiveSource } from './shadowLines.ts';
import { article, draftLine, picked, withSerials } from './testing.ts';

const now = new Date(2026, 6, 5, 9, 30);
const screw = article({ acIdent: 'VIJAK-8 ' });
const nut = article({ acIdent: 'MATICA' });
const discontinued = article({ acIdent: 'STARO', acActive: 'F' });

const once = { appendToItemIfExists: true };
const each = { appendToItemIfExists: false };

const entered = (sold = screw, quantity = 1, more: Partial<NewLine> = {}): NewLine => {
  const { number: _, ...added } = draftLine(sold, { quantity });
  return { ...added, ...more };
};
const draftWith = (...lines: Draft['items']): Draft => ({ items: lines });
const numbers = ({ items }: Draft) => items.map(({ number }) => number);

test.each<[string, Draft, number]>([
  ['the first line has 1', draftWith(), 1],
  ['copied lines count from 0', draftWith(draftLine(nut, {}, 0), draftLine(nut, {}, 1), draftLine(nut, {}, 2)), 3],
  ['a deleted number in between stays free', draftWith(draftLine(nut, {}, 5), draftLine(nut, {}, 2)), 6],
])('%s', (_, draft, number) => expect(numbers(appendLine(draft, entered(), now)?.draft ?? draftWith()).at(-1)).toBe(number));

test('an article that is not sold any more gets into no document, and is not changed where it stands', () => {
  const draft = draftWith(draftLine(discontinued, { quantity: 2 }));
  const marked = withInactiveSource(draftLine(screw, {}, 2));
  expect(appendLine(draft, entered(discontinued), now)).toBeUndefined();
  expect(saveLine(draft, entered(discontinued), once, now)).toBeUndefined();
  expect(saveLine(draft, draftLine(screw, { quantity: 3 }, 1), once, now)).toBeUndefined();
  expect(saveLine({ items: [marked] }, draftLine(screw, {}, 2), once, now)).toBeUndefined();
});

test('a saved document that is changed keeps an article that is not sold any more, in another quantity too, and gets no further line of it', () => {
  const draft = { ...draftWith(draftLine(discontinued, { quantity: 2 })), updateExisting: true };
  expect(saveLine(draft, draftLine(discontinued, { quantity: 1 }), once, now)?.draft.items).toMatchObject([{ entered: { quantity: 1 } }]);
  expect(saveLine(draft, entered(discontinued), once, now)).toBeUndefined();
  expect(saveLine({ ...draft, items: [draftLine(screw)] }, draftLine(discontinued), once, now)).toBeUndefined();
});

const scan = (scanDate: string) => ({ scanContent: '385', scanDate });

test('where an article stands once, its quantity, scans and serial numbers grow, and nothing else of it changes', () => {
  const first = draftLine(screw, { quantity: 0.1, price: 10, note: 'hitno', scans: [scan('2026-07-05T08:00:00.000')] });
  const draft = draftWith(draftLine(nut), withSerials({ ...first, number: 2 }, picked('A'), picked('B')));
  const more = entered(article({ acIdent: 'VIJAK-8' }), 0.2);
  const pallet = { shortCode: 'Z1K', createdAt: '2026-07-05T09:00:00.000' };
  const change = saveLine(
    draft,
    withSerials(
      { ...more, entered: { ...more.entered, price: 12, scans: [scan('2026-07-05T09:00:00.000')] } },
      picked('C'),
      picked('A', { quantity: 2, relatedPallet: pallet }),
    ),
    once,
    now,
  );
  expect(change).toMatchObject({ isNew: false, line: { number: 2, entered: { quantity: 0.3, price: 10, note: 'hitno' } } });
  expect(change?.line.entered.scans).toHaveLength(2);
  expect(change?.line.serials).toEqual({
    serials: [picked('A', { quantity: 3, relatedPallet: pallet }), picked('B'), picked('C')],
    usedSerials: [],
    quantityReached: false,
  });
  expect(change?.draft.items[1]).toBe(change?.line);
});

test.each([
  ['packages that told the quantity still do', 0.5, 1.5],
  ['packages that were entered on their own stay', 2, 2],
  ['without packages there are none', 0, 0],
])('%s', (_, packQuantity, expected) => {
  const beer = article({ acIdent: 'PIVO', anUmtoUm2: 12 });
  const change = saveLine(draftWith(draftLine(beer, { quantity: 6, packQuantity })), entered(beer, 12), once, now);
  expect(change?.line.entered).toMatchObject({ quantity: 18, packQuantity: expected });
});

const both = ['A', 'B'].map((serialNumber, index) =>
  picked(serialNumber, { relatedPallet: { shortCode: ['Z1K', 'Z1L'][index] ?? '', createdAt: '2026-07-05T09:00:00.000' } }),
);

test('more of a batch that lies on a finished pallet is a line of its own on the next one', () => {
  const [first, next] = ['Z1K', 'Z1L'].map((shortCode) => ({ shortCode, createdAt: '2026-07-05T09:00:00.000' }));
  const draft = draftWith(withSerials(draftLine(screw), picked('A', { relatedPallet: first })));
  const isNew = (pallet: typeof first, serial: string) =>
    saveLine({ ...draft, pallet }, withSerials(entered(), picked(serial)), once, now)?.isNew;
  expect([isNew(next, 'A'), isNew(first, 'A'), isNew(next, 'B')]).toEqual([true, false, false]);
});

test.each<[string, DraftLine, (string | undefined)[]]>([
  ['another device', withSerials(draftLine(screw, { quantity: 2 }), picked('B'), picked('C')), ['Z1L', 'Z1K']],
  ['fewer of a batch', withSerials(draftLine(screw, { quantity: 1 }), picked('A', { quantity: 0.5 })), ['Z1K']],
  [
    'half of a batch, and another one for the rest',
    withSerials(draftLine(screw), picked('A', { quantity: 0.5 }), picked('C', { quantity: 0.5 })),
    ['Z1K', 'Z1K'],
  ],
  ['another article', withSerials(draftLine(nut, { quantity: 1 }), picked('B')), ['Z1K']],
  ['one more', withSerials(draftLine(screw, { quantity: 3 }), ...both, picked('C')), ['Z1K', 'Z1L', undefined]],
])('what is corrected on a pallet stays there: %s', (_, corrected, expected) => {
  const draft = draftWith(withSerials(draftLine(screw, { quantity: 2 }), ...both));
  const { line } = saveLine(draft, corrected, once, now) ?? expect.fail();
  expect(line.serials?.serials.map(({ relatedPallet }) => relatedPallet?.shortCode)).toEqual(expected);
});

test('without serial numbers for what came later, those that are there do not make up the quantity', () => {
  const draft = draftWith(withSerials(draftLine(screw, { quantity: 1 }), picked('A')));
  expect(saveLine(draft, entered(), once, now)?.line.serials).toMatchObject({ serials: [picked('A')], quantityReached: false });
});

test('elsewhere each entry is a line of its own', () => {
  expect(saveLine(draftWith(draftLine(screw)), entered(), each, now)).toMatchObject({ isNew: true, line: { number: 2 } });
});

test('a changed line takes its place, and keeps its fields and the time of its entry', () => {
  const added = appendLine(draftWith(draftLine(nut)), entered(screw, 1, { extra: { 17: 'crveno' } }), now);
  const change = saveLine(added?.draft ?? draftWith(), draftLine(screw, { quantity: 7 }, 2), once, new Date(2026, 6, 6));
  expect(change).toMatchObject({ isNew: false, line: { number: 2, entered: { quantity: 7 }, extra: { 17: 'crveno' } } });
  expect(activityTime(change?.line ?? draftLine(screw))).toEqual(now);
});

test('a line that was scanned tells when that was last', () => {
  const scans = [scan('2026-07-05T08:00:00.000'), scan('2026-07-05T07:00:00Z'), scan('2026-07-05T08:30:00.000')];
  expect(activityTime(draftLine(screw, { scans }))).toEqual(new Date(2026, 6, 5, 9));
  expect(activityTime({ ...draftLine(screw), extra: { _documentItemActivityTimestamp: 'jučer' } })).toBeUndefined();
});

test('removing lines leaves the others with their numbers', () => {
  const [one, two, three] = [draftLine(screw, {}, 1), draftLine(nut, {}, 2), draftLine(screw, {}, 3)];
  expect(numbers(withoutLines(draftWith(one, two, three), [one, three]))).toEqual([2]);
  expect(linesWithSameArticle(draftWith(one, two, three), one)).toEqual([three]);
});

test('what a document is expected to contain', () => {
  const expected = [
    draftLine(screw, { quantity: 0.1 }, -1),
    draftLine(nut, {}, -2),
    withInactiveSource(draftLine(screw, {}, -3)),
    draftLine(screw, { quantity: 0.2 }, -4),
  ];
  const draft = { ...draftWith(draftLine(screw)), shadowItems: expected };
  expect(quantityOf(shadowsByArticle(draft).get('VIJAK-8') ?? [])).toBe(0.3);
  expect(shadowsWithoutLines(draft).map(({ number }) => number)).toEqual([-2, -3]);
});

test.each([
  [draftLine(screw, {}, -2), true, 'documentTypeDisallowsPromotion'],
  [draftLine(screw, {}, -2), false, undefined],
  [draftLine(screw, {}, 4), true, undefined],
  [withInactiveSource(draftLine(screw, {}, -2)), false, 'inactiveSourceArticle'],
])('whether an expected line can be taken up (%#)', (shadow, disableUsingShadowItemAsItemBase, reason) => {
  expect(promotionBlock(shadow, { disableUsingShadowItemAsItemBase })).toBe(reason);
});
