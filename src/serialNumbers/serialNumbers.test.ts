import { describe, expect, test } from 'vitest';
import type { Article } from '../articles/article.ts';
import type { LineSerials, StockSerial } from '../documents/drafts/draftLine.ts';
import { article, draftLine, picked } from '../documents/drafts/testing.ts';
import { parseBarcode } from '../scanning/codes/barcode.ts';
import type { SerialField } from './serialFields.ts';
import {
  addSerial,
  noSerials,
  type SerialRules,
  scanSerial,
  serialRules,
  usedUpElsewhere,
  withoutSerial,
  withPickedSerial,
  withStockSerial,
} from './serialNumbers.ts';

const now = new Date(2026, 2, 5, 10);
const stock = (acSerialNo: string, anStock: number, anReserved = 0) =>
  ({ acSerialNo, anStock, anReserved, acWarehouse: 'ZG' }) as StockSerial;

const rules = (kind: string, values: Partial<SerialRules> = {}): SerialRules => ({
  kind,
  isUnique: kind === 'S',
  direction: 'input',
  quantity: 10,
  decimals: 2,
  stock: [stock('L1', 5, 1), stock('L2        ', 20), stock('L3', 0)],
  ...values,
});

const quantities = ({ serials }: LineSerials) => serials.map(({ serialNumber, quantity }) => [serialNumber, quantity]);

/** Enters serial numbers one after the other and tells what came of the last one. */
function enter(entered: [string, number][], how: SerialRules) {
  let change: ReturnType<typeof addSerial> = { serials: noSerials };
  for (const [serialNumber, quantity] of entered) change = addSerial(change.serials, serialNumber, quantity, how, now);
  const { serials, ...refused } = change;
  return { quantities: quantities(serials), quantityReached: serials.quantityReached, ...refused };
}

const output = { direction: 'output' } as const;

test.each<[string, [string, number][], SerialRules, object]>([
  [
    'a batch twice',
    [
      ['L9', 4],
      ['L9', 6],
    ],
    rules('K'),
    { quantities: [['L9', 10]], quantityReached: true },
  ],
  ['almost all', [['L9', 9.999]], rules('K'), { quantities: [['L9', 10]], quantityReached: true }],
  [
    'of weighed goods exactly what there is',
    [
      ['L8', 1],
      ['L9', 0.26],
    ],
    rules('K', { quantity: 1.257 }),
    {
      quantities: [
        ['L8', 1],
        ['L9', 0.257],
      ],
    },
  ],
  ['one piece, whatever was meant', [['A', 7]], rules('E'), { quantities: [['A', 1]], quantityReached: false }],
  [
    'a piece twice',
    [
      ['A', 1],
      ['A ', 1],
    ],
    rules('S'),
    { quantities: [['A', 1]], refusal: 'serial_number_already_entered' },
  ],
  [
    'a piece that another line has',
    [['A', 1]],
    rules('S', { taken: [picked('A')] }),
    { quantities: [], refusal: 'serial_number_already_entered' },
  ],
  ['nothing', [[' ', 1]], rules('K'), { quantities: [], refusal: 'serial_number_cannot_be_empty' }],
  ['what is in stock, however it is filled up with blanks', [['L2', 3]], rules('K', output), { quantities: [['L2        ', 3]] }],
  ['what is in stock, however its capitals were typed', [['l2', 3]], rules('K', output), { quantities: [['L2        ', 3]] }],
  [
    'of two numbers that differ in capitals the one that was scanned',
    [['l1', 3]],
    rules('K', { ...output, stock: [stock('L1', 5), stock('l1', 5)] }),
    { quantities: [['l1', 3]] },
  ],
  ['what is not in stock', [['L9', 3]], rules('K', output), { quantities: [], refusal: 'serial_number_x_not_available', values: ['L9'] }],
  [
    'more than nobody has reserved',
    [
      ['L1', 3],
      ['L1', 3],
    ],
    rules('K', output),
    { quantities: [['L1', 4]], refusal: 'serial_number_x_not_enough_only_y_scanned_z', values: ['L1', '4,00', '6,00'] },
  ],
  ['what is sold out', [['L3', 1]], rules('K', output), { quantities: [], refusal: expect.anything() }],
  [
    'what comes back of a batch that is sold out',
    [['L3', -4]],
    rules('K', { ...output, quantity: -4 }),
    { quantities: [['L3', -4]], quantityReached: true },
  ],
  ['a piece that comes back', [['L3', 1]], rules('S', { ...output, quantity: -1 }), { quantities: [['L3', -1]], quantityReached: true }],
])('enters %s', (_, entered, how, expected) => {
  expect(enter(entered, how)).toMatchObject(expected);
});

describe('from the stock', () => {
  const [first, second] = [stock('L1', 5, 1), stock('L2', 20)];

  test('a batch is used up when all of it was taken', () => {
    const part = withPickedSerial(noSerials, first, 3, rules('K', output), now);
    expect(part).toMatchObject({ usedSerials: [], serials: [{ stock: first }] });
    const all = withPickedSerial(withPickedSerial(part, second, 6, rules('K', output), now), first, 4, rules('K', output), now);
    expect(all).toMatchObject({ usedSerials: ['L1'], quantityReached: true });
    expect(quantities(all)).toEqual([
      ['L1', 4],
      ['L2', 6],
    ]);
    expect(withPickedSerial(all, first, 0, rules('K', output), now)).toMatchObject({ usedSerials: [], quantityReached: false });
  });

  test('a piece is used up until it is given back', () => {
    const taken = withPickedSerial(noSerials, first, 1, rules('S', output), now);
    expect(taken.usedSerials).toEqual(['L1']);
    expect(withoutSerial(taken, 'L1', rules('S', output))).toEqual(noSerials);
  });
});

describe('a scan', () => {
  const field = (acName: string, gS1Mapping: string) => ({ acName, gS1Mapping, anLen: 3, acHandling: 'L' }) as SerialField;
  const inParts = article({
    acColumnNavigation: { tHeSetItemSntserialNos: [field('Šarža', '10'), field('Broj', '21')] } as Article['acColumnNavigation'],
    tHeSetItemExtItemSubj: [{ acCode: '3850001' }] as Article['tHeSetItemExtItemSubj'],
  });
  const inSizes = article({ acColumnNavigation: { tHeSetItemSntitems: [{ acSerialNo: 'XL' }] } as Article['acColumnNavigation'] });

  function scan(texts: string[], how: SerialRules, serials = noSerials) {
    const sold = how.kind === 'P' ? inSizes : inParts;
    let entry: ReturnType<typeof scanSerial> = { texts: {}, serials };
    for (const text of texts) {
      const { refusal: _, ...before } = entry;
      entry = scanSerial(before, parseBarcode({ text, symbology: 'EAN128' }) ?? expect.fail(text), sold, how, now);
    }
    return entry;
  }

  test.each<[string, string[], SerialRules, [string, number][]]>([
    ['of a batch takes all that is missing', ['10L1\u001d217'], rules('O'), [['L1 7  ', 10]]],
    [
      'of a piece takes one',
      ['10L1\u001d217', '10L1\u001d218'],
      rules('E'),
      [
        ['L1 7  ', 1],
        ['L1 8  ', 1],
      ],
    ],
    ['takes all that comes back of a batch', ['10L1\u001d217'], rules('O', { quantity: -4 }), [['L1 7  ', -4]]],
    ['waits for the other label', ['217'], rules('O'), []],
    ['is completed by the other label', ['217', '10L1'], rules('O'), [['L1 7  ', 10]]],
    ['begins anew after a piece', ['217', '10L1', '10L2'], rules('E'), [['L1 7  ', 1]]],
    [
      'of a plain code takes it as it is',
      ['SN-7', 'SN-8'],
      rules('S'),
      [
        ['SN-7', 1],
        ['SN-8', 1],
      ],
    ],
    ['of a plain code cuts it into the fields', ['L1 7'], rules('O'), [['L1 7  ', 10]]],
    ['of a plain code knows the variants', ['XL'], rules('P'), [['XL', 10]]],
  ])('%s', (_, texts, how, expected) => {
    expect(quantities(scan(texts, how).serials)).toEqual(expected);
  });

  test.each<[string, string, string, string | undefined]>([
    ['a device’s', 'S', '21035WL26498765', '21035WL26498765'],
    ['a device’s that looks like a batch', 'S', '10035WL26498765', '10035WL26498765'],
    ['a device’s on a label with its article', 'S', '010385000123456021035WL', '035WL'],
    ['that of a piece with more fields', 'E', '21035WL26498765', '21035WL26498765'],
    ['the batch of a piece with more fields', 'E', '10035WL26498765', undefined],
    ['a batch', 'K', '21035WL26498765', '035WL26498765'],
  ])('reads %s number (%s) on %s as %s', (_, kind, text, expected) => {
    const fields = [{ acName: 'Broj', gS1Mapping: '21', anLen: 15, acHandling: 'L' } as SerialField];
    const sold = article({ acColumnNavigation: { tHeSetItemSntserialNos: fields } as Article['acColumnNavigation'] });
    const scan = (how: SerialRules) => {
      const code = parseBarcode({ text, symbology: 'CODE128' }) ?? expect.fail();
      return scanSerial({ texts: {}, serials: noSerials }, code, sold, how, now).serials.serials[0]?.serialNumber.trim();
    };
    expect(scan(rules(kind))).toBe(expected);
    // Older ones came in without the beginning that looks like an identifier. So they leave, and so they are counted.
    for (const direction of text.startsWith('21') ? (['output', 'input'] as const) : [])
      expect(scan(rules(kind, { direction, stock: [stock(text.slice(2), 1)] }))).toBe(text.slice(2));
  });

  test.each<[string, string, string | undefined, SerialRules['direction']?]>([
    ['S', '010385000123456021A1', 'A1'],
    ['S', '21A1\u001d10L1', 'A1'],
    ['S', '2115', '2115'],
    ['S', ']C12112345678', '2112345678'],
    ['K', '010385000123456010L1', undefined],
    ['K', '010385000123456010L1', 'L1', 'output'],
    ['K', '10L1\u001d17280228', '10L117280228'],
  ])('reads for an article without fields (%s) %j as %s', (kind, text, expected, direction = 'input') => {
    const code = parseBarcode({ text, symbology: 'DATAMATRIX' }) ?? expect.fail();
    const how = rules(kind, { direction, stock: [stock('15', 1), stock('2112345678', 1), stock('L1', 9)] });
    const { serials } = scanSerial({ texts: {}, serials: noSerials }, code, article(), how, now);
    expect(serials.serials[0]?.serialNumber).toBe(expected);
  });

  test.each([
    ['a piece that leaves finds it, though it doesn’t tell the end of the warranty', '21', [['A2 27 ', 1]]],
    ['a batch finds none of its pieces', '10', []],
  ])('of the label of %s', (_, identifier, expected) => {
    const fields = [field('Oznaka', identifier), field('Ostatak', '')];
    const sold = article({ acColumnNavigation: { tHeSetItemSntserialNos: fields } as Article['acColumnNavigation'] });
    const how = rules('E', { ...output, stock: [stock('A1 26 ', 1), stock('A2 27 ', 1)] });
    const label = parseBarcode({ text: `${identifier}A2`, symbology: 'EAN128' }) ?? expect.fail();
    expect(quantities(scanSerial({ texts: {}, serials: noSerials }, label, sold, how, now).serials)).toEqual(expected);
  });

  test('of a batch that is longer than its field is refused where goods come in, since its end would change the next field', () => {
    const refused = { refusal: 'field_x_takes_at_most_y_characters', values: ['Šarža', '3'], texts: {}, serials: noSerials };
    expect(scan(['10L123'], rules('O'))).toMatchObject(refused);
    expect(scan(['21L123'], rules('O')).texts).toEqual({ Broj: 'L123' });
  });

  test.each([
    [10, 12],
    [-4, -5],
  ])('never takes away from a line of %s that has too many', (quantity, entered) => {
    const how = rules('O', { quantity });
    const { serials } = addSerial(noSerials, 'L9', entered, how, now);
    expect(scan(['10L1\u001d217'], how, serials)).toMatchObject({ serials, refusal: 'serial_numbers_complete' });
  });

  test('is that of the next article where goods came in and none is missing', () => {
    const { serials } = addSerial(noSerials, 'A', 1, rules('S', { quantity: 1 }), now);
    expect(scan(['SN-7'], rules('S', { quantity: 1 }), serials)).toMatchObject({ serials, refusal: 'serial_numbers_complete' });
  });

  test.each<[string, string[], SerialRules, string]>([
    ['that was taken already', ['10L1', '10L1'], rules('O'), 'label_scanned_already'],
    ['that no field wants', ['37100'], rules('O'), 'label_tells_no_serial_number'],
    ["of the article's own code", ['3850001'], rules('S'), 'x_is_no_serial_number_of_the_article'],
    ['of a text longer than the fields', ['L1 7  9'], rules('E'), 'x_is_no_serial_number_of_the_article'],
    ['of a variant that there is not', ['XXL'], rules('P'), 'x_is_no_serial_number_of_the_article'],
  ])('is refused %s', (_, texts, how, refusal) => {
    expect(scan(texts, how)).toMatchObject({ refusal, serials: noSerials });
  });
});

describe('a tap takes from the stock', () => {
  const [batch] = [stock('L1', 5, 1)];
  const tap = (how: SerialRules, ...before: [string, number][]) => {
    let serials = noSerials;
    for (const [serialNumber, quantity] of before) serials = withPickedSerial(serials, stock(serialNumber, 50), quantity, how, now);
    return quantities(withStockSerial(serials, batch, how, now));
  };

  test.each<[string, SerialRules, [string, number][], [string, number][]]>([
    ['all that is missing', rules('K', { quantity: 3 }), [], [['L1', 3]]],
    ['no more than is free', rules('K'), [], [['L1', 4]]],
    ['no more than other lines leave', rules('K', { taken: [picked('L1', { quantity: 3 })] }), [], [['L1', 1]]],
    ['more of the same', rules('O', { quantity: 4 }), [['L1', 1]], [['L1', 4]]],
    ['one piece', rules('S', { quantity: 3 }), [], [['L1', 1]]],
    ['the only piece, in place of the one that was taken', rules('E', { quantity: 1 }), [['L2', 1]], [['L1', 1]]],
    [
      'none in its place that other lines have',
      rules('S', { quantity: 1, taken: [picked('L1', { quantity: 4 })] }),
      [['L2', 1]],
      [['L2', 1]],
    ],
    ['all pieces with one number', rules('E', { quantity: 3 }), [['L1', 1]], [['L1', 3]]],
    ['one piece of those that come back', rules('E', { quantity: -3 }), [['L1', -1]], [['L1', -2]]],
    ['nothing once all is there', rules('K', { quantity: 3 }), [['L2', 3]], [['L2', 3]]],
    ['nothing once there is too much', rules('K', { quantity: 3 }), [['L2', 5]], [['L2', 5]]],
    ['nothing once too much comes back', rules('K', { quantity: -3 }), [['L2', -5]], [['L2', -5]]],
    ['what comes back', rules('K', { quantity: -3 }), [], [['L1', -3]]],
  ])('%s', (_, how, before, expected) => {
    expect(tap({ ...how, direction: 'output' }, ...before)).toEqual(expected);
  });
});

test('a serial number of which other lines leave nothing is not offered', () => {
  const taken = [picked('L1', { quantity: 4, stock: stock('L1', 5, 1) }), picked('L2', { quantity: 4, stock: stock('L2', 20) })];
  expect(usedUpElsewhere(rules('K', { taken }))).toEqual(['L1']);
});

test.each([
  ['WAREHOUSE_RECEIPT', null, 'input'],
  ['INVENTORY', null, 'input'],
  ['DELIVERY_NOTES', null, 'output'],
  ['WAREHOUSE_RECEIPT', false, 'output'],
  ['DELIVERY_NOTES', true, 'input'],
] as const)('the serial numbers of %s, told otherwise: %s, are %s', (functionality, serialNumberDirectionIsInput, direction) => {
  expect(serialRules(draftLine(article()), { functionality, serialNumberDirectionIsInput, quantityDecimalPlaces: 0 })).toMatchObject({
    direction,
  });
});

test.each([
  ['21,17', 'WAREHOUSE_RECEIPT', 'serial_number_already_entered'],
  ['10,17', 'WAREHOUSE_RECEIPT', undefined],
  ['21,17', 'DELIVERY_NOTES', undefined],
] as const)('a piece whose number is made of %s comes twice in %s: %s', (gS1Mapping, functionality, refusal) => {
  const fields = [{ acName: 'Broj', gS1Mapping } as SerialField];
  const generator = article({ acSerialNo: 'E', acColumnNavigation: { tHeSetItemSntserialNos: fields } as Article['acColumnNavigation'] });
  const how = serialRules(draftLine(generator), { functionality, serialNumberDirectionIsInput: null, quantityDecimalPlaces: 0 });
  const twice: [string, number][] = [
    ['AG-1', 1],
    ['AG-1', 1],
  ];
  expect(enter(twice, { ...how, stock: [stock('AG-1', 2)] }).refusal).toBe(refusal);
});
