import { expect, test } from 'vitest';
import { startValues } from '../../ui/lists/filters.ts';
import { startingWith } from './filters.ts';

test('a list that is opened for a key starts as the other one stands, but for what the user may not change', () => {
  const filters = startingWith(
    { warehouse: { default: 'ZG' }, from: { default: 'March' }, receiver: { default: 'IVAN', locked: true } },
    { warehouse: 'ST', from: undefined, receiver: 'MAJA' },
  );
  expect(startValues(filters)).toEqual({ warehouse: 'ST', from: 'March', receiver: 'IVAN' });
});
