import { expect, test } from 'vitest';
import { keyAnswers } from './keyAnswers.ts';

/** "+Enter" is a press, "*Enter" its automatic repeat, "-Enter" the release; 200 ms lie between two of them, or what is given. */
function answersTo(keys: string, gap = 200, { press, release } = keyAnswers()) {
  return keys.split(' ').flatMap((step, index) => {
    const key = step.slice(1);
    if (step.startsWith('-')) return release({ key }) ?? [];
    press({ key, repeat: step.startsWith('*'), timeStamp: index * gap });
    return [];
  });
}

test.each([
  ['+Enter -Enter', ['yes']],
  ['+Escape -Escape', ['no']],
  ['+Backspace -Backspace', ['no']],
  ['+Escape *Escape *Escape -Escape', ['no']],
  ['+a -a +Tab -Tab', []],
  ['+5 -5 +Enter -Enter', ['yes']],
  // An article's code and its quantity, and then the answer.
  ['+3 -3 +8 -8 +5 -5 +Enter -Enter +2 -2 +Enter -Enter +Enter -Enter', ['yes']],
])('%s answers %j', (keys, expected) => {
  expect(answersTo(keys)).toEqual(expected);
});

test('a key that was already down when the question opened does not answer it', () => {
  expect(answersTo('-Enter')).toEqual([]);
  expect(answersTo('*Enter *Enter -Enter')).toEqual([]);
});

test('a scanned code does not answer the question', () => {
  expect(answersTo('+3 -3 +8 -8 +Enter -Enter', 10)).toEqual([]);
  // The scanner falters for 210 ms.
  expect(answersTo(`+3 -3 +8 -8 +5 -5${' *5'.repeat(20)} +Enter -Enter`, 10)).toEqual([]);
});

test('an article’s code that opens the question makes its quantity no answer, but an Enter alone is one', () => {
  const page = keyAnswers();
  answersTo('+A -A +L -L +R -R +Enter -Enter', 200, page);
  expect(answersTo('+2 -2 +Enter -Enter', 200, keyAnswers(page.typed()))).toEqual([]);
  expect(answersTo('+Enter -Enter', 200, keyAnswers(page.typed()))).toEqual(['yes']);
});

test('a question that opens between a quantity and its Enter is not answered by that, but by one that comes later', () => {
  const page = keyAnswers();
  answersTo('+A -A +L -L +R -R +Enter -Enter +2', 200, page);
  expect(answersTo('-2 +Enter -Enter', 1800, keyAnswers(page.typed()))).toEqual([]);
  expect(answersTo('-2 +Enter -Enter', 3000, keyAnswers(page.typed()))).toEqual(['yes']);
});
