import { expect, onTestFinished, test } from 'vitest';
import { server } from './app.ts';
import { openTill } from './till.ts';

const lock = '3859100004008';

type Till = Awaited<ReturnType<typeof openTill>>;

test('two tills both have a bill open when the first one sells: each customer gets a number of their own', async () => {
  const [one, other] = [await switchOn(), await switchOn()];
  await enter(one);
  await enter(other);
  const first = await sell(one);
  const second = await sell(other);
  expect(second.number).toBe(first.number + 1);
  expect(second.fiscalNumber).toBe(`${second.number}/MP1/1`);
});

test('the next cashier at a till gets the number after the bills that still wait there', async () => {
  const till = await switchOn();
  await enter(till);
  await till.connect(false);
  const waiting = await sell(till);
  await till.handOverTo('demo');
  await till.tapText('Računi');
  await till.tapText('Račun maloprodaja (3100)');
  await scanLock(till);
  const next = await sell(till);
  expect(next.number).toBe(waiting.number + 1);
});

test('a bill that was begun on New Year’s Eve, and kept as a draft, is the first one of the new year', async () => {
  const year = new Date().getFullYear();
  const newYearsEve = `${year}-12-31T23:50:00+01:00`;
  // A sign-in from today may have ended by then.
  await moveServerClock(newYearsEve);
  const till = await switchOn();
  await till.setClock(newYearsEve);
  await enter(till);
  const last = await sell(till);
  await enter(till);
  await till.goBack();
  await till.tap('confirm_yes');
  await till.read('Novi dokument');
  const newYear = `${year + 1}-01-01T00:05:00+01:00`;
  await moveServerClock(newYear);
  await till.setClock(newYear);
  await till.tapText('Nedovršeni dokumenti');
  await till.tapText('3100');
  await till.tap(/^draft-/);
  await till.read('Novi račun (3100)');
  const first = await sell(till);
  await enter(till);
  const next = await sell(till);
  expect([last.year, first.year, next.year]).toEqual([year, year + 1, year + 1]);
  expect([first.number, next.number]).toEqual([1, 2]);
  expect(first.ticket).toContain(`01. 01. ${year + 1}.`);
  expect(first.ticket).not.toContain(`. ${year}.`);
});

async function switchOn() {
  const till = await openTill('maja');
  onTestFinished(() => till.close());
  return till;
}

const moveServerClock = (now: string) => fetch(`${server}/clock`, { method: 'PUT', body: JSON.stringify({ now }) });

async function enter(till: Till) {
  await till.tapText('Novi dokument');
  await till.tapText('3100');
  await scanLock(till);
}

async function scanLock(till: Till) {
  await till.read('Novi račun (3100)');
  await till.scan(lock);
  await till.read(/Cilindar za bravu/);
  await till.tap('header-icon-button');
}

/** Concludes the sale, and reads the numbers on its receipt. */
async function sell(till: Till) {
  await till.tap('save-document-button');
  await till.tap('confirm_yes');
  await expect.poll(till.paper).toEqual([expect.stringContaining('Hvala na povjerenju')]);
  const [ticket = ''] = await till.tearOff();
  const [, year, number] = /Interni broj +(\d\d)-\d+-(\d+)/.exec(ticket) ?? [];
  return { ticket, year: Number(`20${year}`), number: Number(number), fiscalNumber: /\d+\/\w+\/\d+/.exec(ticket)?.[0] };
}
