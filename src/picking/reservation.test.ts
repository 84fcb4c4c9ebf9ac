import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo, loseAnswer } from '../server/testing.ts';
import type { DocumentType } from '../session/user.ts';
import { memory } from '../storage/small/memory.ts';
import { release, reserve } from './reservation.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: async () => {}, confirm: async () => true }));

test('an order is free for others though the answer got lost', async () => {
  const company = testCompany();
  connectTo(company);
  const order = { acKey: '2601000000001', from: { functionality: 'ORDERS' } as DocumentType };
  const signIn = async (userName: string) => void memory.set('auth_token', await tokenOf(company, userName));
  await signIn('demo');
  expect(await reserve(order)).toBe(true);
  loseAnswer('UnreserveDocument');
  await release(order);
  await signIn('skladiste');
  expect(await reserve(order)).toBe(true);
});
