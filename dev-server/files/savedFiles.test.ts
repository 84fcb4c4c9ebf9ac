import { expect, test } from 'vitest';
import { AddSavedFileMutation, SavedFilesQuery } from '../../src/files/savedFiles.generated.ts';
import { filesOfWork } from '../../src/files/savedFiles.ts';
import { answerOf, fetchAs, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany();
const { store } = server;

async function send(userName: string, file: object) {
  const ask = await signedIn(server, userName);
  const kept = ask(AddSavedFileMutation.text, { file: { data: [1, 2, 3], maxDim: 0, publicImage: false, ...file } });
  return (await answerOf<{ id: number }>(kept)).id;
}

async function download(userName: string, id: number) {
  const response = await fetchAs(server, userName, `/api/SavedFile/Preview?id=${id}`);
  return response.ok ? [...new Uint8Array(await response.arrayBuffer())] : response.status;
}

test('pictures of a work that is not saved yet find their way to it', async () => {
  const uniqueClientId = 'c0ffee00-0000-4000-8000-000000000001';
  const id = await send('servis', { uniqueClientId, name: 'Impeler.jpg' });
  const ask = await signedIn(server, 'servis');
  const listed = (...work: Parameters<typeof filesOfWork>) => answerOf(ask(SavedFilesQuery.text, filesOfWork(...work)));
  expect(await listed(0, uniqueClientId)).toMatchObject([{ id }]);
  expect(await listed(0)).toEqual([]);

  const workOrderItemId = store.row('SelvardUserMobileWorkOrderItemDto', {})?.id;
  const work = { workOrderItemId, time: 'P0W0DT1H0M0S', date: '2026-01-05T08:00:00Z', uniqueClientId };
  await ask('mutation ($work: SelvardWorkOrderItemWorkDtoInput!) { createSelvardWorkOrderItemWork(work: $work) }', { work });
  const saved = store.row('SelvardWorkOrderItemWorkWithoutFilesReturnDto', { uniqueClientId });
  expect(await listed(saved?.id ?? 0)).toMatchObject([{ id }]);

  expect(await download('demo', id)).toEqual([1, 2, 3]);
  expect(await answerOf(ask(`mutation { deleteSavedFile(fileId: ${id}) }`))).toBe(1);
  expect(await download('servis', id)).toBe(404);
});

test("a copy of somebody's database is for its owner and for administrators", async () => {
  const id = await send('prodaja', { description: 'User database' });
  expect([await download('prodaja', id), await download('admin', id), await download('maja', id)]).toEqual([[1, 2, 3], [1, 2, 3], 404]);
  const colleague = await signedIn(server, 'maja');
  expect(await answerOf(colleague(`mutation { deleteSavedFile(fileId: ${id}) }`))).toBe(0);
});
