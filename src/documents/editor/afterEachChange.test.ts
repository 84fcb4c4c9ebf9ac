import { expect, test, vi } from 'vitest';
import { showError } from '../../ui/dialogs/messages.tsx';
import { typeWith } from '../arbitraryFields/testing.ts';
import type { Draft } from '../drafts/draft.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { followers } from './afterEachChange.ts';
import { cardCells } from './lines/lineCard.ts';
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

test('expected lines have the company’s own fields, and their packages are expected', async () => {
  const type = typeWith(
    ['NEW_DOCUMENT_ITEM_LIST_AFTER_QUANTITY', { name: 'Polica', jSValue: "'A3'" }],
    ['NEW_DOCUMENT_ITEM_PACKAGE_QUANTITY', { jSValue: "'4'" }],
  );
  const draft: Draft = { items: [], shadowItems: [draftLine(ordered, { quantity: 8 }, -1)] };
  const filled = new Promise<Draft>((resolve) => {
    const fillIn = (change: (newest: Draft) => Draft) => resolve(change(draft));
    for (const follow of followers) follow({ type, now: () => draft, fillIn } as unknown as OpenDocument, undefined);
  });
  const [line = expect.fail()] = (await filled).shadowItems ?? [];
  const cells = cardCells([line], [], { type, customer: undefined, currency: 'EUR', hasRebate: false, hasExcise: false });
  expect(cells).toMatchObject([{}, {}, { label: 'Polica', value: 'A3' }, { id: 'package-size', value: '2,00 / 2,00' }, {}]);
});
