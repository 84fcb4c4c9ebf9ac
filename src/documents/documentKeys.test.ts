import { expect, test } from 'vitest';
import { asCounter, fiscalNumber, issuedKey, makeAcKey, readAcKey, readScannedKey, writeAcKey } from './documentKeys.ts';

test('a key has two forms', () => {
  expect(readAcKey('2430000000123')).toEqual({ year: '24', docType: '3000', docNumber: '0000123' });
  expect(readAcKey('243000123')).toEqual({ year: '24', docType: '3000', docNumber: '123' });
  for (const text of ['2430000000123', '243000123']) expect(writeAcKey(readAcKey(text))).toBe('2430000000123');
});

const acKey = readAcKey('243000123');

test.each([
  ['2430000000123', { acKey: readAcKey('2430000000123') }],
  ['243000123', { acKey }],
  ['243000123-3100', { acKey, toDocType: '3100' }],
  ['243000123-3100- X -9', { acKey, toDocType: '3100', modifierChar: 'X' }],
])('the printed code %s', (text, key) => expect(readScannedKey(text)).toEqual(key));

test.each(['24300', '24-3000-0000123'])('%s is no printed code', (text) =>
  expect(() => readScannedKey(text)).toThrow('Encoded AcKey length must be at least 7'),
);

test('documents made on the device are numbered like those of the server', () => {
  expect(makeAcKey({ type: '3000' }, 12, new Date(2024, 0, 1))).toBe('2430000000012');
  expect(makeAcKey({ type: '3000' }, 12, new Date(2100, 0, 1))).toBe('0030000000012');
  expect(asCounter('2430000041')).toBe(42);
  expect(() => asCounter('243000A')).toThrow();
  expect(fiscalNumber(17, { acWorkPlace: 'P1', acFiscalDevice: '2' })).toBe('17/P1/2');
  expect(fiscalNumber(undefined, { acWorkPlace: 'P1 ', acFiscalDevice: null })).toBe('-/P1/');
  expect(fiscalNumber(17, { acWorkPlace: 'P1', acFiscalDevice: null }, { missingMark: 'null' })).toBe('17/P1/null');
});

test.each([
  ['of the year in which it is issued', { documentCounter: 12 }, '2731000000012'],
  ['that it takes over from another one', { documentCounter: 12, updateExisting: true, fromDocAcKey: '2631000000012' }, '2631000000012'],
  ['of its own when it is only made from another one', { documentCounter: 1, fromDocAcKey: '2633000000012' }, '2731000000001'],
  ['that only the server knows', {}, undefined],
])('a document has a key %s', (_, draft, key) => expect(issuedKey(draft, { type: '3100' }, new Date(2027, 0, 1))).toBe(key));
