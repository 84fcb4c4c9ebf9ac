import { expect, test } from 'vitest';
import { answerOf, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany();
const ask = await signedIn(server, 'admin');
await ask('mutation { deleteAllCloudBackedUpKeyValueStorageEntries }');

const draft = (id: string, minute: number, text: string) => ({
  id,
  key: id,
  context: 'orders',
  value: [...Buffer.from(text)],
  updatedAt: `2026-03-01T10:0${minute}:00.000+0100`,
});

const submit = (dto: object) =>
  ask('mutation ($dto: KeyValueStorageChangeLogInput!) { submitKeyValueStorageChangeLog(dto: $dto) }', { dto });

async function kept() {
  const entries = await answerOf<{ id: string; value: number[] }[]>(ask('{ cloudBackedUpKeyValueStorageEntries { id value } }'));
  return entries.map(({ id, value }) => `${id}: ${Buffer.from(value)}`);
}

test("drafts of two devices: what was written last stays, and nobody else's change", async () => {
  await submit({ updated: [draft('a', 1, 'old'), draft('b', 5, 'new')] });
  await submit({ added: [draft('c', 1, 'third')], updated: [draft('a', 2, 'newer'), draft('b', 4, 'late')] });
  expect(await kept()).toEqual(expect.arrayContaining(['a: newer', 'b: new', 'c: third']));

  const other = await signedIn(server, 'prodaja');
  await other('mutation { submitKeyValueStorageChangeLog(dto: { deleted: ["a", "b"] }) }');
  await submit({ deleted: ['c'] });
  expect((await kept()).sort()).toEqual(['a: newer', 'b: new']);
});

test('a device lacks what it does not have and what is newer elsewhere', async () => {
  await submit({ added: [draft('a', 2, 'one'), draft('b', 5, 'other')] });
  const query = 'query ($localIds: [KeyValuePairOfStringAndDateTimeInput!]!) { cloudBackedUpKeyValueStorageCount(localIds: $localIds) }';
  const count = (localIds: object[]) => answerOf(ask(query, { localIds }));
  const at = (key: string, minute: number) => ({ key, value: `2026-03-01T09:0${minute}:00Z` });
  expect([await count([]), await count([at('a', 2), at('b', 4)]), await count([at('a', 2), at('b', 5)])]).toEqual([2, 1, 0]);
});
