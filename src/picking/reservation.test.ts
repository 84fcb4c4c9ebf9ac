import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { connectTo, loseAnswer } from '../server/testing.ts';
import type { DocumentType } from '../session/user.ts';
import { memory } from '../storage/small/memory.ts';
import { release, reserve } from './reservation.ts';

vi.mock('../ui/dialogs/messages.tsx', () => ({ showError: async () => {}, confirm: async () => true }));

function orderToPick() {
  const company = testCompany();
  return {
    asked: connectTo(company),
    order: { acKey: '2601000000001', from: { functionality: 'ORDERS' } as DocumentType },
    signIn: async (userName: string) => void memory.set('auth_token', await tokenOf(company, userName)),
  };
}

test('an order is free for others though the answer got lost', async () => {
  const { order, signIn } = orderToPick();
  await signIn('demo');
  expect(await reserve(order)).toBe(true);
  loseAnswer('UnreserveDocument');
  await release(order);
  await signIn('skladiste');
  expect(await reserve(order)).toBe(true);
});

test("whoever throws an old picking away doesn't take the order from who picks it now", async () => {
  const { asked, order, signIn } = orderToPick();
  await signIn('skladiste');
  expect(await reserve(order)).toBe(true);
  await signIn('demo');
  await release(order);
  expect(await reserve(order)).toBe(false);
  // Not every company's server looks whose reservation it ends.
  expect(asked).not.toContain('UnreserveDocument');
});
