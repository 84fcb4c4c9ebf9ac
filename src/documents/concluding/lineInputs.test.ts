import { expect, test } from 'vitest';
import type { Article } from '../../articles/article.ts';
import type { DocumentTypePair } from '../../session/user.ts';
import type { DraftLine } from '../drafts/draftLine.ts';
import { article, draftLine, picked, withSerials } from '../drafts/testing.ts';
import { lineFromAnotherInput, lineInput } from './lineInputs.ts';

const now = new Date('2026-07-05T09:30:00Z');
const source = (acKey: string) => [{ acKey, anNo: 1 }];

const screws: DraftLine = {
  ...draftLine(article({ acIdent: 'VIJAK-8  ', acSerialNo: 'S' }), {
    quantity: 2,
    note: null,
    originPantheonAnNo: 4,
    originPantheonDetails: source('own'),
    scans: [{ scanContent: '385', scanDate: '2026-07-05T11:00:00.000' }],
  }),
  serials: {
    serials: [
      {
        serialNumber: 'A-1',
        quantity: 1,
        createdAt: '2026-07-05T11:00:00.000',
        stock: { adDateDue: '2027-01-31T00:00:00+01:00' } as never,
        relatedPallet: { shortCode: 'Z1K', ssccCode: '385', createdAt: '2026-07-05T11:00:00.000' },
      },
      { serialNumber: 'A-2', quantity: 1, createdAt: '2026-07-05T11:00:00.000' },
    ],
    usedSerials: [],
    quantityReached: true,
  },
};

const scans = [{ scanContent: '385', scanDate: '2026-07-05T09:00:00.000Z' }];

test('a line without a source document sends what was entered', () => {
  expect(lineInput(screws)).toEqual({
    quantity: 2,
    rebate1: 0,
    rebate2: 0,
    rebate3: 0,
    pantheonAcIdent: 'VIJAK-8  ',
    note: '',
    price: 0,
    packQuantity: 0,
    scans,
  });
});

test('a line made from another document sends its source and its serial numbers too', () => {
  expect(lineFromAnotherInput(screws, [], undefined, now)).toEqual({
    ...lineInput(screws),
    originPantheonAnNo: 4,
    originPantheonDetails: source('own'),
    serialNumbers: [
      {
        serialNumber: 'A-1',
        quantity: 1,
        type: 'S',
        dateDue: '2027-01-31T00:00:00+01:00',
        pallet: { shortCode: 'Z1K', sSCCCode: '385', createdAt: '2026-07-05T11:00:00.000+02:00' },
      },
      { serialNumber: 'A-2', quantity: 1, type: 'S', dateDue: '2026-07-05T11:30:00.000+02:00' },
    ],
  });
});

test('a line that has fewer pieces by now than serial numbers leaves their choice to the ERP', () => {
  const shortened = { ...screws, entered: { ...screws.entered, quantity: 1 } };
  expect(lineFromAnotherInput(shortened, [], undefined, now).serialNumbers).toBeUndefined();
});

test.each([40, -40])('a line of one batch that has become %i still names the batch, for so much', (quantity) => {
  const batch = { serialNumber: 'LOT9', quantity: quantity * 1.2, createdAt: '' };
  const serials = { serials: [batch], usedSerials: [], quantityReached: false };
  const line = { ...screws, entered: { ...screws.entered, quantity }, serials };
  expect(lineFromAnotherInput(line, [], undefined, now).serialNumbers).toMatchObject([{ serialNumber: 'LOT9', quantity }]);
});

test('a batch that comes in is due on the day that its number tells', () => {
  const field = { acName: 'Rok', anLen: 10, gS1Mapping: '15,17', gS1FieldType: 'date', gS1FieldFormat: 'dd/MM/yyyy' };
  const acColumnNavigation = { tHeSetItemSntserialNos: [field] } as Article['acColumnNavigation'];
  const flour = withSerials(draftLine(article({ acSerialNo: 'O', acColumnNavigation }), { quantity: 1 }), picked('28/02/2028'));
  expect(lineFromAnotherInput(flour, [], undefined, now).serialNumbers).toMatchObject([{ dateDue: '2028-02-27T23:00:00.000Z' }]);
});

const shadow = (acIdent: string, acKey?: string) =>
  draftLine(article({ acIdent }), { originPantheonDetails: acKey ? source(acKey) : undefined }, -1);

test.each<[string, boolean, DraftLine[], string]>([
  ['lines are added up and one was expected', true, [shadow('MATICA', 'other'), shadow(' VIJAK-8', 'expected')], 'expected'],
  ['the expected line names no source', true, [shadow('VIJAK-8')], 'own'],
  ['lines are not added up', false, [shadow('VIJAK-8', 'expected')], 'own'],
])('when %s', (_, accumulate, shadows, acKey) => {
  const pair = { accumulateQuantityOnDocumentWhenMultipleSourceDocuments: accumulate } as DocumentTypePair;
  expect(lineFromAnotherInput(screws, shadows, pair, now).originPantheonDetails).toEqual(source(acKey));
});
