/*
 * Checks which typed texts turn into links, and which give undefined so that there is nothing to
 * open.
 */
import { expect, test } from 'vitest';
import { callLink, emailLink, webLink } from './links.ts';

test.each([
  ['www.krov.example', 'https://www.krov.example'],
  [' http://krov.example/o-nama?id=1 ', 'http://krov.example/o-nama?id=1'],
  ['HTTPS://krov.example', 'HTTPS://krov.example'],
  ['krov.example:8080/x', 'https://krov.example:8080/x'],
  ['javascript:alert(1)', undefined],
  [' JavaScript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['data:text/html,<script>', undefined],
  ['https:alert', undefined],
  ['nema još', undefined],
  ['', undefined],
])('a web address written as %j opens %j', (typed, opened) => {
  expect(webLink(typed)).toBe(opened);
});

test('links have no blanks, and there is none to nothing', () => {
  expect([callLink('+385 1 555 1200'), callLink(' '), emailLink('')]).toEqual(['tel:+38515551200', undefined, undefined]);
});
