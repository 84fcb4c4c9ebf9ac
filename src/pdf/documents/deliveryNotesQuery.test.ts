import { expect, test } from 'vitest';
import { deliveryNotesQuery } from './deliveryNotesQuery.ts';

test('nothing but a document key gets into a query that the server runs', () => {
  expect(deliveryNotesQuery('26300A0000001')).toContain("acKey = '26300A0000001'");
  for (const text of ['', '26-3000-0000001', "2630000000001' or 1=1 --", '2630000000001\n'])
    expect(() => deliveryNotesQuery(text)).toThrow();
});
