import { expect, test } from 'vitest';
import { listOf, startVariables } from '../documents/lists/testing.ts';
import type { DocumentType, DocumentTypePair, User } from '../session/user.ts';
import { filtersLikeMove, type MoveFilters } from './moveFilters.ts';
import { moves } from './moves.ts';

const invoice = { type: '3000', functionality: 'INVOICES' } as const;
const receipt = { type: '1000', functionality: 'WAREHOUSE_RECEIPT' } as const;
const ivan = { pantheonUser: { pantheonAnUserId: 7, pantheonAcUserId: 'IVAN', pantheonAcDelivery: 'KOMBI' } } as User;
const usual = { docTypes: ['3000'], acKeyIn: [], filterByCurrentUserIdIsAnSigner1: false, sortField: 'AC_KEY', sortDescending: true };
const subject = (acSubject: string) => ({ acSubject });
const pair = (rules: Partial<DocumentTypePair>) => rules as DocumentTypePair;

interface Case {
  settings?: Partial<DocumentType>;
  input?: Parameters<typeof listOf>[1];
  user?: Partial<User>;
  chosen?: Partial<MoveFilters>;
  asks: object;
}

const limiting = {
  filterByAcDelivery: true,
  filterByAcDept: 'PRO',
  filterByAcDeptOut: 'SKL',
  filterByAcVerifiedPrices: 'T',
  filterByAcVerifyStatus: 'P',
  filterMovesByThisAcIssuer: 'SKL-ZG',
  filterMovesByThisAcReceiver: 'SKL-ST',
  showOnlyDocumentsWhereAnClerkIsOnReceiverOrIssuer: true,
};
const limited = {
  acDelivery: 'KOMBI',
  acDept: 'PRO',
  acDeptOut: 'SKL',
  acVerifiedPrices: 'T',
  acVerifyStatus: 'P',
  filterMovesByThisAcIssuer: 'SKL-ZG',
  filterMovesByThisAcReceiver: 'SKL-ST',
  showOnlyDocumentsWhereAnClerkIsOnReceiverOrIssuer: true,
};
const ignoringAll = { historyViewIgnoredFilters: ['showAllDocumentsNotOnlyAnUserIns', ...Object.keys(limiting)].join(',') };

test.each<[string, Case]>([
  ['what they entered themselves', { asks: { anUserIns: 7 } }],
  ["everybody's documents, where the type shows them", { settings: { showAllDocumentsNotOnlyAnUserIns: true }, asks: {} }],
  ['what the settings limit', { settings: limiting, asks: { anUserIns: 7, ...limited } }],
  ['what a history leaves of the limits', { settings: { ...limiting, ...ignoringAll }, input: { isHistory: true }, asks: {} }],
  ['all limits outside of a history', { settings: { ...limiting, ...ignoringAll }, asks: { anUserIns: 7, ...limited } }],
  [
    'another department in place of the one that is set',
    { settings: { filterByAcDept: 'PRO' }, chosen: { acDept: subject('UPR') }, asks: { anUserIns: 7, acDept: 'UPR' } },
  ],
  [
    'only some documents, from the first to the last',
    {
      settings: { dateFilterType: 'TODAY' },
      input: { acKeys: ['2630000000001'] },
      asks: { anUserIns: 7, docTypes: undefined, acKeyIn: ['2630000000001'], sortDescending: false },
    },
  ],
  [
    'what they are the first to sign',
    { settings: { filterByCurrentUserIdIsAnSigner1: true }, asks: { anUserIns: 7, filterByCurrentUserIdIsAnSigner1: true } },
  ],
  [
    'by the settings of the type that is to be made',
    {
      settings: { showAllDocumentsNotOnlyAnUserIns: true, filterByAcDept: 'PRO' },
      input: { to: { ...receipt, filterByAcDept: 'SKL' } as DocumentType },
      asks: { anUserIns: 7, acDept: 'SKL' },
    },
  ],
  [
    'what is meant for them, when the pair wants it so',
    {
      input: { pair: pair({ filterByUserOnAcReceiver: true, filterByUserOnAcIssuer: true }) },
      asks: { anUserIns: 7, acReceiver: 'IVAN', acIssuer: 'IVAN' },
    },
  ],
  [
    'nothing that is meant for others, when the ERP does not know them',
    { input: { pair: pair({ filterByUserOnAcReceiver: true }) }, user: {}, asks: { anUserIns: 0, acReceiver: ' - ' } },
  ],
  ["a customer's documents", { input: { receiver: subject('K0012') }, asks: { anUserIns: 7, acReceiver: 'K0012' } }],
  [
    "a supplier's documents",
    { settings: receipt, input: { receiver: subject('D0001') }, asks: { docTypes: ['1000'], anUserIns: 7, acIssuer: 'D0001' } },
  ],
  [
    'in the order that the settings say',
    {
      settings: { defaultMoveDocumentSortField: 'AD_DATE', defaultMoveDocumentSortAscending: true },
      asks: { anUserIns: 7, sortField: 'AD_DATE', sortDescending: false },
    },
  ],
])('the user sees %s', (_, { settings, input, user = ivan, chosen, asks }) => {
  expect(startVariables(moves, listOf({ ...invoice, ...settings }, input, user), chosen)).toEqual({ ...usual, ...asks });
});

test('whoever checks a document sees only those that can be taken with it', () => {
  const move = { acPrsn3: 'K0012', acDept: 'PRO', acDeptOut: 'SKL' };
  expect(filtersLikeMove(move, listOf(invoice))).toEqual({ acPrsn3: subject('K0012') });
  expect(filtersLikeMove(undefined, listOf(invoice))).toEqual({ acPrsn3: undefined });
  expect(filtersLikeMove(move, listOf({ ...invoice, showDepartmentAsReceiver: true }))).toEqual({ acDept: subject('PRO') });
});
