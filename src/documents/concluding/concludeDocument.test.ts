import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { cardTerminal } from '../../device/cards/cardTerminal.ts';
import { device } from '../../device/device.ts';
import { learnNumbers } from '../../offline/documentNumbers.ts';
import { sendWaiting } from '../../offline/queue.ts';
import { printTicket } from '../../printing/printTicket.ts';
import { connectTo } from '../../server/testing.ts';
import { http } from '../../server/transport.ts';
import { currentUser, signIn, signOut } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { deleteForGood, selectEntries } from '../../storage/drafts/keyValues.ts';
import { countToConclude } from '../../storage/drafts/toConclude.ts';
import { type Files, filesInMemory } from '../../storage/engine/files.ts';
import { localData } from '../../storage/localData.ts';
import { sqliteForTests } from '../../storage/testing.ts';
import { confirm, showError } from '../../ui/dialogs/messages.tsx';
import type { Draft } from '../drafts/draft.ts';
import { draftForm, readDraft } from '../drafts/storedDraft.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { openDocument } from '../editor/openDocument.ts';
import { concludeDocument } from './concludeDocument.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn(), showError: vi.fn(), showToast: vi.fn(), confirm: vi.fn() }));
vi.mock('../../payments/terminalDialog.tsx', () => ({ waitAtTerminal: async () => {} }));
vi.mock('../../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: async (_: string, options: unknown[]) => options.at(-1) }));
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn(), endOfEntries: vi.fn(), stayingHere: () => () => true }));
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId, disk),
}));
vi.mock('../../printing/printTicket.ts', () => ({ printTicket: vi.fn(async () => true) }));
vi.stubGlobal('navigator', { onLine: true });
device.about = async () => ({ packageName: 'app' });

const company = testCompany();
connectTo(company);
const { store } = company;
const reachable = http.send;
let disk: Files;

beforeEach(async () => {
  disk = filesInMemory(await sqliteForTests());
  store.booksRepeats = true;
  vi.mocked(printTicket).mockClear();
  await switchOn();
  return () => vi.useRealTimers();
});

async function switchOn() {
  http.send = reachable;
  await signOut();
  await signIn(await tokenOf(company, 'demo'));
}

const typeOf = ({ docType }: Draft) => documentTypes(currentUser()).find(({ type }) => type === docType) ?? expect.fail();

const newDocument = (docType = '3100'): Draft => ({
  uid: crypto.randomUUID(),
  docId: typeOf({ docType, items: [] }).id,
  docType,
  items: [draftLine(article({ acIdent: 'VIJ-0001' }), { quantity: 1, price: 10 })],
});

async function conclude(draft: Draft, isStored = false) {
  const document = openDocument({ type: typeOf(draft), company: currentUser()?.companySettings, draft, isStored });
  await document.keep();
  await concludeDocument({ ...document, change: document.note }).finally(document.close);
}

/** Work that the server does after the connection has ended. */
const later: (() => unknown)[] = [];

/** Nothing reaches the server any more, nor the disk. */
async function kill(): Promise<never> {
  http.send = () => Promise.reject(new TypeError('killed'));
  await localData().close();
  throw new TypeError('killed');
}

const troubles: Record<string, (work: () => Promise<Response>) => Promise<Response>> = {
  'has no connection': async () => Promise.reject(new TypeError('no connection')),
  'gets an error': async () => Response.json({ errors: [{ message: 'Baza nije dostupna' }] }),
  async 'loses the answer'(work) {
    await work();
    throw new TypeError('connection cut');
  },
  async 'loses the connection while the server is busy'(work) {
    later.push(work);
    throw new TypeError('connection cut');
  },
  'is killed before it is sent': kill,
  async 'is killed before the answer'(work) {
    await work();
    return kill();
  },
  async 'is killed while the server is busy'(work) {
    later.push(work);
    return kill();
  },
  async 'loses its user while the server is busy'(work) {
    later.push(work);
    await signOut();
    throw new TypeError('aborted');
  },
};

/** Whatever happens, the bill is booked once, and its customer has it, or the next person who starts the app hears of the customer. */
const alone = Object.keys(troubles);
test.each([...alone, ...alone.map((name) => `has no connection, then ${name}`)])('a till %s', async (name) => {
  const happens = name.split(', then ');
  vi.useFakeTimers({ toFake: ['Date'] });
  http.send = async (address, request) => {
    const work = async () => reachable(address, { ...request, signal: undefined });
    const isCreation = String(request?.body).includes('"CreateMoveFromAnotherDocument"');
    const trouble = isCreation && troubles[happens.shift() ?? ''];
    return trouble ? trouble(work) : work();
  };
  const troubled = http.send;
  const draft = newDocument();
  const { uid = '' } = draft;
  await conclude(draft).catch(() => undefined);
  const wasPrinted = vi.mocked(printTicket).mock.calls.length;
  for (let minute = 0; minute < 8; minute++) {
    // Soon after the start, and then once a minute.
    vi.setSystemTime(Date.now() + (minute ? 60_000 : 2000));
    await switchOn();
    http.send = troubled;
    await sendWaiting().catch(() => undefined);
    if (minute % 2) for (const work of later.splice(0)) await work();
  }
  await switchOn();
  expect(store.rows('THeMove', { where: { acPhoneUID: uid } })).toHaveLength(1);
  const left = await selectEntries(localData().db, { context: 'generic_documents' }).execute();
  expect(left.map((stored) => readDraft(draftForm, stored).draft)).toEqual([]);
  const unprinted = await selectEntries(localData().db, { context: 'unprinted_bills', key: uid }).execute();
  expect(wasPrinted + unprinted.length).toBe(1);
});

test('behind a silent server a customer has the bill after 15 seconds, and the next one after two', async () => {
  await learnNumbers();
  http.send = () => new Promise(() => {});
  // Disk and protective code take their time all the same.
  const pause = setTimeout;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  for (const seconds of [15, 2]) {
    vi.mocked(printTicket).mockClear();
    const concluded = conclude(newDocument());
    for (let half = 0; half < seconds * 2; half++) {
      await new Promise((resolve) => pause(resolve, 50));
      await vi.advanceTimersByTimeAsync(500);
    }
    expect(printTicket).toHaveBeenCalledOnce();
    await concluded;
  }
});

test('an order whose connection breaks while the server saves it is there once, also when the request before it broke too', async () => {
  const order = newDocument('0100');
  http.send = () => Promise.reject(new TypeError('no connection'));
  await learnNumbers();
  http.send = async (address, request) => {
    const work = async () => reachable(address, { ...request, signal: undefined });
    const isCreation = String(request?.body).includes('"CreateOrderFromGenericDocument"');
    return isCreation ? (troubles['loses the connection while the server is busy']?.(work) ?? expect.fail()) : work();
  };
  await conclude(order);
  await conclude(await kept(order), true);
  expect(later.splice(0)).toHaveLength(1);
});

test('an order that somebody wanted to conclude without a connection is still to be concluded, as long as it is there', async () => {
  const order = newDocument('0100');
  const left = async (types = [{ id: order.docId ?? 0 }]) => (await countToConclude(localData().db, types).executeTakeFirstOrThrow()).count;
  vi.stubGlobal('navigator', { onLine: false });
  await conclude(order);
  vi.stubGlobal('navigator', { onLine: true });
  expect([await left(), await left([])]).toEqual([1, 0]);
  await deleteForGood(localData().db, { context: 'generic_documents', key: order.uid ?? '' });
  expect(await left()).toBe(0);
});

const stored = () => selectEntries(localData().db, { context: 'generic_documents' }).execute();
const refuse = async () => Response.json({ errors: [{ message: 'Kupac je blokiran', extensions: { UserHandlable: true } }] });

test.each([
  ['while the server saves the bill', undefined, false, []],
  ['while the answer gets lost', troubles['loses the answer'], false, [{ isDeletable: 0 }]],
  ['while the server refuses the bill', refuse, false, [{ isDeletable: 0 }]],
  ['after the server has refused the bill', refuse, true, [{ isDeletable: 0 }]],
])(
  'a terminal hangs, the customer pays in cash, and the card is charged %s: the user hears of it once',
  async (_, trouble, isLater, left) => {
    let charge = () => {};
    const answer = new Promise<string>((resolve) => {
      charge = () => resolve('{"actionResult":0,"additionalData":{"responseCode":"000"}}');
    });
    cardTerminal.find = async () => ({ startPayment: () => answer, lastTransactionInfo: async () => '{}', appStatus: async () => '{}' });
    http.send = async (address, request) => {
      const work = async () => reachable(address, request);
      if (!String(request?.body).includes('"CreateMoveFromAnotherDocument"')) return work();
      if (!isLater) charge();
      return trouble ? trouble(work) : work();
    };
    const draft = { ...newDocument(), acPayMethodPaymentType: 'K' };
    const document = openDocument({ type: typeOf(draft), company: currentUser()?.companySettings, draft, isStored: false });
    const concluded = { ...document, change: document.note };
    vi.mocked(confirm).mockResolvedValueOnce(false);
    await concludeDocument(concluded);
    vi.mocked(showError).mockClear();
    document.change({ acPayMethodPaymentType: 'G' });
    await concludeDocument(concluded);
    await document.keep();
    if (isLater) expect(await stored()).toMatchObject([{ isDeletable: 1 }]);
    charge();
    await vi.waitFor(() => expect(showError).toHaveBeenCalledWith('card_charged_late'));
    await document.close();
    expect(vi.mocked(showError).mock.calls.filter(([message]) => message === 'card_charged_late')).toHaveLength(1);
    expect(await stored()).toMatchObject(left);
  },
);

/** The draft as it lies on the disk. */
async function kept({ uid }: Draft): Promise<Draft> {
  const stored = await selectEntries(localData().db, { context: 'generic_documents', key: uid }).executeTakeFirstOrThrow();
  return readDraft(draftForm, stored).draft ?? expect.fail();
}
