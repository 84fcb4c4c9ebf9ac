import { afterAll, beforeAll, expect, test } from 'vitest';
import { server, trouble, troublesToCome } from './app.ts';
import { openTill } from './till.ts';

// At each sale something else goes wrong. The company's server books again what it gets again, as some do: only the app can prevent that.

let till: Awaited<ReturnType<typeof openTill>>;
let before: { bills: Booked[]; charges: number };
/** The sums that the customers had to pay, in the order of the sales, and those of them that they paid by card. */
const sold = { inAll: [] as number[], byCard: [] as number[] };
let serverIsBusyUntil = 0;
/** The keys that stand on the customers' bills. */
const printedKeys: string[] = [];

beforeAll(async () => {
  await fetch(`${server}/repeated-documents`, { method: 'PUT', body: JSON.stringify({ booked: true }) });
  before = { bills: await bills(), charges: (await charges()).length };
  till = await openTill('maja');
});

afterAll(() => till?.close());

const lock = { barcode: '3859100004008', name: /Cilindar za bravu/, price: 12.51 };
const wrenches = { barcode: '3859100001335', name: /Garnitura nasadnih/, price: 111.25 };

test('a customer pays by card and gets the bill', async () => {
  await enter(lock, { byCard: true });
  await conclude('approve');
  expect(await billOf(lock)).toMatch(/JIR: .*ZKI: /s);
});

test('the customer brings the goods back: the card gets what it was charged', async () => {
  await cancelNewest();
  await giveBack(lock);
});

test('the customer brings one of two back, however it is counted: the card gets what one has cost', async () => {
  await enter(lock, { byCard: true, quantity: 2 });
  await conclude('approve');
  await billOf({ ...lock, price: 25.02 });
  await cancelNewest();
  await till.tap('items-icon-button');
  await countReturned('1');
  await till.read('-1,00');
  await till.scan(lock.barcode);
  await till.read('-2,00');
  await till.scan(lock.barcode);
  await till.read('Izvorni dokument ima 2 KOM, a vraća se već 2 KOM');
  await till.tapText('U redu');
  await countReturned('-1');
  await giveBack(lock);
});

test('a card is declined, and then accepted', async () => {
  await enter(wrenches, { byCard: true });
  await conclude('decline');
  await till.tap('u-redu');
  await conclude('approve');
  await billOf(wrenches);
});

test('the server refuses the bill: the customer has paid, and pays no second time', async () => {
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'userHandlable', message: 'Kupac je blokiran.' });
  await enter(lock, { byCard: true });
  await conclude('approve');
  await till.read('Kupac je blokiran.');
  await till.tap('u-redu');
  await conclude();
  await billOf(lock);
});

test.each([
  ['the answer gets lost', 'lost'],
  ['the server is down', 'error'],
] as const)('%s: the customer gets the bill, and the server gets it later', async (_, kind) => {
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind });
  await enter(wrenches, { byCard: true });
  await conclude('approve');
  await billOf(wrenches);
});

test('the server is silent: the customer gets the bill long before it answers', async () => {
  const milliseconds = 35_000;
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'slow', milliseconds });
  await enter(wrenches, { byCard: true });
  const answer = till.hearsOf('CreateMoveFromAnotherDocument').then(() => 'answer');
  await conclude('approve');
  expect(await Promise.race([answer, billOf(wrenches)])).not.toBe('answer');
  await answer;
});

test('the connection is lost: the customer pays in cash; later the page is reloaded while the server is busy with the bill', async () => {
  await enter(lock);
  await till.connect(false);
  await conclude();
  await billOf(lock);
  const milliseconds = 15_000;
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'slow', milliseconds });
  await till.connect(true);
  await expect.poll(troublesToCome).toBe(0);
  serverIsBusyUntil = Date.now() + milliseconds + 1000;
  await till.reload();
});

test('the printer loses its link: the whole bill prints again', async () => {
  await till.takePrinterAway();
  await enter(lock, { byCard: true });
  await conclude('approve');
  await till.read(/Ispis nije uspio/);
  await till.tearOff();
  await till.tap('print_again');
  await billOf(lock);
});

test('the session ends while the bill is under way: it counts, and the customer gets it once the cashier has signed in again', async () => {
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'error', message: 'Pokušajte se ponovno prijaviti!' });
  await enter(wrenches);
  await conclude();
  await till.read('Pokušajte se ponovno prijaviti!');
  await till.tap('u-redu');
  await till.read(/Odjavljeni ste, ali račun \d+\/MP1\/1 vrijedi/);
  await till.tap('u-redu');
  await till.signInAgain();
  await printLeftBehind();
  await billOf(wrenches);
});

test('the browser is killed while the customer pays: the bill is among the unfinished documents, and is paid', async () => {
  await enter(wrenches, { byCard: true });
  const isCharged = till.hears('/api/card-terminal/transactions');
  await conclude('staySilent');
  await isCharged;
  await till.killAndRestart();
  await goOn('3100');
  await conclude();
  await billOf(wrenches);
});

test('the browser is killed while the bill is under way: it arrives by itself, and the customer gets it on paper', async () => {
  const milliseconds = 20_000;
  await trouble({ operation: 'CreateMoveFromAnotherDocument', kind: 'slow', milliseconds });
  await enter(lock, { byCard: true });
  await conclude('approve');
  await expect.poll(troublesToCome).toBe(0);
  serverIsBusyUntil = Date.now() + milliseconds + 1000;
  await till.killAndRestart();
  await printLeftBehind();
  await billOf(lock);
  await enter(wrenches);
  await conclude();
  await billOf(wrenches);
});

test('an order whose saving got no answer is found by the next try, also when the browser was killed meanwhile', async () => {
  const ordersBefore = await documents('tHeOrder', '0100');
  await trouble({ operation: 'CreateOrderFromGenericDocument', kind: 'lost' });
  await order();
  await conclude();
  await till.read(/Dokument je možda spremljen/);
  await till.killAndRestart();
  await goOn('0100');
  await takeUpOrder();
  expect(await documents('tHeOrder', '0100')).toHaveLength(ordersBefore.length + 1);
});

test('an order whose connection breaks while the server saves it is not sent again: there is one in the end', async () => {
  const ordersBefore = await documents('tHeOrder', '0100');
  await trouble({ operation: 'CreateOrderFromGenericDocument', kind: 'lost', milliseconds: 15_000 });
  await order();
  await conclude();
  await till.read(/Dokument je možda spremljen/);
  await till.tap('u-redu');
  // Only the order of the test before is there, which was there before.
  await till.tap('save-document-button');
  await till.read(/Poslužitelj možda još sprema/);
  await till.tap('u-redu');
  await expect.poll(async () => (await documents('tHeOrder', '0100')).length).toBe(ordersBefore.length + 1);
  await takeUpOrder();
  expect(await documents('tHeOrder', '0100')).toHaveLength(ordersBefore.length + 1);
});

test('in the end there is one bill and one charge for each sale, and no number is missing or used twice', async () => {
  await new Promise((resolve) => setTimeout(resolve, Math.max(0, serverIsBusyUntil - Date.now())));
  await expect.poll(async () => (await bills()).length, { timeout: 240_000 }).toBe(before.bills.length + sold.inAll.length);
  const all = await bills();
  const added = all.slice(before.bills.length);
  expect(added.map(({ anForPay }) => anForPay)).toEqual(sold.inAll);
  // Each year begins with 1, also one that begins during the test.
  for (const ofYear of Map.groupBy(all, ({ acKey }) => acKey.slice(0, 2)).values())
    expect(ofYear.map(({ acKey }) => Number(acKey.slice(6)))).toEqual(ofYear.map((_, index) => index + 1));
  expect(added.map(({ acKey }) => acKey)).toEqual(printedKeys);
  const charged = (await charges()).slice(before.charges).filter(({ actionResult }) => actionResult === 0);
  expect(charged.map(({ transactionAmount }) => transactionAmount / 100)).toEqual(sold.byCard);
});

async function enter({ barcode, name, price: each }: typeof lock, { byCard = false, quantity = 1 } = {}) {
  const price = Math.round(each * quantity * 100) / 100;
  await till.tapText('Novi dokument');
  await till.tapText('3100');
  // The page isn't there yet.
  for (let scanned = 0; scanned < quantity; scanned++) await till.scan(barcode);
  await till.read(name);
  await till.tap('header-icon-button');
  sold.inAll.push(price);
  if (!byCard) return;
  sold.byCard.push(price);
  await till.tap('payment-type-button');
  await till.tap('option_picker_dialog_option_Kartica');
}

/** The bill that stands first in the list. */
async function cancelNewest() {
  await till.tapText('Popis dokumenata');
  await till.tapText('3100');
  await till.tap(/^document-\d/);
  await till.tap('document-actions');
  await till.tap('cancel_document');
  await till.read(/^Storno \d/);
}

/** Changes how many pieces come back, in the only line. */
async function countReturned(quantity: string) {
  await till.tap(/:-\d$|^new-item-card/);
  await till.fill('quantity-text-field', quantity);
  await till.tap('save-item-button');
}

/** Concludes the cancellation, from which the customer gets this back on the card. */
async function giveBack({ name, price, barcode }: typeof lock) {
  sold.inAll.push(-price);
  sold.byCard.push(-price);
  await conclude('approve');
  await till.read('Detalji dokumenta');
  await till.goBack();
  await till.goBack();
  await billOf({ name, price: -price, barcode });
}

async function order() {
  await till.tapText('Novi dokument');
  await till.tapText('0100');
  await till.tap(/^customer-K/);
  await till.read('Narudžba kupca (0100)');
  await till.scan(lock.barcode);
  await till.tap('save-item-button');
  await till.read(lock.name);
  await till.tap('header-icon-button');
  await till.tap('payment-type-button');
  await till.tap('option_picker_dialog_option_Gotovina');
  await till.tap('delivery-location-button');
  await till.tap(/^option_picker_dialog_option/);
}

/** The server has it already: the app goes on with it, and asks nothing. */
async function takeUpOrder() {
  await till.tap('save-document-button');
  await till.read('PDF');
  await till.goBack();
  await till.read('Novi dokument');
}

/** Without a choice the terminal isn't asked. */
async function conclude(atTerminal?: 'approve' | 'decline' | 'staySilent') {
  await till.tap('save-document-button');
  await till.tap('confirm_yes');
  if (atTerminal) await till.tap(`terminal_${atTerminal}`);
}

/** The bill that its customer hasn't got yet. */
async function printLeftBehind() {
  await till.read(/možda nije ispisan/);
  await till.tap('confirm_yes');
  await expect.poll(till.paper).toEqual([expect.stringContaining('Referent')]);
}

/** With the only unfinished document of this type. */
async function goOn(type: string) {
  await till.tapText('Nedovršeni dokumenti');
  await till.tapText(type);
  await till.tapDraft();
}

/** The only one that has come out. */
async function billOf({ name, price }: typeof lock): Promise<string> {
  await till.read('Novi dokument');
  const tickets = await till.tearOff();
  expect(tickets).toHaveLength(1);
  expect(tickets[0]).toMatch(name);
  expect(tickets[0]).toContain(`${price.toFixed(2).replace('.', ',')} EUR`);
  printedKeys.push(/Interni broj +(\S+)/.exec(tickets[0] ?? '')?.[1]?.replaceAll('-', '') ?? '');
  return tickets[0] ?? '';
}

interface Booked {
  acKey: string;
  anForPay: number;
}

const bills = () => documents('tHeMove', '3100');

/** All that the server has of a type, by their keys. */
async function documents(field: 'tHeMove' | 'tHeOrder', type: string): Promise<Booked[]> {
  const headers = { 'Content-Type': 'application/json' };
  const ask = async (query: string, token = '') => {
    const request = { method: 'POST', headers: { ...headers, Authorization: `Bearer ${token}` }, body: JSON.stringify({ query }) };
    return (await (await fetch(`${server}/graphql`, request)).json()).data;
  };
  const { demoLogin } = await ask('mutation { demoLogin }');
  const found = await ask(`{ ${field}(where: { acDocType: { eq: "${type}" } }) { acKey anForPay } }`, demoLogin);
  return found[field].toSorted((one: Booked, other: Booked) => one.acKey.localeCompare(other.acKey));
}

const charges = async (): Promise<{ actionResult: number; transactionAmount: number }[]> =>
  (await fetch(`${server}/api/card-terminal/transactions`)).json();
