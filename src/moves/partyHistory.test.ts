import { expect, test } from 'vitest';
import { listOf, startVariables } from '../documents/lists/testing.ts';
import { partyMoves } from './partyHistory.ts';

test.each([
  ['INVOICES', { acReceiver: 'K0012' }],
  ['TMN_DOCUMENTS_DIRECT', { acIssuer: 'K0012' }],
] as const)('opened from %s, the history of a party asks for %j', (functionality, party) => {
  const list = listOf({ functionality, dateFilterType: 'TODAY', filterByAcDept: 'PRO' }, { isHistory: true });
  const asked = { docTypes: ['1000'], sortField: 'AD_DATE', sortDescending: true, ...party };
  expect(startVariables(partyMoves({ docType: '1000', code: 'K0012' }), list)).toEqual(asked);
});
