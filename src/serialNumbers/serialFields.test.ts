import { describe, expect, test } from 'vitest';
import type { Article } from '../articles/article.ts';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import { applyMask } from '../text/typed.ts';
import {
  composeSerial,
  cutSerial,
  dueDay,
  fieldMask,
  fieldProblem,
  fieldRules,
  fillFromLabels,
  missingFields,
  type SerialField,
  serialFields,
} from './serialFields.ts';

const field = (acName: string, anLen: number, values: Partial<SerialField> = {}) =>
  ({ acName, anLen, acHandling: 'L', ...values }) as SerialField;
const expiry = (gS1FieldFormat: string) => field('Rok', 10, { gS1FieldType: ' DATE ', gS1FieldFormat, gS1Mapping: '15,17' });
const fields = [field('Šarža', 10, { gS1Mapping: '10' }), expiry('dd/MM/yyyy')];

const labels = (...texts: string[]) => texts.map((text) => parseBarcode({ text, symbology: 'EAN128' }) ?? expect.fail(text));

test.each<[string, SerialField[], Record<string, string>, string]>([
  ['texts at the left and at the right', [field('a', 5), field('b', 4, { acHandling: 'R' })], { a: ' AB ', b: '12' }, 'AB     12'],
  ['a text in the middle', [field('a', 5, { acHandling: 'C' }), field('b', 1)], { a: 'AB', b: '|' }, ' AB  |'],
  ['a text that is too long', [field('a', 2), field('b', 2)], { a: 'ABC', b: 'D' }, 'ABCD '],
  ['a field without a place', [field('a', 2, { acHandling: null }), field('b', 2)], { a: 'AB', b: 'CD' }, 'CD'],
  ['a full date', fields, { Šarža: 'L1', Rok: '05/02/2028' }, 'L1        05/02/2028'],
  ['a month without its day', fields, { Šarža: 'L1', Rok: '02/2028' }, 'L1        29/02/2028'],
  ['a month that a mask has broken up', fields, { Šarža: 'L1', Rok: '02/20/28' }, 'L1        29/02/2028'],
  ['a month in another layout', [expiry('yyyy-MM-dd')], { Rok: '2027-02' }, '2027-02-28'],
])('puts together %s', (_, parts, texts, serialNumber) => {
  expect(composeSerial(parts, texts)).toBe(serialNumber);
});

test.each([
  ['05.09.2028', 'dd/MM/yyyy', '##/##/####', '05/09/2028'],
  ['1.2.2028', 'dd/MM/yyyy', '##/##/####', undefined],
  ['05.09.28', 'dd/MM/yyyy', '##/##/####', undefined],
  ['05.09.28', 'dd/MM/yy', '##/##/##', '05/09/28'],
  ['05.09.2028', 'dd/MM/yy', '##/##/##', undefined],
  ['5.2028', 'dd.M.yyyy', undefined, '31.5.2028'],
])('%s typed for %s in the layout %s is %s', (typed, gS1FieldFormat, gS1FieldMask, expected) => {
  const field = { ...expiry(gS1FieldFormat), gS1FieldMask } as SerialField;
  const mask = fieldMask(field);
  const text = [...typed].reduce((before, key) => (mask ? applyMask(before + key, mask) : before + key), '');
  expect(fieldProblem(field, text) ? undefined : composeSerial([field], { Rok: text }).trim()).toBe(expected);
});

test('cuts a serial number into its fields, a short one too', () => {
  expect(cutSerial(fields, 'L1        05/02/2028')).toEqual({ Šarža: 'L1', Rok: '05/02/2028' });
  expect(cutSerial(fields, 'L1')).toEqual({ Šarža: 'L1', Rok: '' });
});

describe('labels fill in', () => {
  test.each<[string, string[], Record<string, string>]>([
    ['all that they tell', ['10L 1 \u001d17280229'], { Šarža: 'L 1', Rok: '29/02/2028' }],
    ['a month by its last day, as when it is typed', ['15280200'], { Rok: '29/02/2028' }],
    ['the same from two labels', ['17280229', '010385601234567010L1'], { Šarža: 'L1', Rok: '29/02/2028' }],
    ['nothing that no field wants', ['21SN7'], {}],
  ])('%s', (_, texts, expected) => {
    expect(fillFromLabels(fields, labels(...texts))).toEqual(expected);
  });

  test('what an earlier one left open', () => {
    const first = fillFromLabels(fields, labels('10L1'));
    expect(missingFields(fields, first)).toEqual([fields[1]]);
    expect(missingFields(fields, fillFromLabels(fields, labels('17280229'), first))).toEqual([]);
  });

  test('no date field with something else', () => {
    expect(fillFromLabels([{ ...expiry('dd/MM/yyyy'), gS1Mapping: '10' }], labels('10L1'))).toEqual({});
  });
});

test.each<[string, SerialField[], string, string | undefined]>([
  ['the day in its field', fields, 'L1        05/02/2028', '2028-02-05'],
  [
    'the day of expiry, not the one before which they are best',
    [
      { ...expiry('yyyy-MM-dd'), gS1Mapping: '15' },
      { ...expiry('dd.MM.yyyy'), acName: 'Do', gS1Mapping: '17' },
    ],
    '2028-01-3105.02.2028',
    '2028-02-05',
  ],
  ['the day as a label writes it', [field('Rok', 6, { gS1Mapping: '15' })], '280200', '2028-02-29'],
  ['nothing when the field is empty', fields, 'L1', undefined],
  ['nothing when only the day of packing is there', [{ ...expiry('yyyy-MM-dd'), gS1Mapping: '13' }], '2028-01-31', undefined],
])('goods are due on %s', (_, parts, serialNumber, expected) => {
  expect(dueDay(parts, serialNumber)?.toLocaleDateString('en-CA')).toBe(expected);
});

test('a date may be entered with or without its day', () => {
  expect(fieldRules({ ...expiry('dd.MM.yyyy'), acRequireEnter: 'T' })).toEqual({ required: true, dates: ['dd.MM.yyyy', 'MM.yyyy'] });
});

test('of two fields with one name the last counts', () => {
  const [first, second] = [field('a', 1), field('a', 2)];
  const article = { acColumnNavigation: { tHeSetItemSntserialNos: [first, null, field('b', 3), second] } } as Article;
  expect(serialFields(article).map(({ anLen }) => anLen)).toEqual([2, 3]);
});
