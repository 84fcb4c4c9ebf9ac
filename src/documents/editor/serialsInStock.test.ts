import { expect, test, vi } from 'vitest';
import type { Customer } from '../../customers/customer.ts';
import type { DocumentType } from '../../session/user.ts';
import { obstacle } from '../concluding/beforeConcluding.ts';
import type { Draft } from '../drafts/draft.ts';
import type { StockSerial } from '../drafts/draftLine.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { lookForSerials } from './serialsInStock.ts';

const ask = vi.hoisted(() => vi.fn());
vi.mock('../../codebooks/codebookQuery.ts', () => ({ codebookQuery: ask }));

const type = {
  functionality: 'TRANSFER',
  adminSerialNumbersAreNotAutomated: true,
  quantityDecimalPlaces: 0,
  arbitraryFields: [],
} as unknown as DocumentType;
const boiler = (acWarehouse: string) => ({ acWarehouse, acSerialNo: 'B-1', anStock: 1, anReserved: 0 }) as StockSerial;

test.each([
  ['the one from which it was copied, and has boilers', 'ZG', [boiler('ZG')], true],
  ['another one, which has boilers', 'RI', [boiler('RI')], true],
  ['another one without boilers', 'RI', [], false],
  ['another one, and nobody answers', 'RI', undefined, false],
])('a repeated transfer leaves %s: its boilers lack their numbers (%s)', async (_, from, nodes, lacksThem) => {
  ask.mockImplementation(async () => {
    if (!nodes) throw new Error('no connection');
    return { tHeStockSerialNosPagedParametrized: { nodes } };
  });
  let draft: Draft = {
    customer: { acSubject: from } as Customer,
    warehouse: { acSubject: 'VOZ', acName2: 'VOZ' } as Draft['warehouse'],
    items: [draftLine(article({ acSerialNo: 'S', tHeStockSerialNos: [boiler('ZG')] }), { quantity: 2 })],
  };
  const note = (values: Partial<Draft>) => {
    draft = { ...draft, ...values };
  };
  await lookForSerials({ type, now: () => draft, note });
  expect(obstacle(draft, type)?.refusal).toBe(lacksThem ? 'serial_numbers_not_filled_for_items: x' : undefined);
});
