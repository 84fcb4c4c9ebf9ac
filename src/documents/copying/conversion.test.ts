import { expect, test } from 'vitest';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { linesFromOrder, moveFromOrder, moveToOrder, orderFromMove, orderToMove } from './conversion.ts';

type Move = Parameters<typeof moveToOrder>[0][number];
type Order = Parameters<typeof orderToMove>[0][number];

const move = (values: Partial<Move>) => ({ acReceiver: 'MARINA', acPrsn3: 'MARINA', ...values }) as Move;
const order = (values: Partial<Order>) =>
  ({ acKey: '260100', acConsignee: 'MARINA', acReceiver: 'MARINA', acDelivery: 'K', ...values }) as Order;
const type = (values: Partial<DocumentType> = {}) => values as DocumentType;
const pair = (values: Partial<DocumentTypePair>) => values as DocumentTypePair;

test.each<[string, Move[], DocumentType, DocumentType, object]>([
  [
    'one third person for different receivers',
    [move({ acPrsn3: 'GRUPA' }), move({ acReceiver: 'HOTEL', acPrsn3: 'GRUPA ' })],
    type(),
    type(),
    { customer: 'MARINA', warehouse: undefined },
  ],
  ['different persons', [move({}), move({ acReceiver: 'HOTEL', acPrsn3: null })], type(), type(), { refusal: 'error_differentReceivers' }],
  ['no moves', [], type(), type(), { refusal: 'error_noOrders' }],
  [
    'goods that went to an own warehouse',
    [move({ acReceiverForWarehouse: { acSubject: 'SKL2', acWarehouse: 'T', acName2: null } })],
    type({ acIssuer: 'SKL3' }),
    type({ acIssuer: ' ', warehouseName: 'SKL4' }),
    { customer: 'MARINA', warehouse: 'SKL2' },
  ],
  [
    'goods that went to a customer',
    [move({ acReceiverForWarehouse: { acSubject: 'HOTEL', acWarehouse: 'F', acName2: null } })],
    type({ acIssuer: 'SKL3' }),
    type(),
    { customer: 'MARINA', warehouse: 'SKL3' },
  ],
])('an order from goods moves: %s', (_, moves, from, to, beginning) => expect(moveToOrder(moves, from, to)).toEqual(beginning));

const fromWarehouse = order({ acWarehouse: 'SKL1', acReceiver: 'SKL1' });

test.each<[string, Order[], Partial<DocumentType>, Partial<DocumentTypePair>, object]>([
  ['the warehouse of the order comes before that of the type', [fromWarehouse], { warehouseName: 'SKL4' }, {}, { warehouse: 'SKL1' }],
  ['unless the type issues from a certain one', [fromWarehouse], { acIssuer: 'SKL5' }, {}, { warehouse: 'SKL5' }],
  [
    'unless the order decides',
    [fromWarehouse],
    { acIssuer: 'SKL5', orderAcWarehouseIsCopiedToMoveAcIssuer: true },
    {},
    { warehouse: 'SKL1' },
  ],
  [
    'the goods go to the order’s warehouse',
    [order({ acWarehouse: 'SKL1' })],
    { orderAcWarehouseIsCopiedToMoveAcReceiver: true },
    {},
    { customer: 'SKL1' },
  ],
  [
    'which must then be every order’s receiver',
    [order({ acWarehouse: 'SKL1' }), order({ acConsignee: 'HOTEL' })],
    { orderAcWarehouseIsCopiedToMoveAcReceiver: true },
    {},
    { refusal: 'error_differentReceivers' },
  ],
  ['no orders', [], {}, {}, { refusal: 'error_noOrders' }],
  [
    'pallets need a label for some',
    [order({})],
    { subjectFieldForSSCCRequirementCheck: 'acFieldSa' },
    {},
    { ssccRequirementCustomer: 'MARINA' },
  ],
  [
    'an order without delivery',
    [order({}), order({ acKey: '260101', acDelivery: ' ' })],
    {},
    { deliveryIsRequired: true },
    { refusal: 'error_deliveryRequired_x', values: ['260101'] },
  ],
])('a goods move from orders: %s', (_, orders, to, by, beginning) => {
  expect(orderToMove(orders, type(), type(to), pair(by))).toMatchObject(beginning);
});

test('the company’s own fields keep their place, and references are copied where the type wants them', () => {
  const paid = { acName: 'Kartica', acPayMethod: 'K', acFiscalGroup: 'K', acPaymentType: 'K' };
  const source = move({
    acFieldSF: 'six',
    anFieldNB: 2,
    adFieldDd: '2026-03-01',
    acDoc1: 'A',
    acDoc2: 'B',
    adDateDoc1: '2026-03-02',
    acPayMethodNavigation: paid,
  });
  const copied = orderFromMove(source, type({ type: '0100', transferAdDateDoc1WhenCopying: true }));
  expect(copied).toMatchObject({
    acDocType: '0100',
    acFieldSf: 'six',
    anFieldNb: 2,
    adFieldDd: '2026-03-01',
    adDateDoc1: '2026-03-02',
    acPayMethodNavigation: paid,
  });
  expect(copied.acDoc1 ?? copied.acDoc2).toBeUndefined();
  expect(moveFromOrder(copied as Order, type())).toMatchObject({ acFieldSF: 'six', anFieldNB: 2, adFieldDd: '2026-03-01' });
  expect(orderFromMove(source, type({ transferAcDoc1WhenCopying: true }))).toMatchObject({ acDoc1: 'A', acDoc2: 'B' });
});

const lines = [
  { anNo: 1, anQty: 24, anPackQty: 2, anQtyDispDoc: 12 },
  { anNo: 2, anQty: 0.3, anPackQty: 0, anQtyDispDoc: 0.1 + 0.2 },
  { anNo: 3, anQty: 6, anPackQty: 1, anQtyDispDoc: 0 },
  { anNo: 4, anQty: -3, anPackQty: 0, anQtyDispDoc: -1 },
  { anNo: 5, anQty: -3, anPackQty: 0, anQtyDispDoc: -3 },
];

/** Pieces and packages. */
type Taken = [number, number][];

test.each<[string, boolean, number | null, Taken]>([
  [
    'all of it',
    false,
    null,
    [
      [24, 2],
      [0.3, 0],
      [6, 1],
      [-3, 0],
      [-3, 0],
    ],
  ],
  [
    'what is left',
    true,
    null,
    [
      [12, 1],
      [6, 1],
      [-2, 0],
    ],
  ],
  [
    'a dozen of each that is left',
    true,
    12,
    [
      [12, 1],
      [12, 2],
      [-12, 0],
    ],
  ],
])('from an order %s is taken over', (_, copyOnlyLeftOverQuantity, defaultQuantity, quantities) => {
  const taken = linesFromOrder(lines, pair({ defaultQuantity }), { copyOnlyLeftOverQuantity });
  expect(taken.map(({ anQty, anPackQty }) => [anQty, anPackQty])).toEqual(quantities);
});
