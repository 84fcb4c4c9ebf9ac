import { afterAll, beforeAll, expect, test } from 'vitest';
import { askingAs, fetchAs, signedIn } from './asking.ts';
import { createServer } from './server.ts';

const server = createServer({ articles: 1, customers: 1 });
const ask = askingAs(server);
let address: string;

beforeAll(async () => {
  address = await server.listen();
});
afterAll(() => server.close());

const login = 'mutation Login { login(loginModel: { userNameOrEmail: "prodaja", password: "demo" }) }';
const fault = (body: object) => fetch(`${address}/faults`, { method: 'POST', body: JSON.stringify({ operation: 'Login', ...body }) });
const send = () =>
  fetch(`${address}/graphql`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ query: login, operationName: 'Login' }),
  });

test('a fault comes as often as it was asked for', async () => {
  await fault({ kind: 'userHandlable', message: 'Nema zalihe', reasonCodes: ['NO_STOCK'] });
  const { errors } = await ask(login, {}, 'Login');
  expect(errors).toEqual([{ message: 'Nema zalihe', extensions: { UserHandlable: true, ReasonCode: 'NO_STOCK' } }]);
  expect((await ask(login, {}, 'Login')).data?.login).toBeTruthy();
});

test('an operation can do nothing and only say so, and an address can refuse with any status', async () => {
  await fault({ kind: 'nothing' });
  expect(await ask(login, {}, 'Login')).toEqual({ data: { login: false } });
  await fault({ operation: 'POST /api/TMnFiles/Upload', kind: 'error', status: 413 });
  const upload = await fetchAs(server, 'demo', '/api/TMnFiles/Upload', { method: 'POST' });
  expect(upload.status).toBe(413);
});

test.each([
  ['the connection is cut', {}, () => expect(send()).rejects.toThrow()],
  ['a proxy answers instead', { status: 502 }, async () => expect((await send()).status).toBe(502)],
])('when an answer gets lost and %s, the work is done all the same', async (_, how, sendAndMiss) => {
  const long = '2000-01-01T00:00:00.000Z';
  server.store.update('ApplicationUser', { userName: 'prodaja' }, { lastLogin: long });
  await fault({ kind: 'lost', ...how });
  await sendAndMiss();
  expect(server.store.row('ApplicationUser', { userName: 'prodaja' })?.lastLogin).not.toBe(long);
});

test('other origins may ask, as an on-premise server is tried from the app', async () => {
  const response = await fetch(`${address}/graphql?query={healthCheck}`, { headers: { Origin: 'http://localhost:5173' } });
  expect([response.status, response.headers.get('access-control-allow-origin')]).toEqual([200, 'http://localhost:5173']);
});

test('a company in memory is as new again when a test wants it', async () => {
  const nameOf = () => server.store.row('ApplicationUser', { userName: 'prodaja' })?.fullName;
  const name = nameOf();
  server.store.update('ApplicationUser', { userName: 'prodaja' }, { fullName: 'Netko drugi' });
  await fetch(`${address}/changes`, { method: 'DELETE' });
  expect(nameOf()).toBe(name);
});

const list = 'query ($first: Int, $cursor: String) { tHeSetItemPagedParametrizedDto(first: $first, after: $cursor) { totalCount } }';
const signed = 'mutation ($pdf: [Byte!]) { saveSignedDocumentWithPages(ackey: "1", content: $pdf) }';
const work = 'mutation ($work: SelvardWorkOrderItemWorkDtoInput!) { createSelvardWorkOrderItemWork(work: $work) }';
const portal = 'mutation ($id: UUID!) { verifyPortalEmailCode(challengeId: $id, code: "123456") { token } }';
const found = 'query ($least: Decimal!) { tHeSetItem(where: { anRtPrice: { gt: $least } }) { acIdent } }';

test.each([
  [list, { first: -1 }, '"$first"'],
  [list, { cursor: 'next' }, '"$cursor"'],
  [signed, { pdf: [37, 256] }, '"$pdf" has invalid value at [1]'],
  [signed, { pdf: 'JVBERi0' }, '"$pdf"'],
  [work, { work: { workOrderItemId: 1, time: '2:30', date: '2026-01-05' } }, '"$work" has invalid value at .time'],
  [work, { work: { workOrderItemId: 1, time: 'PT2H30M', date: 'yesterday' } }, '"$work" has invalid value at .date'],
  [portal, { id: '1' }, '"$id"'],
  [found, { least: '1,5' }, '"$least"'],
])('%s refuses %o', async (operation, variables, place) => {
  const { errors } = await (await signedIn(server, 'demo'))(operation, variables);
  expect(errors?.map(({ message }) => message)).toEqual([expect.stringContaining(`Variable ${place}`)]);
});
