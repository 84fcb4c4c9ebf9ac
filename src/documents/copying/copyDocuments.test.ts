import { expect, test } from 'vitest';
import type { DocumentTypePair } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import { isInactiveSource } from '../drafts/shadowLines.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { draftTotals } from '../prices/totals.ts';
import { linesFromWoex, type SourceLine } from './conversion.ts';
import { type SourceDocument, withCopies } from './copyDocuments.ts';

const line = (acKey: string, acIdent: string, values: Partial<SourceLine> = {}): SourceLine => ({
  acKey,
  anNo: 1,
  acIdent,
  acName: 'Vijak',
  acNote: 'hitno',
  acUm: 'KOM',
  anQty: 2,
  anPackQty: 1,
  anPrice: 9,
  anRebate1: 10,
  anRebate2: 5,
  anRebate3: 0,
  acIdentNavigation: { ...article({ acIdent, anRtPrice: 12, anWsprice: 11 }), tHeStock: [] },
  ...values,
});
const inactive = { acIdentNavigation: { ...article({ acActive: 'F' }), tHeStock: [] } };

const move = (acKey: string, lines: SourceLine[], header: object = {}): SourceDocument => ({
  kind: 'Move',
  header: { acKey, ...header },
  lines,
});
const pair = (values: Partial<DocumentTypePair>) => values as DocumentTypePair;
const type = { type: '3000' };
const empty: Draft = { items: [] };

const summary = ({ items, shadowItems = [] }: Draft) =>
  [...items, ...shadowItems].map(({ number, article: sold, entered: { quantity, packQuantity } }) => [
    number,
    sold?.acIdent,
    quantity,
    packQuantity,
  ]);

test('a copied line keeps what was agreed for it, and where it comes from', () => {
  const [copied] = withCopies(empty, [move('26300', [line('26300', 'VIJAK-8')])], { type }).items;
  expect(copied?.entered).toEqual({
    originPantheonAnNo: 1,
    originPantheonDetails: [{ acKey: '26300', anNo: 1 }],
    pantheonAcIdent: 'VIJAK-8',
    note: 'hitno',
    quantity: 2,
    packQuantity: 1,
    price: 9,
    rebate1: 10,
    rebate2: 5,
    rebate3: 0,
    scans: [],
  });
  expect(copied?.article).toMatchObject({ acIdent: 'VIJAK-8', acName: 'Vijak', acNote: 'hitno', anRtPrice: 9, anWsprice: 9, tHeStock: [] });
});

test('a deduction is taken back as what it was', () => {
  const lines = [line('26300', 'VIJAK-8', { anQty: 1, anPrice: 50, anRebate1: 0, anRebate2: 0 })];
  const deduction = line('26300', 'POPUST', { anQty: 1, anPrice: -12.5, anRebate1: 0, anRebate2: 0 });
  const copied = withCopies(empty, [move('26300', [...lines, deduction])], { type, negateValues: true });
  const settings = { isRetail: true, adminForceAcPriceRate: null, adminDefaultAcPriceRate: null };
  expect(draftTotals(copied, settings).forPayTotal).toBe(-37.5);
});

test('what was given away is taken back for nothing', () => {
  const shelf = [{ anRtprice: 12, anSalePrice: 15 }] as never;
  const gift = line('26300', 'VIJAK-8', {
    anPrice: 0,
    acIdentNavigation: { ...article({ anRtPrice: 12, anWsprice2: 11, anSalePrice: 15 }), tHeStock: [], tHeSetItemPriceForWrh: shelf },
  });
  const copied = withCopies(empty, [move('26300', [gift])], { type, negateValues: true });
  const totals = [true, false].map(
    (isRetail) => draftTotals(copied, { isRetail, adminForceAcPriceRate: '3', adminDefaultAcPriceRate: null }).forPayTotal,
  );
  expect(totals).toEqual([0, 0]);
});

test('the article of an order keeps its own prices', () => {
  const order: SourceDocument = { kind: 'Order', header: { acKey: '26010' }, lines: [line('26010', 'VIJAK-8')] };
  expect(withCopies(empty, [order], { type }).items[0]?.article).toMatchObject({ anRtPrice: 12, anWsprice: 11 });
});

const two = [
  move('A', [line('A', 'VIJAK-8', { anQty: 0.1 }), line('A', 'STARO', inactive)]),
  move('B', [line('B', 'VIJAK-8 ', { anQty: 0.2 }), line('B', 'MATICA')]),
];

test.each<[string, Partial<DocumentTypePair>, unknown[]]>([
  [
    'line by line',
    {},
    [
      [0, 'VIJAK-8', 0.1, 1],
      [1, 'VIJAK-8 ', 0.2, 1],
      [2, 'MATICA', 2, 1],
      [-1, 'STARO', 2, 1],
    ],
  ],
  [
    'added up by article',
    { accumulateQuantityOnDocumentWhenMultipleSourceDocuments: true },
    [
      [0, 'VIJAK-8', 0.3, 2],
      [2, 'MATICA', 2, 1],
      [-1, 'STARO', 2, 1],
    ],
  ],
  [
    'as what is expected',
    { copyingFromAnotherIsAShadowCopy: true },
    [
      [-1, 'VIJAK-8', 0.1, 1],
      [-2, 'STARO', 2, 1],
      [-3, 'VIJAK-8 ', 0.2, 1],
      [-4, 'MATICA', 2, 1],
    ],
  ],
])('two documents are copied %s', (_, values, lines) => {
  const copied = withCopies(empty, two, { type, pair: pair(values) });
  expect(summary(copied)).toEqual(lines);
  expect(copied.shadowItems?.filter(isInactiveSource).map(({ article: sold }) => sold?.acIdent)).toEqual(['STARO']);
});

test('lines that cost something else are not added up; expected ones are', () => {
  const prices = [line('A', 'VIJAK-8', { anQty: 1, anPrice: 0 }), line('A', 'VIJAK-8', { anQty: 9, anPrice: 10 })];
  const less = line('B', 'VIJAK-8', { anQty: 2, anPrice: 10, anRebate2: 7 });
  const sources = [move('A', prices), move('B', [...prices, less])];
  const copied = (values: Partial<DocumentTypePair>) =>
    withCopies(empty, sources, { type, pair: pair({ accumulateQuantityOnDocumentWhenMultipleSourceDocuments: true, ...values }) });
  expect(copied({}).items.map(({ entered: { quantity, price, rebate2 } }) => [quantity, price, rebate2])).toEqual([
    [2, 0, 5],
    [18, 10, 5],
    [2, 10, 7],
  ]);
  expect(summary(copied({ copyingFromAnotherIsAShadowCopy: true }))).toEqual([[-1, 'VIJAK-8', 22, 5]]);
});

test('a line added up knows all that it comes from', () => {
  const accumulate = pair({ accumulateQuantityOnDocumentWhenMultipleSourceDocuments: true });
  const [first] = withCopies(empty, two, { type, pair: accumulate }).items;
  expect(first?.entered.originPantheonDetails).toEqual([
    { acKey: 'A', anNo: 1 },
    { acKey: 'B', anNo: 1 },
  ]);
});

test('a document that takes goods back has their quantities with a minus', () => {
  const lines = [line('A', 'VIJAK-8', { anQty: 4, anPackQty: 0 })];
  expect(summary(withCopies(empty, [move('A', lines)], { type, negateValues: true }))).toEqual([[0, 'VIJAK-8', -4, 0]]);
});

test.each([
  ['takes back', { ...empty }, { negateValues: true }, -1],
  ['takes the place of', { ...empty, updateExisting: true }, {}, 1],
])('a document that %s another has all of it: each piece, and what isn’t sold any more', (_, draft, how, sign) => {
  const serials = ['SN-1', 'SN-2'].map((acSerialNo) => ({ acSerialNo, anQty: 1 }));
  const lines = [line('A', 'BUŠILICA', { tHeMoveItemSerialNo: serials }), line('A', 'STARO', inactive)];
  const { items, shadowItems } = withCopies(draft, [move('A', lines)], { type, ...how });
  expect(items.map(({ serials }) => serials?.serials.map(({ serialNumber, quantity }) => [serialNumber, quantity]))).toEqual([
    [
      ['SN-1', sign],
      ['SN-2', sign],
    ],
    undefined,
  ]);
  expect(items[0]?.serials?.quantityReached).toBe(true);
  expect(shadowItems).toEqual([]);
});

test('what is copied into a draft with lines gets numbers of its own', () => {
  const draft = { items: [draftLine(article(), {}, 3)], shadowItems: [draftLine(article(), {}, -2)] };
  expect(summary(withCopies(draft, two.slice(0, 1), { type })).map(([number]) => number)).toEqual([3, 4, -2, -3]);
});

test('the last header counts, and all keys are kept', () => {
  const paid = { acPayMethod: 'K', acName: 'Kartica', acFiscalGroup: 'K', acPaymentType: 'K' };
  const first = { acNote: 'prva', acDoc1: 'N-1', acPayMethod: 'K', acPayMethodNavigation: paid };
  const last = { acNote: 'druga', adDateDoc1: '2026-03-01T23:30:00Z', acPayMethod: 'K', acPayMethodNavigation: paid };
  expect(withCopies(empty, [move('A', [], first), move('B', [], last)], { type })).toMatchObject({
    docType: '3000',
    note: 'druga',
    acDoc1: undefined,
    adDateDoc1: '2026-03-02T00:30:00.000',
    fromDocAcKey: 'B',
    fromDocAcKeys: ['A', 'B'],
    acPayMethod: 'K',
    acPayMethodName: 'Kartica',
    acPayMethodFiscalGroup: 'K',
    acPayMethodPaymentType: 'K',
  });
});

test('a production order brings its product, and its materials without rebates', () => {
  const { acIdentNavigation } = line('W', 'DASKA');
  const material = { acKey: 'W', anNo: 1, acIdent: 'DASKA', acNote: null, acUm: 'KOM', anQty: 3, anPrice: 9, acIdentNavigation };
  const lines = linesFromWoex([material as never]);
  const header = { acKey: 'W', acNote: null, anPlanQty: 10, anProducedQty: 4, acIdentNavigation: article({ acIdent: 'STOL' }) };
  const copied = withCopies({ ...empty, acDoc1: 'N-1' }, [{ kind: 'Woex', header: header as never, lines }], { type });
  expect(copied).toMatchObject({ acDoc1: 'N-1', woexItemPlannedQuantity: 10, woexItemProducedQuantity: 4, woexIdent: { acIdent: 'STOL' } });
  expect(copied.items[0]?.entered).toMatchObject({ quantity: 3, packQuantity: 0, rebate1: 0, price: 9 });
});

test.each([
  [false, [2, 0, 5]],
  [true, [2, 0, 0]],
])(
  'what is planned counts for each production order on which nobody has worked, unless they are taken back (%s)',
  (negateValues, taken) => {
    const lines = [
      { acKey: 'W', anQty: 2, anPlanQty: 3 },
      { acKey: 'W', anQty: 0, anPlanQty: 4 },
      { acKey: 'X', anQty: 0, anPlanQty: 5 },
    ];
    expect(linesFromWoex(lines as never[], { negateValues }).map(({ anQty }) => anQty)).toEqual(taken);
  },
);
