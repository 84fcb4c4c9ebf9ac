import { expect, test } from 'vitest';
import type { Operation } from './operation.ts';
import { allRows, serverRows } from './rows.ts';
import { http } from './transport.ts';

type Answer = { names: { nodes: (string | null)[]; pageInfo: { hasNextPage: boolean; endCursor: string | null } } };
type Variables = { search?: string; first?: number; cursor?: string; warehouse: string };

const operation = (variables: string[]): Operation<Answer, Variables> => ({ name: 'Names', kind: 'query', variables, text: 'query Names' });
const all = ['search', 'first', 'cursor', 'warehouse'];

test.each([
  ['goes on where the last one ended', all, true, 'second', 'second'],
  ['is not asked for when there is none', all, false, 'second', undefined],
  ['is not asked for again when the server repeats itself', all, true, 'first', undefined],
  ['is not asked for when the operation knows only one', ['search'], true, 'second', undefined],
])('the next page %s', async (_, variables, hasNextPage, endCursor, end) => {
  let sent: unknown;
  http.send = async (_, request) => {
    sent = JSON.parse(String(request?.body)).variables;
    return Response.json({ data: { names: { nodes: ['Ana', null, 'Ivo'], pageInfo: { hasNextPage, endCursor } } } });
  };
  const page = await serverRows(operation(variables), { warehouse: 'ZG' }).load({ search: 'a', first: 16, after: 'first' });
  expect(page).toEqual({ rows: ['Ana', 'Ivo'], end });
  if (variables === all) expect(sent).toEqual({ search: 'a', first: 16, cursor: 'first', warehouse: 'ZG' });
});

test('all rows are asked for page by page', async () => {
  const pages: Record<string, { rows: number[]; end?: string }> = {
    '': { rows: [1, 2], end: 'second' },
    second: { rows: [3], end: 'third' },
    third: { rows: [4] },
  };
  const load = async ({ search, after = '' }: { search: string; after?: string }) =>
    pages[search === 'a' ? after : 'third'] ?? { rows: [] };
  expect(await allRows({ key: [], load }, 'a')).toEqual([1, 2, 3, 4]);
});
