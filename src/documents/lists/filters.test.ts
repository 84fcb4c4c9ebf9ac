import { expect, test } from 'vitest';
import { documentTypes } from '../../../dev-server/session/documentTypes.ts';
import { moves } from '../../moves/moves.ts';
import { orders } from '../../orders/orders.ts';
import { startValues } from '../../ui/lists/filters.ts';
import { woexDocuments } from '../../woex/woexDocuments.ts';
import { kindOf } from '../functionalities.ts';
import { startingWith } from './filters.ts';
import { listOf } from './testing.ts';

const condition = () => ({});

test('a list that is opened for a key starts as the other one stands, but for what the user may not change', () => {
  const filters = startingWith(
    {
      warehouse: { default: 'ZG', condition },
      from: { default: 'March', condition },
      receiver: { default: 'IVAN', locked: true, condition },
    },
    { warehouse: 'ST', from: undefined, receiver: 'MAJA' },
  );
  expect(startValues(filters)).toEqual({ warehouse: 'ST', from: 'March', receiver: 'IVAN' });
});

const lists = { moveList: moves, orderList: orders, woexList: woexDocuments } as const;
const ofTypes = documentTypes.flatMap((type) => {
  const kind = lists[kindOf(type.functionality).list as keyof typeof lists];
  return kind ? [[type.acName, Object.values<{ label?: string }>(kind.filters(listOf(type as object)))] as const] : [];
});

test.each(ofTypes)('no two filters of %s have one name', async (_, filters) => {
  const languages = await Promise.all([import('virtual:texts/hr'), import('virtual:texts/it'), import('virtual:texts/en')]);
  for (const { default: texts } of languages) {
    const names = filters.flatMap(({ label }) => (label === undefined ? [] : (texts[label] ?? label)));
    expect(names.filter((name, index) => names.indexOf(name) < index)).toEqual([]);
  }
});
