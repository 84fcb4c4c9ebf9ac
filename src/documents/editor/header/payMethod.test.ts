import { expect, test, vi } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import type { Draft } from '../../drafts/draft.ts';
import { presetPayMethod } from './payMethod.ts';

vi.mock('../../../customers/methods.ts', () => ({
  payMethods: async () => [
    { acPayMethod: '1 ', acName: 'Gotovina', acFiscalGroup: 'G' },
    { acPayMethod: '6', acName: 'Predujam', acFiscalGroup: null },
  ],
}));

const bill = { mustFiscalize: true, showPaymentMethod: true };
const withCash = { defaultPaymentMethod: '1' };
const prepaid = { acPayMethod: '6', acPayMethodName: 'Predujam' };
const taken = { acPayMethod: undefined, acPayMethodName: undefined };
const cash = { acPayMethod: '1 ', acPayMethodName: 'Gotovina', acPayMethodFiscalGroup: 'G' };

test.each<[string, Partial<Draft>, Partial<DocumentType>, Partial<Draft> | undefined]>([
  ['a bill begins with the way of its type', {}, { ...bill, ...withCash }, cash],
  ['so does one whose user can’t choose', {}, { mustFiscalize: true, ...withCash }, cash],
  ['also where users couldn’t choose it', {}, { ...bill, defaultPaymentMethod: '6' }, prepaid],
  ['without one, the user chooses', {}, bill, undefined],
  ['what was chosen stays', cash, { ...bill, defaultPaymentMethod: '2' }, undefined],
  ['an order’s way that bills don’t have is chosen anew', prepaid, bill, taken],
  ['or becomes that of the type', prepaid, { ...bill, ...withCash }, cash],
  ['a delivery note keeps it', prepaid, { showPaymentMethod: true }, undefined],
  ['a cancelled bill is paid back as it was paid', { ...prepaid, negateValues: true }, { ...bill, ...withCash }, undefined],
])('%s', async (_, draft, type, preset) => {
  const found = await presetPayMethod({ items: [], ...draft }, type as DocumentType);
  expect(found).toEqual(preset && expect.objectContaining(preset));
});
