/*
 * Concludes berth invoices while the app ends, the server fails or the printer is gone, and
 * compares what was printed with what the server has. The server's data outlive each start of the
 * app; the device's files are copied from one start to the next. A start loads fresh modules and
 * sends requests and printing through one gate, where a test can stop the app at a named step. The
 * first test runs its cases in sequence on the same data, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { type BerthDraft, berthDraftForm } from '../documents/drafts/berthDraft.ts';
import type { Ticket } from '../printing/ticket.ts';
import { ticketText } from '../printing/writing.ts';
import type { Files } from '../storage/engine/files.ts';
import type { OpenInvoice } from './openInvoice.ts';

// Questions are answered with yes, so a bill offered for printing at the next start is printed
// without a clerk.
vi.mock('../ui/dialogs/messages.tsx', () => ({ confirm: async () => true, showToast() {}, showInfo() {}, showError() {} }));

const company = testCompany();
const { store } = company;

/**
 * The device's files by name, as they were when the app ended.
 */
type Kept = Map<string, Uint8Array>;

/** The app from its start on, with what the device has kept of it. */
async function startApp(print: (ticket: Ticket) => boolean, kept: Kept = new Map()) {
  let files: Files | undefined;
  let end: { step: string; isDone: boolean; tell: (kept: Kept) => void } | undefined;
  let isOver = false;
  // The gate for requests and printing. Until the chosen step it lets everything through. At that
  // step it hands over the files and from then on holds up whatever comes, so the ended app can
  // neither reach the server nor print.
  const at = async <T>(step: string, goOn: () => T | Promise<T>): Promise<T> => {
    if (!isOver && step !== end?.step) return goOn();
    if (!isOver && end) {
      // The server does its work, but the answer is thrown away: the app ended without learning of
      // it.
      if (end.isDone) await goOn();
      end.tell(new Map(files?.names().map((name) => [name, files?.read(name) as Uint8Array])));
      isOver = true;
    }
    // Never settles, as code after the end of an app never runs. Rejecting instead would set off
    // the app's error handling.
    return new Promise(() => {});
  };
  // Forgets the modules of the previous start, so that no state in memory survives. The mocks and
  // imports below have to come after it.
  vi.resetModules();
  vi.doMock('../printing/printTicket.ts', () => ({ printTicket: (ticket: Ticket) => at('printing', () => print(ticket)) }));
  vi.doMock('../storage/localData.ts', async (original) => ({
    ...(await original<object>()),
    async openLocalData(userId: string) {
      const { openTestData, sqliteForTests } = await import('../storage/testing.ts');
      const { filesInMemory } = await import('../storage/engine/files.ts');
      files = filesInMemory(await sqliteForTests());
      // The kept files must be in place before the data are opened from them.
      for (const [name, bytes] of kept) await files.write(name, bytes);
      return openTestData(userId, files);
    },
  }));
  const { connectTo } = await import('../server/testing.ts');
  const { http } = await import('../server/transport.ts');
  const { currentUser, restoreSession, signIn } = await import('../session/session.ts');
  const { documentTypes } = await import('../session/user.ts');
  const { getText } = await import('../storage/drafts/keyValues.ts');
  const { localData } = await import('../storage/localData.ts');
  const { sendWaiting } = await import('../offline/queue.ts');
  const { leftUnprinted } = await import('../offline/unprintedBills.ts');
  const { offerUnprinted } = await import('../documents/concluding/unprinted.ts');
  const { concludeInvoice } = await import('./concludeInvoice.ts');
  const { openInvoice } = await import('./openInvoice.ts');
  connectTo(company);
  const { send } = http;
  // A request's step is its operation name, which is why endAt takes names such as AddQOJInvoice.
  http.send = (...request) => at(JSON.parse(String(request[1]?.body)).operationName, () => send(...request));
  if (!(await restoreSession())) await signIn(await tokenOf(company, 'demo'));
  const { db } = localData();
  const type = documentTypes(currentUser()).find(({ type }) => type === '3500') ?? expect.fail('No berth invoices');
  // Comes with each start, before anything new is concluded: bills that an earlier run left
  // unprinted are printed now.
  await offerUnprinted(await leftUnprinted(db));

  const storedInvoice = () => getText(db, { context: 'qoj_invoices' });
  const conclude = async (invoice: OpenInvoice) => {
    expect(await concludeInvoice(invoice)).toBe(true);
    await sendWaiting();
  };
  return {
    sendWaiting,
    signInAs: async (userName: string) => signIn(await tokenOf(company, userName)),
    storedInvoice,
    conclude(vesselName: string) {
      const invoice = openInvoice({ type });
      invoice.change({ ...stay(), vesselName });
      return conclude(invoice);
    },
    // Goes on with the invoice stored on the device. If none is stored, parsing the empty text
    // throws and the test fails.
    concludeDraft: async () => conclude(openInvoice({ type, draft: berthDraftForm.read(JSON.parse((await storedInvoice()) ?? '')) })),
    /** The app ends when it comes to this step, and nothing that it does later counts. `isDone`: the server still does what it was asked. */
    endAt: (step: string, { isDone = false } = {}) => new Promise<Kept>((tell) => (end = { step, isDone, tell })),
  };
}

/** A night at the quay. */
function stay(): BerthDraft {
  const service = store.row('VOPSetItem', { acClassif: 'Dnevni vez', acdept: 'Riva' });
  // A price of 0 means none of its own, so the service's price applies.
  const unreduced = { anPrice: 0, anRebate: 0, rebate1: 0, rebate2: 0, rebate3: 0 };
  const entered = { ...unreduced, acIdent: service?.acIdent, quantity: 12, numberOfDays: 1, boatLength: 12 };
  return {
    customer: { acSubject: 'Krajnji kupac' },
    location: { acSubject: 'Riva' },
    payMethod: { acPayMethod: '1', acName: 'Gotovina' },
    items: [{ number: 1, service, entered }],
  } as unknown as BerthDraft;
}

test('whatever happens while invoices are concluded, in the end the server has each once, under the number that was printed', async () => {
  // Invoices already in the test company are left out later by comparing with this key.
  const [last] = store.rows('THeMove', { where: { acDocType: '3500' }, order: { acKey: 'DESC' }, first: 1 });
  // Being a set, it takes a bill printed twice with the same number and vessel as one. A second
  // number for the same vessel would add an entry and break the comparison at the end.
  const printed = new Set<string>();
  let isPrinterThere = true;
  const print = (ticket: Ticket) => {
    const text = ticketText(ticket, '112 mm');
    printed.add([/Račun +(.+)/, /Plovilo +(.+)/].map((pattern) => pattern.exec(text)?.[1]).join(' '));
    // The text is noted even when the printer is gone, since the number has then already been
    // given out.
    return isPrinterThere;
  };
  let app = await startApp(print);
  const concludeAndEnd = async (boat: string, ...end: Parameters<typeof app.endAt>) => {
    // The end has to be set before concluding starts, or the step could pass unnoticed.
    const kept = app.endAt(...end);
    // Not awaited, because the app stops halfway and this promise may never settle.
    void app.conclude(boat);
    app = await startApp(print, await kept);
  };
  const now = Date.now();
  // Just the date is faked; real timers go on, so waiting in the app still works.
  vi.useFakeTimers({ toFake: ['Date'], now });

  // The app ends at the question for the last key, before the invoice has a number, so the next
  // start concludes it from the draft.
  await concludeAndEnd('ended before it was stored', 'LastTHeMoveAcKey');
  await app.concludeDraft();
  company.faults.add({ operation: 'AddQOJInvoice', kind: 'lost' });
  await app.conclude('answer lost');
  // Refused twice, so that one repetition isn't enough.
  company.faults.add({ operation: 'AddQOJInvoice', kind: 'userHandlable', times: 2 });
  await app.conclude('refused');
  isPrinterThere = false;
  // Ten seconds back, so this invoice is concluded at an earlier time than the ones before it.
  vi.setSystemTime(now - 10_000);
  await app.conclude('printer gone, clock set back');
  isPrinterThere = true;
  // Here the server has the invoice and the app doesn't know; in the next case the request never
  // arrives. After the restart both look the same to the app.
  await concludeAndEnd('ended before the answer came', 'AddQOJInvoice', { isDone: true });
  await concludeAndEnd('ended while it was sent', 'AddQOJInvoice');
  await concludeAndEnd('ended before it was printed', 'printing');
  // By now the server would have what was under way.
  vi.setSystemTime(now + 180_000);
  await app.sendWaiting();

  // No draft may be left, or the clerk could conclude the same invoice again.
  expect(await app.storedInvoice()).toBeUndefined();
  const saved = store.rows('THeMove', { where: { acDocType: '3500', acKey: { gt: last?.acKey } } });
  // Number and vessel are compared as a pair, so a number that went to the wrong invoice is
  // noticed too. Sorting makes the order of sending irrelevant.
  expect(saved.map(({ acKey, acDoc1 }) => `${store.row('VHeMoveFiscalisation', { acKey })?.acHrfiskalNumber} ${acDoc1}`).sort()).toEqual(
    [...printed].sort(),
  );
  // One for each vessel name above; an invoice missing both on paper and on the server would slip
  // through the comparison.
  expect(saved).toHaveLength(7);
});

test('an invoice isn’t concluded for whoever signs in while the server is silent', async () => {
  const printed: Ticket[] = [];
  const app = await startApp((ticket) => !!printed.push(ticket));
  company.faults.add({ operation: 'LastTHeMoveAcKey', kind: 'slow', milliseconds: 1000 });
  // The expectation is attached before the other user signs in, so the rejection is caught
  // whenever it comes. The slow answer leaves a second for signing in.
  const concluding = expect(app.conclude('left behind')).rejects.toThrow('local_data_closed');
  await app.signInAs('maja');
  await concluding;
  expect(printed).toEqual([]);
});
