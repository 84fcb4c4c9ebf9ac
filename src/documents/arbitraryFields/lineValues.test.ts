import { expect, test } from 'vitest';
import type { Draft } from '../drafts/draft.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { lineFieldValues, withLineFields, withPackageQuantities } from './lineValues.ts';
import { typeWith } from './testing.ts';

const line = (acName: string, price: number, number = 1) => draftLine(article({ acName, anRtPrice: 4 }), { price, quantity: 2 }, number);

test('lines get what the template says, else the script; a dash stands for what fails or says nothing', async () => {
  const type = typeWith(
    ['NEW_DOCUMENT_ITEM_LIST_AFTER_PRICE', { value: '[item.1.acName]: [itemPrice]', jSValue: "'script'" }],
    ['NEW_DOCUMENT_ITEM_REPLACEMENT', { value: 'no template', jSValue: '(ctx.itemPrice * ctx.item[2].quantity).toFixed(2)' }],
    ['T_HE_MOVE_LIST_ITEM_AFTER_PRICE', { jSValue: "if (ctx.itemPrice > 5) undefined.price; else 'povoljno'" }],
    ['PDF_AN_CLERK', { jSValue: "'elsewhere'" }],
  );
  const lines = [line('Kava', 10), line('Čaj', 5)];
  expect(await lineFieldValues(lines, {}, type, undefined)).toEqual([
    { 1: 'Kava: 10,00', 2: '20.00', 3: '- ' },
    { 1: 'Čaj: 5,00', 2: '10.00', 3: 'povoljno' },
  ]);
});

test('what they say of a line that has changed meanwhile is dropped', () => {
  const [coffee, tea, expected] = [line('Kava', 10), line('Čaj', 5, 2), line('Čaj', 5, -1)];
  const changed: Draft = { items: [{ ...coffee, entered: { ...coffee.entered, quantity: 9 } }, tea], shadowItems: [expected] };
  expect(withLineFields(changed, coffee, { 17: 'staro' }).items[0]?.extra).toBeUndefined();
  expect(withLineFields(changed, tea, { 17: 'novo' }).items[1]?.extra).toEqual({ 17: 'novo' });
  expect(withLineFields(changed, expected, { 17: 'novo' }).shadowItems?.[0]?.extra).toEqual({ 17: 'novo' });
});

test.each([
  ["ctx.item[1].acCode == 'K6' ? 6 : 1", [6, 2]],
  ["'0'", [1, 2]],
  ['ctx.item[0].acCode', [1, 2]],
  ['', [1, 2]],
])('with the script "%s" packages have %j pieces', async (jSValue, quantities) => {
  const articles = [
    { acCode: 'K6', anUmtoUm2: 1 },
    { acCode: 'K2', anUmtoUm2: 2 },
  ];
  const type = typeWith(['NEW_DOCUMENT_ITEM_PACKAGE_QUANTITY', { value: '[item.1.acCode]', jSValue }]);
  expect((await withPackageQuantities(articles, type)).map(({ anUmtoUm2 }) => anUmtoUm2)).toEqual(quantities);
});
