import { expect, test } from 'vitest';
import { answerOf, fetchAs, signedIn } from '../core/asking.ts';
import { testCompany } from '../core/testCompany.ts';

const server = testCompany();
const { store } = server;

interface Ticket {
  id: number;
  title: string;
  companyName: string;
  unread: boolean;
  status: string;
}

async function ticketsOf(userName: string, status = 'ALL') {
  const ask = await signedIn(server, userName);
  const list = ask(`{ portalTickets(status: ${status}, skip: 0, take: 100) { total items { id title companyName unread status } } }`);
  return (await answerOf<{ items: Ticket[] }>(list)).items;
}

const call = (userName: string, address: string, init?: RequestInit) => fetchAs(server, userName, `/api/portal/${address}`, init);

function upload(userName: string, name: string, size: number) {
  const body = new FormData();
  body.append('files', new Blob(['x'.repeat(size)]), name);
  return call(userName, 'uploads', { method: 'POST', body });
}

test("a customer's employee sees their own tickets, a manager those of the company, others none of them", async () => {
  expect((await ticketsOf('podrska')).map(({ title }) => title)).toEqual(['Nedostaje dostavnica od petka', 'Promjena adrese za dostavu']);
  expect(new Set((await ticketsOf('demo')).map(({ companyName }) => companyName))).toEqual(new Set(['Demo d.o.o.']));
  expect(await ticketsOf('admin')).toEqual([]);

  const [ticket] = await ticketsOf('podrska', 'OPEN');
  const attachment = store.row('PortalAttachmentDto', { ticketId: ticket?.id });
  const thread = `{ portalTicket(id: ${ticket?.id}) { ticket { id } } }`;
  const stranger = await signedIn(server, 'demo');
  expect(await answerOf(stranger(thread))).toBeNull();
  const address = `attachments/${ticket?.id}/${attachment?.id}`;
  expect((await call('demo', address)).status).toBe(404);
  expect(await (await call('podrska', address)).text()).toMatch(/^%PDF/);
});

test('an answer is new until its ticket is opened, and a reply makes it the turn of support', async () => {
  const first = async () => (await ticketsOf('podrska'))[0];
  expect(await first()).toMatchObject({ unread: true, status: 'WAITING_FOR_CUSTOMER' });
  const ask = await signedIn(server, 'podrska');
  const id = (await first())?.id;
  await ask(`{ portalTicket(id: ${id}) { ticket { id } } }`);
  expect(await first()).toMatchObject({ unread: false });
  await ask(`mutation { portalReply(ticketId: ${id}, text: "Količine su ispravne.") { messageId } }`);
  expect(await first()).toMatchObject({ unread: false, status: 'IN_PROGRESS' });
});

test('a file goes with one message, and comes back as it was', async () => {
  const [{ id }] = await (await upload('podrska', 'Krov <1>.txt', 5)).json();
  const ask = await signedIn(server, 'podrska');
  const create = `mutation { portalCreateTicket(subject: "Krov", text: "a < b", uploadIds: ["${id}"]) { ticketId } }`;
  const { ticketId } = await answerOf<{ ticketId: number }>(ask(create));
  const thread = ask(`{ portalTicket(id: ${ticketId}) { messages { safeHtml attachments { id name } } } }`);
  const [message] = (await answerOf<{ messages: { attachments: { id: number }[] }[] }>(thread)).messages;
  expect(message).toMatchObject({ safeHtml: '<p>a &lt; b</p>', attachments: [{ name: 'Krov <1>.txt' }] });
  expect(await (await call('podrska', `attachments/${ticketId}/${message?.attachments[0]?.id}`)).text()).toBe('xxxxx');

  expect((await ask(create)).errors?.[0]?.extensions).toMatchObject({ ReasonCode: 'PORTAL_UPLOAD_INVALID' });
  expect((await call('podrska', `uploads/${id}`, { method: 'DELETE' })).status).toBe(404);
});

test('only its owner takes back a file that was not sent', async () => {
  const [{ id }] = await (await upload('podrska', 'a.png', 1)).json();
  const discard = async (userName: string) => (await call(userName, `uploads/${id}`, { method: 'DELETE' })).status;
  expect([await discard('demo'), await discard('podrska'), await discard('podrska')]).toEqual([404, 204, 404]);
});

test.each([
  ['virus.exe', 0, 'PORTAL_UPLOAD_TYPE'],
  ['.env', 3, 'PORTAL_UPLOAD_TYPE'],
  ['Scan.PNG', 0, 'PORTAL_UPLOAD_EMPTY'],
  ['scan.png', 10_485_761, 'PORTAL_UPLOAD_TOO_LARGE'],
])('%s with %i bytes is refused', async (name, size, code) => {
  const response = await upload('podrska', name, size);
  expect([response.status, await response.json()]).toEqual([400, { traceId: expect.any(String), [code]: [expect.any(String)] }]);
});

test('who is nobody that support knows can write nothing', async () => {
  const ask = await signedIn(server, 'admin');
  const { errors } = await ask('mutation { portalCreateTicket(subject: "Upit", text: "Tekst") { ticketId } }');
  expect(errors?.[0]?.extensions).toMatchObject({ ReasonCode: 'PORTAL_NO_SENDER' });
});
