import { expect, test } from 'vitest';
import { startValues } from '../../ui/lists/filters.ts';
import { startingWith } from './filters.ts';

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
