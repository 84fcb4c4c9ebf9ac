import { expect, test } from 'vitest';
import { draftTitle } from './draftTitle.ts';

const bill = { fromDocAcKeys: ['2631000000262'], docType: '3100' };

test.each<[string, Parameters<typeof draftTitle>[0], string | undefined]>([
  ['a new bill', { docType: '3100' }, undefined],
  ['a changed one', { ...bill, updateExisting: true }, 'change_of_x'],
  ['a second order that changes the first one', { ...bill, isSecond: true }, 'change_of_x'],
  ['an invoice that somebody made of an order by changing it', { ...bill, fromDocAcKeys: ['2601000000262'], isSecond: true }, undefined],
  ['a cancellation', { ...bill, negateValues: true }, 'cancellation_of_x'],
  ['a repeated bill', bill, 'repetition_of_x'],
  ['a copy of it', { ...bill, pairId: 4 }, undefined],
  ['the bill of a delivery note', { ...bill, fromDocAcKeys: ['2633000000262'] }, undefined],
  ['the bill of several delivery notes', { ...bill, fromDocAcKeys: ['2633000000262', '2633000000263'] }, undefined],
])('%s is called %s', (_, draft, title) => expect(draftTitle(draft, undefined)).toBe(title));
