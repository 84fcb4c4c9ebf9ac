import { beforeEach, expect, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { AddQOJInvoiceMutation } from '../documents/createDocument.generated.ts';
import { enqueue, type FinishedDocument, sendWaiting } from '../offline/queue.ts';
import type { Ticket } from '../printing/ticket.ts';
import { ticketText } from '../printing/writing.ts';
import { connectTo } from '../server/testing.ts';
import { http } from '../server/transport.ts';
import { currentUser, signIn } from '../session/session.ts';
import { documentTypes } from '../session/user.ts';
import { FinalizeDailyIncomeMutation } from './cashRegisters.generated.ts';
import { concludeDay } from './concludeDay.ts';

/**
 * Vitest moves the `vi.mock` calls above the imports, so the lists that their factories refer to
 * are hoisted along with them.
 */
const clerk = vi.hoisted(() => ({
  read: [] as string[],
  told: [] as string[],
  paper: [] as string[],
  whileAsked: [] as (() => unknown)[],
}));

vi.mock('../ui/dialogs/messages.tsx', () => ({
  // Each question takes at most one action from `whileAsked`, so a register that changed during
  // the first question stays as it is during the second. The answer is yes, except to printing
  // after an unclear end and to trying again.
  async confirm(question: string) {
    clerk.read.push(question);
    await clerk.whileAsked.shift()?.();
    return question !== 'cash_register_is_concluded_print' && !question.endsWith('error_retry');
  },
  showError: (message: string) => clerk.read.push(message),
  showToast: (message: string) => clerk.told.push(message),
  showInfo() {},
}));
// `push` returns the new length, at least 1, so `concludeDay` takes the ticket for printed and
// goes on to its toast.
vi.mock('../printing/printTicket.ts', () => ({ printTicket: (ticket: Ticket) => clerk.paper.push(ticketText(ticket, '58 mm')) }));
vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId),
}));

const company = testCompany();
connectTo(company);
/**
 * The wrappers in the tests hand their requests on to this function. If they called `http.send`
 * instead, they would call themselves.
 */
const { send } = http;
const ask = await signedIn(company, 'demo');
/**
 * The same user with a session of its own. Its requests don't run through the wrapped `http.send`,
 * otherwise a conclusion made in `afterYes` would set off the next one.
 */
const otherDevice = (query: string, variables: object) => answerOf(ask(query, variables));
/**
 * A function, because there is a current user only after `beforeEach` has signed in.
 */
const type = () => documentTypes(currentUser()).find(({ type }) => type === '3500') ?? expect.fail('No berth invoices');

const conclude = () => otherDevice(FinalizeDailyIncomeMutation.text, { acDocType: '3500' });
const nothing = { anRebate: 0, rebate1: 0, rebate2: 0, rebate3: 0, boatLength: 0, numberOfDays: 0 };

/** A boat is washed, with VAT, and paid in cash or by card. */
const washing = (total: number, payMethod = '1') => ({
  date: new Date().toISOString(),
  uID: crypto.randomUUID(),
  payMethod,
  customer: { acSubject: 'Krajnji kupac' },
  moveItems: [{ ...nothing, acIdent: 'VEZ-0007', quantity: 1, anPrice: total / 1.25 }],
});

/**
 * The price is sent without VAT: for 100 it is 100 / 1.25 = 80, which the server brings back to
 * 100. Without a `payMethod` the bill is paid in cash.
 */
const sell = (total: number, payMethod?: string) =>
  otherDevice(AddQOJInvoiceMutation.text, { docType: type().id, invoice: washing(total, payMethod) });

// The order matters. The plain `send` comes back first, since the last test may have left one that
// throws. The conclusion then clears whatever is open, so that the day holds exactly the two bills
// sold after it.
beforeEach(async () => {
  for (const list of Object.values(clerk)) list.length = 0;
  http.send = send;
  await signIn(await tokenOf(company, 'demo'));
  await conclude();
  await sell(100);
  await sell(50, '2');
});

/** The lines that the ticket of these invoices has, counted from the first one of the day. */
const ticket = (from: number, to: number, cash: string, card: string | undefined, deposit: string) => ({ from, to, cash, card, deposit });

// The last column is either how many texts the clerk reads, or the last of them. A bill of 10 that
// comes during the question makes 110 in cash and 160 together, and costs a second question. If it
// comes after the yes, the sums are the same with one question. If another device has concluded in
// between, the ticket holds just the third bill.
test.each<[string, { whileAsked?: () => unknown; afterYes?: () => unknown }, ReturnType<typeof ticket> | undefined, number | string]>([
  ['nothing happens meanwhile', {}, ticket(1, 2, '100,00', '50,00', '150,00'), 1],
  ['a bill comes while the clerk is asked', { whileAsked: () => sell(10) }, ticket(1, 3, '110,00', '50,00', '160,00'), 2],
  ['a bill comes after their yes', { afterYes: () => sell(10) }, ticket(1, 3, '110,00', '50,00', '160,00'), 1],
  [
    'another device concludes and sells after their yes',
    { afterYes: () => conclude().then(() => sell(10)) },
    ticket(3, 3, '10,00', undefined, '10,00'),
    1,
  ],
  ['another device concludes while the clerk is asked', { whileAsked: conclude }, undefined, 'nothing_to_conclude'],
  ['another device concludes after their yes', { afterYes: conclude }, undefined, 'cash_register_is_concluded_print'],
])('the ticket shows exactly what was concluded when %s', async (_, { whileAsked, afterYes }, printed, questions) => {
  // Read before the conclusion, because the query looks for bills that have no cash register key
  // yet.
  const [first] = company.store.rows('THeMove', { where: { acDocType: '3500', acCashRegKey: { eq: null }, anUserIns: 1 } });
  if (whileAsked) clerk.whileAsked.push(whileAsked);
  http.send = async (...request) => {
    // The clerk has agreed by now and the server hasn't concluded yet: `afterYes` is awaited
    // before the request goes on.
    if (JSON.parse(String(request[1]?.body)).operationName === 'FinalizeDailyIncome') await afterYes?.();
    return send(...request);
  };
  await concludeDay(type());

  // Turns running numbers into places within the day. If the first key ends in 12, `start` is 11,
  // and a printed 13 counts as 2.
  const start = Number(first?.acKey?.slice(6)) - 1;
  const [paper = '', second] = clerk.paper;
  // Finds the value at the end of the line with this label, or undefined when the ticket has no
  // such line, as for cards in a day without them.
  const read = (label: string) => new RegExp(`^${label} +(\\S+)$`, 'm').exec(paper)?.[1];
  // `parseInt` stops at the first slash of a number such as 13/PP1/1.
  const numberAfter = (label: string) => Number.parseInt(read(label) ?? '', 10) - start;
  expect(second).toBeUndefined();
  expect(
    paper
      ? ticket(numberAfter('Od broja'), numberAfter('Do broja'), read('Gotovina') ?? '', read('Kartica'), read('Za polog') ?? '')
      : undefined,
  ).toEqual(printed);
  expect(clerk.told).toEqual(printed ? ['cash_register_is_concluded_with_x'] : []);
  if (typeof questions === 'number') expect(clerk.read).toHaveLength(questions);
  else expect(clerk.read.at(-1)).toEqual(questions);
});

// The waiting bill is worth 10, the two others 150. Sent before the conclusion, it makes 160 and
// needs no note. Sent right after, it no longer waits but isn't in the 150 either, so the count
// from before the conclusion has to be printed.
test.each<[string, { before?: () => unknown; after?: () => unknown }, string]>([
  ['goes on waiting', {}, '150,00\nRačuni koji još nisu uračunati: 1'],
  ['arrives before the conclusion', { before: sendWaiting }, '160,00'],
  ['arrives right after the conclusion', { after: sendWaiting }, '150,00\nRačuni koji još nisu uračunati: 1'],
])('a bill that the server has refused is in the ticket’s sum or named below it, when it %s', async (_, { before, after }, deposit) => {
  const { id, type: docType } = type();
  const invoice = washing(10);
  const finished = {
    docId: id,
    docType,
    documentCounter: 1,
    triedSubmitting: { ...invoice, printTime: invoice.date },
    serverModelMimic: {},
  };
  await enqueue({ context: 'qoj_invoices', key: invoice.uID, userDocId: id }, finished as FinishedDocument);
  // Makes the sending at the start of `concludeDay` fail, so the bill still waits when the clerk
  // is asked. The next attempt gets through.
  company.faults.add({ operation: 'AddQOJInvoice', kind: 'error' });
  http.send = async (...request) => {
    const isConclusion = JSON.parse(String(request[1]?.body)).operationName === 'FinalizeDailyIncome';
    if (isConclusion) await before?.();
    const answer = await send(...request);
    if (isConclusion) await after?.();
    return answer;
  };
  await concludeDay(type());
  // Sends what still waits, so that the next test doesn't find this bill in the queue.
  await sendWaiting();
  expect(clerk.read).toEqual([expect.stringContaining('x_invoices_wait_and_will_be_missing')]);
  // The rule must follow directly after the expected lines, so a note below 160,00 would fail the
  // test.
  expect(clerk.paper).toEqual([expect.stringMatching(new RegExp(`^Za polog +${deposit}\n---`, 'm'))]);
});

test.each<[string, { isLate: boolean }, string]>([
  ['the server may still be at it', { isLate: true }, 'cash_register_may_be_concluded'],
  ['the connection breaks after its answer', { isLate: false }, 'cash_register_is_concluded'],
])('the clerk reads what became of their cash register when %s', async (_, { isLate }, told) => {
  let isConcluding = false;
  http.send = async (...request) => {
    const isConclusion = JSON.parse(String(request[1]?.body)).operationName === 'FinalizeDailyIncome';
    isConcluding ||= isConclusion;
    // Requests before the conclusion pass. From then on, `isLate` breaks the conclusion itself,
    // which leaves its end unclear. Otherwise the conclusion gets its answer, and the requests
    // that look at the register afterwards break.
    if (isConcluding && isConclusion === isLate) throw new TypeError('Failed to fetch');
    return send(...request);
  };
  await concludeDay(type());
  expect(clerk.read.at(-1)).toBe(told);
  expect(clerk.paper).toEqual([]);
});
