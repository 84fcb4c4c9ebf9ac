import { expect, test } from 'vitest';
import { withTappedField } from './sorting.ts';

test.each([
  [{ descending: true }, 'name', { field: 'name', descending: false }],
  [{ field: 'name', descending: false }, 'name', { field: 'name', descending: true }],
  [{ field: 'name', descending: true }, 'name', { field: 'name', descending: false }],
  [{ field: 'name', descending: true }, 'code', { field: 'code', descending: false }],
])('with the order %j a tap on %s makes it %j', (order, field, next) => expect(withTappedField(order, field)).toEqual(next));
