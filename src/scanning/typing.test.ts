import { expect, test } from 'vitest';
import { characterOf, completedCode, nothingTyped, withCharacter } from './typing.ts';

/** Types the characters at this pace and then Enter; a blank in `text` is a pause of 150 ms. */
function type(text: string, pace: number, { inField = false, pauseBeforeEnter = pace } = {}) {
  let time = 1000;
  let typing = nothingTyped;
  for (const character of text) {
    time += character === ' ' ? 150 : pace;
    if (character !== ' ') typing = withCharacter(typing, character, time);
  }
  return completedCode(typing, time + pauseBeforeEnter, inField);
}

test.each([
  ['a scanner types a code', type('3856012345670', 5), '3856012345670'],
  ['a slow scanner types a short one', type('A12', 20), 'A12'],
  ['what was typed before a pause is not part of the code', type('12 3856012345670', 5), '3856012345670'],
  ['a scanner falters', type('3856 012345 670', 20, { inField: true, pauseBeforeEnter: 290 }), '3856012345670'],
  ['Enter comes too late', type('3856012345670', 5, { pauseBeforeEnter: 310 }), undefined],
  ['Enter alone', type('', 5), undefined],
  ['a scanner types into a text field', type('3856012345670', 30, { inField: true }), '3856012345670'],
  ['a person types fast into a text field', type('kava', 80, { inField: true }), undefined],
  ['a person types a quantity into a text field', type('12', 20, { inField: true }), undefined],
  ['a person types a price quickly, and then the next key', type('12,5', 40, { inField: true, pauseBeforeEnter: 250 }), undefined],
])('%s', (_, code, expected) => {
  expect(code).toBe(expected);
});

test.each<[string, Partial<KeyboardEvent>, string | undefined]>([
  ['the separator on an American keyboard', { key: ']', code: 'BracketRight', ctrlKey: true }, '\u001d'],
  ['the separator on a Croatian keyboard', { key: 'đ', code: 'BracketRight', ctrlKey: true }, '\u001d'],
  ['a bracket on a Croatian keyboard', { key: ']', code: 'KeyG', ctrlKey: true, altKey: true }, ']'],
  ['a letter', { key: 'đ', code: 'BracketRight' }, 'đ'],
  ['a shortcut', { key: 'c', code: 'KeyC', ctrlKey: true }, undefined],
])('a scanner types %s', (_, key, expected) => expect(characterOf(key as KeyboardEvent)).toBe(expected));
