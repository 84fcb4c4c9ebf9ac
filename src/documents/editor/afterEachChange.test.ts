import { expect, test, vi } from 'vitest';
import { showError } from '../../ui/dialogs/messages.tsx';
import type { Draft } from '../drafts/draft.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { followers } from './afterEachChange.ts';
import type { OpenDocument } from './openDocument.ts';

vi.mock('../../device/sounds.ts', () => ({ alert: { criticalFailure: () => {} } }));
vi.mock('../../ui/dialogs/messages.tsx', async (original) => ({ ...(await original<object>()), showError: vi.fn() }));

const from = (anNo: number) => ({ quantity: 2, originPantheonDetails: [{ acKey: '2601000000001', anNo }] });
const [ordered, other] = [article(), article({ acIdent: 'VIJAK-10' })];

test.each([
  ['an ordered article', draftLine(ordered, { quantity: 2 }), false],
  ['one that somebody has put in its place', draftLine(other, from(1)), true],
  ['one that nobody ordered', draftLine(other, { quantity: 2 }), true],
  ['one that comes back', draftLine(other, { quantity: -2 }), false],
])('%s gets into a document made of an order', (_, line, isAlarming) => {
  vi.mocked(showError).mockClear();
  const before: Draft = { items: [], shadowItems: [draftLine(ordered, from(1), -1)] };
  const type = { showAsCriticalErrorIfItemDoesNotExistOnSourceDocument: true, arbitraryFields: [] as unknown };
  const document = { type, now: () => ({ ...before, items: [line] }) } as unknown as OpenDocument;
  for (const follow of followers) follow(document, before);
  expect(vi.mocked(showError).mock.calls.length > 0).toBe(isAlarming);
});
