/*
 * Feeds whole answers as bytes to the row generator and expects all rows intact, no rows, or an
 * error. `read` drains the generator, so errors noticed only behind the list surface too.
 */
import { expect, test } from 'vitest';
import { rowsOfAnswer } from './answerRows.ts';

const read = (answer: string) => [...rowsOfAnswer(new TextEncoder().encode(answer))].flat();

test('rows come whole, however large the answer and whatever stands in their texts', () => {
  const text = `"},{" ] \\\\ čšž ${'x'.repeat(1000)} \\`;
  // Over 500 kB in all, so the list is cut at many commas between rows, each after more than 32768
  // bytes.
  const rows = Array.from({ length: 500 }, (_, id) => ({ id, text: text.slice(id % 20), list: [{ id }, []], '}': null }));
  for (const space of [undefined, 2]) expect(read(JSON.stringify({ data: { plainTHeSetItem: rows } }, null, space))).toEqual(rows);
});

test.each(['{"data":{"rows":null}}', '{"data":{"rows":[]}}'])('%s has no rows', (answer) => {
  expect(read(answer)).toEqual([]);
});

test.each([
  '{"errors":[{"message":"no"}],"data":null}',
  '{"data":{"rows":null},"errors":[{"message":"no"}]}',
  '{"data":{"rows":[{"id":1}]},"errors":[{"message":"half"}]}',
  '{"data":{"rows":[{"id":1},null]}}',
  '{"data":{"rows":[{"id":1},{"id',
  '<html>',
])('%s is refused', (answer) => {
  expect(() => read(answer)).toThrow();
});
