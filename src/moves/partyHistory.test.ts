import { expect, test, vi } from 'vitest';
import { typeWith } from '../documents/arbitraryFields/testing.ts';
import { listOf, startVariables } from '../documents/lists/testing.ts';
import { open } from '../ui/navigation.tsx';
import type { Move } from './moveCard.ts';
import { partyMoves } from './partyHistory.ts';

vi.mock('../ui/navigation.tsx', async (original) => ({ ...(await original<object>()), open: vi.fn(async () => '2610000000001') }));
vi.mock('../server/useAnswer.ts', () => ({ askForScreen: async () => ({ tHeMoveItem: [{ acIdent: 'VIJ-1' }] }) }));

test.each([
  ['INVOICES', { acReceiver: 'K0012' }],
  ['TMN_DOCUMENTS_DIRECT', { acIssuer: 'K0012' }],
] as const)('opened from %s, the history of a party asks for %j', (functionality, party) => {
  const history = { docType: '1000', code: 'K0012' };
  const list = listOf({ functionality, dateFilterType: 'TODAY', filterByAcDept: 'PRO' }, { isHistory: true, party: history });
  const asked = { docTypes: ['1000'], sortField: 'AD_DATE', sortDescending: true, ...party };
  expect(startVariables(partyMoves(history), list)).toEqual(asked);
});

test('its documents are shown by their own type, and not by the one from which it is opened', async () => {
  const ownField = typeWith(['T_HE_MOVE_LIST_ITEM_REPLACEMENT', { value: '[item.1.acIdent]' }]);
  const receipt = { ...ownField, type: '1000', functionality: 'WAREHOUSE_RECEIPT' } as const;
  const invoices = { ...typeWith(), type: '9000', functionality: 'TMN_DOCUMENTS_DIRECT' } as const;
  const list = listOf(invoices, { isHistory: true }, { documentTypes: [receipt] });
  const move = { acDocType: '1000', acPrsn3: 'K0012', acReceiver: 'SKL', acIssuer: 'K0012' } as Move;
  const { card, lines } = partyMoves({ docType: '1000', code: 'K0012' });
  expect(card(move, list).figures[0]?.label).toBe('supplier');
  expect((await lines(move, list))[0]?.cells[0]?.value).toBe('VIJ-1');
});

test('from one document to another, the user chooses among those of the party', async () => {
  const party = { docType: '1000', code: 'K0012' };
  const list = listOf({ functionality: 'TMN_DOCUMENTS_DIRECT' }, { isHistory: true, party });
  const { fromAcKey } = partyMoves(party).filters(list);
  expect(await fromAcKey.choose?.({} as never)).toEqual({ fromAcKey: '2610000000001' });
  expect(open).toHaveBeenCalledWith('moveList', expect.objectContaining({ party }));
});
