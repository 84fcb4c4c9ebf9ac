import { describe, expect, test } from 'vitest';
import { isSameCode, otherForms, parseBarcode, serialNumberOn } from './barcode.ts';
import { dayOf } from './gs1.ts';
import type { Symbology } from './symbologies.ts';

/** Labels are written with | for the separator between their elements. */
const scan = (label: string, symbology: Symbology = 'UNDEFINED', skipGS1 = false) =>
  parseBarcode({ text: label.replaceAll('|', '\u001d'), symbology }, { skipGS1 });

const carton = '0103856012345670';

test.each<[string, string, Symbology, object]>([
  [
    'a weighed carton with its batch',
    `]C1${carton}310300125010L 24/7|17260331`,
    'UNDEFINED',
    { gtin: '03856012345670', type: 'Package', kg: 1.25, batch: 'L 24/7' },
  ],
  [
    'a pallet and what is on it',
    '003856012345000000120203856012345670|3748',
    'EAN128',
    { gtin: '385601234500000012', type: 'Product', units: 48 },
  ],
  ['a pallet', '|00385601234500000012|', 'EAN128', { gtin: '385601234500000012', type: 'SSCC' }],
  ['a batch label', '10AB1', 'DATAMATRIX', { gtin: 'AB1', batch: 'AB1' }],
  [
    'a label with a serial number only',
    '21SN00017|11260101',
    'QRCODE',
    { gtin: '21SN0001711260101', scannedText: '21SN00017\u001d11260101' },
  ],
  ['pieces in a varying number', `${carton}3012`, 'GS1_DATABAR_EXP', { qty: 12 }],
  ['a weight with two decimals', `${carton}3102001250`, 'EAN128', { kg: 12.5 }],
  ['a place, a price with its currency and a country', `${carton}4103856012345670|39329781299|422191`, 'EAN128', { type: 'Package' }],
  ['a scanner that types the first separator as a letter', `è${carton}10AB1`, 'UNDEFINED', { batch: 'AB1' }],
  [
    'a medicine and a visit to the patient, before its batch',
    `${carton}717AB-1|8040123456789012345804112345678901234580421234567890123456789012345678901280431234567890123456789|10L1`,
    'DATAMATRIX',
    { batch: 'L1' },
  ],
  ["the company's own article number, which has no check digit", '010000000001234510AB1', 'UNDEFINED', { batch: 'AB1' }],
])('reads %s', (_, label, symbology, told) => {
  expect(scan(label, symbology)).toMatchObject({ ...told, elements: expect.anything() });
});

test.each<[string, string, Symbology, string?]>([
  ['an article', ' 3856012345670 ', 'EAN13'],
  ['an article with the digits of a magazine', '977123456789805', 'EAN13'],
  ['a carton whose number looks like a packaging date', '13850112101234', 'I2OF5'],
  ['a shelf', 'A-01-02', 'CODE128'],
  ['a web address', 'https://primjer.hr/1234', 'QRCODE'],
  ['an identifier that does not exist', '0403856012345670', 'EAN128'],
  ['a count without digits', `${carton}37|10AB1`, 'EAN128', `${carton}3710AB1`],
  ['a day in the 13th month', `${carton}17261301`, 'EAN128'],
])('takes as it is: %s', (_, text, symbology, gtin = text.trim()) => {
  expect(scan(text, symbology)).toEqual({ gtin, scannedText: gtin, symbology });
});

test.each<[string, string, Symbology, string]>([
  ['a maker’s own number', '21035WL26498765', 'CODE128', '21035WL26498765'],
  ['one that looks like a batch, in a square code', '10SN-1', 'DATAMATRIX', '10SN-1'],
  ['a GS1 label, as its scanner says', '21SN1', 'EAN128', 'SN1'],
  ['a GS1 label, as its mark says', ']d221SN1', 'DATAMATRIX', 'SN1'],
  ['a label that begins with the article', `${carton}21SN1`, 'QRCODE', 'SN1'],
  ['a label that begins with its pallet', '0038560123456700001221SN1', 'CODE128', 'SN1'],
  ['a label with a separator', '21SN1|10L1', 'CODE128', 'SN1'],
])('the serial number on a device: %s', (_, label, symbology, expected) => {
  const code = scan(label, symbology);
  expect(code && serialNumberOn(code)).toBe(expected);
});

test('a document type can take GS1 codes as they are', () => {
  const text = `${carton}10AB12177`;
  expect(scan(`]C1${carton}10AB1|2177`, 'EAN128', true)).toEqual({ gtin: text, scannedText: text, symbology: 'EAN128' });
});

test.each(['', '  ', '-1', '|'])('nothing was scanned: "%s"', (text) => {
  expect(scan(text)).toBeUndefined();
});

describe('the day on a label', () => {
  const day = (data: string, identifier = '17') => dayOf({ identifier, data })?.toLocaleDateString('en-CA');

  test('is a calendar day', () => expect(day('260305')).toBe('2026-03-05'));
  test('is the last of the month when only the month is told', () => expect(day('280200')).toBe('2028-02-29'));
  test('is the last of the month when the month is shorter', () => expect(day('260231')).toBe('2026-02-28'));
  test('can have a time behind it', () => expect(day('2603051430', '7003')).toBe('2026-03-05'));
  test('is not in a batch', () => expect(day('260305', '10')).toBeUndefined());
});

test.each([
  ['3856012345670', '3856012345670', true],
  ['3856012345670 ', '03856012345670', true],
  ['0614141000036', '614141000036', true],
  ['614141000036', '00614141000036', true],
  ['12345678905', '012345678905', true],
  ['00000096385074', '96385074', true],
  ['0123', '123', false],
  ['1234', '00001234', false],
  ['00001234', '00000000001234', true],
  ['00000000', '0000000000000', false],
  ['', '', false],
  [null, '123', false],
])('the code %s is scanned with %s: %s', (acCode, scanned, expected) => {
  expect(isSameCode(acCode, scanned)).toBe(expected);
});

test.each([
  ['03850000000017', '3850000000017'],
  ['3850000000017', '03850000000017'],
  ['00000040123455', '0000040123455 000040123455 40123455'],
  ['00001234', '0000000001234 000000001234 00000000001234'],
  ['13850000000014', ''],
  ['0385000', ''],
])('an article with the number %s can also have it as %s', (code, expected) => expect(otherForms(code).join(' ')).toBe(expected));
