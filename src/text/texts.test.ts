import { expect, test } from 'vitest';
import { readTexts } from '../../tools/texts.ts';
import { languages } from './languages.ts';
import { messageText } from './texts.ts';

const files = readTexts();
const all = Object.assign({}, ...files.map(({ texts }) => texts)) as (typeof files)[number]['texts'];

test('every text is there in every language', () => {
  expect(Object.entries(all).filter(([, text]) => !languages.every((language) => text[language]))).toEqual([]);
});

test('the texts of a key take the same values in every language, and stand in one place', () => {
  const places = (text = '') => [...text.matchAll(/\{\d\}/g)].map(([place]) => place).sort();
  const uneven = Object.entries(all).filter(([, text]) =>
    languages.some((language) => `${places(text[language])}` !== `${places(text.hr)}`),
  );
  expect(uneven).toEqual([]);
  const keys = files.flatMap(({ texts }) => Object.keys(texts));
  expect(keys.filter((key, index) => keys.indexOf(key) !== index)).toEqual([]);
});

test('a question stands by itself, below what should be known first: so it stays in sight on the smallest screens', () => {
  const crowded = Object.entries(all).filter(([, text]) => languages.some((language) => /.\n[^\n]*\?|\?\s/.test(text[language] ?? '')));
  expect(crowded).toEqual([]);
});

test('what is put into a text stands there as it is', () => {
  expect(messageText('{0} + {1} = {0}', 'Cash$$', null)).toBe('Cash$$ +  = Cash$$');
  expect(messageText('{0} kom', 2.5)).toBe('2,5 kom');
});
