import { expect, test } from 'vitest';
import { listOf, startVariables } from '../documents/lists/testing.ts';
import type { DocumentType } from '../session/user.ts';
import type { Move } from './moveCard.ts';
import { partyMoves } from './partyHistory.ts';

test.each([
  ['INVOICES', { acReceiver: 'K0012' }],
  ['TMN_DOCUMENTS_DIRECT', { acIssuer: 'K0012' }],
] as const)('opened from %s, the history of a party asks for %j', (functionality, party) => {
  const history = { docType: '1000', code: 'K0012' };
  const list = listOf({ functionality, dateFilterType: 'TODAY', filterByAcDept: 'PRO' }, { isHistory: true, party: history });
  const asked = { docTypes: ['1000'], sortField: 'AD_DATE', sortDescending: true, ...party };
  expect(startVariables(partyMoves(history), list)).toEqual(asked);
});

test('its documents are shown by their own type, and not by the one from which it is opened', () => {
  const receipt = { type: '1000', functionality: 'WAREHOUSE_RECEIPT' } as DocumentType;
  const list = listOf({ type: '9000', functionality: 'TMN_DOCUMENTS_DIRECT' }, { isHistory: true }, { documentTypes: [receipt] });
  const move = { acDocType: '1000', acPrsn3: 'K0012', acReceiver: 'SKL', acIssuer: 'K0012' } as Move;
  expect(partyMoves({ docType: '1000', code: 'K0012' }).card(move, list).figures[0]?.label).toBe('supplier');
});
