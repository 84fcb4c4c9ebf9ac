import { expect, test } from 'vitest';
import { type Steps, type Tree, valueAt, withValue } from './tree.ts';

const root = { customer: { name: 'Marina' }, 'a.b': [1, { c: null }] };

test.each<[Steps, unknown, Tree]>([
  [['customer', 'name'], 'Hotel', { ...root, customer: { name: 'Hotel' } }],
  [['a.b', '1', 'c'], false, { ...root, 'a.b': [1, { c: false }] }],
  [['a.b', '2'], 3, { ...root, 'a.b': [1, { c: null }, 3] }],
  [['new'], 7, { ...root, new: 7 }],
])('%j becomes %j', (steps, value, changed) => {
  const before = structuredClone(root);
  expect(withValue(root, steps, value)).toEqual(changed);
  expect(valueAt(changed, steps)).toBe(value);
  expect(root).toEqual(before);
});

test('a way that leads nowhere is refused', () => {
  expect(() => valueAt(root, ['customer', 'name', 'length'])).toThrow('error_invalid_path');
  expect(() => withValue(root, ['toString', 'name'], 1)).toThrow('error_invalid_path');
});
