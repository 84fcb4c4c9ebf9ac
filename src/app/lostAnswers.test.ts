import { beforeEach, expect, test, vi } from 'vitest';
import { tokenOf } from '../../dev-server/core/asking.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { concludeInvoice } from '../berths/concludeInvoice.ts';
import { openInvoice } from '../berths/openInvoice.ts';
import { device } from '../device/device.ts';
import { concludeDocument } from '../documents/concluding/concludeDocument.ts';
import { goOnWithEInvoice } from '../documents/concluding/eInvoice.ts';
import type { BerthDraft } from '../documents/drafts/berthDraft.ts';
import type { Draft } from '../documents/drafts/draft.ts';
import { draftForm, isBeingIssued, readDraft } from '../documents/drafts/storedDraft.ts';
import { article, customer, draftLine } from '../documents/drafts/testing.ts';
import { openDocument } from '../documents/editor/openDocument.ts';
import { learnNumbers } from '../offline/documentNumbers.ts';
import { beginForm } from '../offline/lostAnswers/sentForms.ts';
import { sendWaiting } from '../offline/queue.ts';
import { concludePicking, refresh } from '../picking/conclude.ts';
import type { OpenPicking } from '../picking/openPicking.ts';
import { pickOrder } from '../picking/pickOrder.ts';
import { connectTo } from '../server/testing.ts';
import { http } from '../server/transport.ts';
import { currentUser, signIn, signOut } from '../session/session.ts';
import { documentTypes } from '../session/user.ts';
import { selectEntries } from '../storage/drafts/keyValues.ts';
import { type Files, filesInMemory } from '../storage/engine/files.ts';
import { localData } from '../storage/localData.ts';
import { sqliteForTests } from '../storage/testing.ts';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { open } from '../ui/navigation.tsx';
import { reload } from '../workorders/editor/exchange.ts';
import { openWorkOrder } from '../workorders/editor/openWorkOrder.ts';
import { copyOnce, startWorkOrder } from '../workorders/editor/starting.ts';
import type { LineTab } from '../workorders/editor/workOrder.ts';
import { saveWorkOrderLine } from '../workorders/lines/enterLines.ts';
import { lineKinds } from '../workorders/lines/lineKinds.ts';
import { type EnteredWork, saveWork } from '../workorders/shipyard/enterWorks.ts';
import type { JobWork } from '../workorders/shipyard/jobs.ts';

vi.hoisted(() => vi.stubEnv('VITE_PRODUCTION_SERVER', 'https://company.example'));
vi.mock('../ui/dialogs/messages.tsx', () => ({
  showInfo: vi.fn(),
  showError: vi.fn(),
  showToast: vi.fn(),
  showSnackBar: vi.fn(),
  confirm: vi.fn(async () => false),
}));
vi.mock('../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn() }));
vi.mock('../ui/navigation.tsx', () => ({
  open: vi.fn(),
  startWith: vi.fn(),
  endOfEntries: vi.fn(),
  canOpen: async () => true,
  stayingHere: () => () => true,
}));
vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId, disk),
}));
vi.mock('../documents/concluding/giveOut.ts', () => ({ giveOutSaved: vi.fn(), printTickets: vi.fn() }));
vi.mock('../pdf/writing/writePdf.ts', async (original) => ({
  ...(await original<object>()),
  writePdf: async () => new File([`%PDF-1.4 ${crypto.randomUUID()}`], 'racun.pdf'),
}));
vi.stubGlobal('navigator', { onLine: true });

device.about = async () => ({ packageName: 'app' });

const company = testCompany();
connectTo(company);
const { store } = company;
const reachable = http.send;
let disk: Files;

beforeEach(async () => {
  disk = filesInMemory(await sqliteForTests());
  // Companies' own servers may book again what they get again.
  store.booksRepeats = true;
  vi.useFakeTimers({ toFake: ['Date'] });
  await startApp();
  await learnNumbers();
  return () => vi.useRealTimers();
});

async function startApp() {
  http.send = reachable;
  await signOut();
  await signIn(await tokenOf(company, 'demo'));
}

const cutConnection = () => Promise.reject(new TypeError('connection cut'));

/** Each way in which nobody hears what came of a request. */
const losses: Record<string, (work: () => Promise<Response>) => Promise<Response>> = {
  'the answer gets lost': (work) => work().then(cutConnection),
  'the request gets lost': cutConnection,
  'the server has an error once it is saved': (work) => work().then(error),
  'the server has an error, and saves nothing': async () => error(),
};

const error = () => Response.json({ errors: [{ message: 'Baza nije dostupna' }] });

/** The next time that this is sent. */
function lose(operation: string, loss: keyof typeof losses) {
  http.send = async (address, request) => {
    const work = async () => reachable(address, { ...request, signal: undefined });
    if (!String(request?.body).includes(`"${operation}"`)) return work();
    http.send = reachable;
    return losses[loss]?.(work) ?? expect.fail();
  };
}

const typeWith = (code: string) => documentTypes(currentUser()).find(({ type }) => type === code) ?? expect.fail(code);

interface Kind {
  /** By which it is sent. */
  operation: string;
  /** The user enters it, or goes on with it after the app was started again. */
  enter(): Promise<unknown>;
  /** How many the server has. */
  count(): number;
}

/** A document that is entered in the editor: each time the app takes up what the device has kept of it. */
function document(docType: string, operation: string, count: () => number, values: Partial<Draft> = {}): Kind {
  const uid = crypto.randomUUID();
  const buyer = store.row('THeSetSubj', { acBuyer: 'T', acWayOfSale: docType === '3000' ? 'Z' : undefined }) ?? expect.fail();
  const begun: Draft = {
    uid,
    docId: typeWith(docType).id,
    docType,
    customer: customer(buyer),
    items: [draftLine(article({ acIdent: 'VIJ-0001' }), { quantity: 3, price: 10 })],
    ...values,
  };
  return {
    operation,
    count,
    async enter() {
      const stored = await selectEntries(localData().db, { context: 'generic_documents', key: uid }).executeTakeFirst();
      const draft = stored ? readDraft(draftForm, stored).draft : begun;
      const type = typeWith(docType);
      if (!draft) return expect.fail();
      if (draft.isUnsavedButFinalized) return sendWaiting();
      if (isBeingIssued(draft)) return goOnWithEInvoice(draft, type);
      const entered = openDocument({ type, company: currentUser()?.companySettings, draft, isStored: !!stored });
      await entered.keep();
      await concludeDocument({ ...entered, change: entered.note }).finally(entered.close);
    },
  };
}

const moves = (acDocType: string) => () => store.count('THeMove', { where: { acDocType } });
const move = (docType: string, values?: Partial<Draft>) => document(docType, 'CreateMoveFromAnotherDocument', moves(docType), values);
const warehouse = { acSubject: 'SKL-ZG' } as Draft['warehouse'];

/** A delivery note that nobody has changed yet gets seven pieces. */
function changedDeliveryNote(): Kind {
  const seven = { where: { anQty: 7, acKeyNavigation: { acDocType: '3300' } } };
  const acKey = store.row('THeMove', { acDocType: '3300', tHeMoveItem: { none: { anQty: 7 } } })?.acKey ?? expect.fail();
  const items = [draftLine(article({ acIdent: 'VIJ-0001' }), { quantity: 7, price: 10 })];
  const changed = { updateExisting: true, fromDocAcKey: acKey, fromDocAcKeys: [acKey], items };
  return document('3300', 'CreateMoveFromAnotherDocument', () => store.count('THeMoveItem', seven), changed);
}

function picking(): Kind {
  const line = store.row('THeOrderItem', { anQtyDispDoc: 0, acKeyNavigation: { acDocType: '0100' } });
  const { acKey = '', anNo = 0, acIdent = '' } = line as { acKey?: string; anNo?: number; acIdent?: string };
  store.remove('THeOrderItem', { acKey, anNo: { neq: anNo } });
  store.update('THeOrderItem', { acKey, anNo }, { anQty: 5, anReserved: 0 });
  store.put('THeStock', { acIdent, acWarehouse: 'SKL-ZG' }, { anStock: 100, anReserved: 0 });
  return {
    operation: 'CreateMoveFromAnotherDocument',
    count: moves('3300'),
    async enter() {
      await pickOrder({ from: typeWith('0100'), acKey, to: typeWith('3300') });
      const [, { picking: opened }] = vi.mocked(open).mock.lastCall as unknown as [string, { picking: OpenPicking }];
      await refresh(opened);
      if (!opened.isOpen()) return;
      opened.happen({ type: 'quantity', id: anNo, quantity: 5 });
      // The worker first answers whether the article is done.
      await new Promise(setImmediate);
      opened.happen({ type: 'focus', id: anNo });
      opened.happen({ type: 'confirm' });
      await concludePicking(opened);
      await opened.close();
    },
  };
}

function berthInvoice(): Kind {
  let isSold = false;
  return {
    operation: 'AddQOJInvoice',
    count: moves('3500'),
    async enter() {
      const invoice = openInvoice({ type: typeWith('3500') });
      const service = store.row('VOPSetItem', { acClassif: 'Dnevni vez', acdept: 'Riva' });
      const entered = {
        acIdent: service?.acIdent,
        quantity: 12,
        numberOfDays: 1,
        boatLength: 12,
        anPrice: 0,
        anRebate: 0,
        rebate1: 0,
        rebate2: 0,
      };
      invoice.change({
        customer: { acSubject: 'Krajnji kupac' },
        location: { acSubject: 'Riva' },
        payMethod: { acPayMethod: '1', acName: 'Gotovina' },
        items: [{ number: 1, service, entered: { ...entered, rebate3: 0 } }],
      } as unknown as BerthDraft);
      if (!isSold) await concludeInvoice(invoice);
      isSold = true;
      await sendWaiting();
    },
  };
}

function startedWorkOrder(note = ''): Kind {
  const workOrder = openWorkOrder({ type: typeWith('8000') });
  workOrder.change({ selectedCustomer: customer({ acSubject: 'K00001' }), edited: { note } });
  return { operation: 'StartWorkOrder', count: moves('8000'), enter: () => startWorkOrder(workOrder) };
}

function copiedWorkOrder(): Kind {
  const acKey = store.row('THeMove', { acDocType: '8000', adFieldDA: { eq: null } })?.acKey ?? expect.fail();
  const workOrder = openWorkOrder({ type: typeWith('8000'), acKey });
  return {
    operation: 'DuplicateWorkOrder',
    count: moves('8000'),
    async enter() {
      await reload(workOrder);
      await copyOnce(workOrder);
    },
  };
}

/** A line of a work order, as its open form sends it. */
function line(tab: LineTab, operation: string, start: object): Kind {
  const acKey = store.row('THeMove', { acDocType: '8000', adFieldDA: { eq: null } })?.acKey ?? expect.fail();
  const workOrder = openWorkOrder({ type: typeWith('8000'), acKey });
  const edited = { kind: lineKinds[tab], sending: beginForm<object>(), start, changes: {} };
  const tables = ['THeMoveItem', 'VeskWorkOrderSpecQuery', 'VeskWorkOrderImageQuery'] as const;
  return {
    operation,
    count: () => tables.reduce((sum, table) => sum + store.count(table), 0),
    enter: () => saveWorkOrderLine(workOrder, edited),
  };
}

const service = { service: { acIdent: 'USL-0101', acName: '', acUm: '' }, quantity: '1', note: '' };
const material = { material: { acIdent: 'VIJ-0001', acName: '', acUm: '' }, name: '', quantity: '3', note: '' };
const boiler = { acIdent: 'UPB-0001', acName: 'Bojler', acUm: 'KOM', acSetOfItem: '200' };
const reception = { article: boiler, name: '', inventoryNumber: '', serialNumber: '', fault: '' };
const hour = {
  work: { acIdent: 'RAD-0001', acName: null },
  acWorker: 'Luka Jurić',
  driver: null,
  day: '2026-03-05',
  start: { hours: '8', minutes: '' },
  end: { hours: '9', minutes: '' },
  kilometres: '',
  note: '',
};

function shipyardWork(): Kind {
  const { id: workOrderItemId } = store.row('SelvardUserMobileWorkOrderItemDto', { status: 'NOT_DONE' }) ?? expect.fail();
  const form = beginForm<EnteredWork, JobWork>();
  const entered = { date: '2026-03-05T00:00:00Z', time: 'PT8H', note: '', materialUsages: [] };
  return {
    operation: 'SelvardAddWork',
    count: () => store.count('SelvardWorkOrderItemWorkWithoutFilesReturnDto'),
    enter: () => saveWork({ id: 0, workOrderItemId } as JobWork, entered, form),
  };
}

const kinds: Record<string, (note?: string) => Kind> = {
  'an order': (note) =>
    document('0100', 'CreateOrderFromGenericDocument', () => store.count('THeOrder', { where: { acDocType: '0100' } }), { note }),
  'a delivery note': () => move('3300'),
  'a changed delivery note': changedDeliveryNote,
  'a transfer': () => move('2000', { customer: customer({ acSubject: 'SKL-ST' }), warehouse }),
  'a stocktaking': () => move('5000', { customer: undefined, warehouse }),
  'a production order': (note) =>
    document('7000', 'CreateWoexFromAnotherDocument', () => store.count('THfWoex', { where: { acDocType: '7000' } }), { note }),
  'a picked order': picking,
  'a shop bill': () => move('3100'),
  'an e-invoice': () => move('3000'),
  'a berth invoice': berthInvoice,
  'a work order': startedWorkOrder,
  'a copy of a work order': copiedWorkOrder,
  'a service on a work order': () => line('service', 'AddWorkOrderService', service),
  'material on a work order': () => line('material', 'AddWorkOrderMaterial', material),
  'a device on a work order': () => line('reception', 'AddWorkOrderReception', reception),
  'a claim on a work order': () => line('reclamations', 'AddWorkOrderReclamation', service),
  'an hour on a work order': () => line('specification', 'AddWorkOrderSpec', hour),
  'a picture on a work order': () => line('images', 'AddWorkOrderImage', { picture: new File(['picture'], 'kotao.png'), description: '' }),
  'a shipyard’s work': shipyardWork,
};

test.each(Object.keys(kinds).flatMap((kind) => Object.keys(losses).map((loss) => [kind, loss] as const)))(
  '%s is there once in the end, and nobody is asked, when %s',
  async (name, loss) => {
    const begin = kinds[name] ?? expect.fail();
    // An equal one was entered a moment before. An order is picked only once.
    if (begin !== picking) await begin().enter();
    const kind = begin();
    const before = kind.count();
    lose(kind.operation, loss);
    await kind.enter();
    for (const isRestarted of [false, true]) {
      vi.setSystemTime(Date.now() + 121_000);
      if (isRestarted) await startApp();
      await kind.enter().catch(() => undefined);
      if (kind.count() > before) break;
    }
    await sendWaiting();
    expect(kind.count()).toBe(before + 1);
    expect(showOptionPicker).not.toHaveBeenCalled();
  },
);

test.each(Object.keys(kinds).filter((name) => /on a work order|shipyard/.test(name)))(
  '%s that the server has answered with an error is not taken for an equal one of a colleague',
  async (name) => {
    const begin = kinds[name] ?? expect.fail();
    const [own, colleagues] = [begin(), begin()];
    const before = own.count();
    lose(own.operation, 'the server has an error, and saves nothing');
    await own.enter();
    await colleagues.enter();
    await own.enter();
    expect(own.count()).toBe(before + 2);
    expect(showOptionPicker).not.toHaveBeenCalled();
  },
);

const note = 'Perilica, ključ je kod susjeda';

test.each([
  ['an order', 'THeOrder'],
  ['a production order', 'THfWoex'],
  ['a work order', 'THeMove'],
] as const)('%s with another note is another one: the user decides, and reads the note', async (name, table) => {
  /** How many there are in the end when the server has one with this note after the lost answer. */
  const enterWhileThereIs = async (acNote: string) => {
    const kind = kinds[name]?.(note) ?? expect.fail();
    const before = kind.count();
    lose(kind.operation, 'the answer gets lost');
    await kind.enter();
    store.update(table, { acNote: note }, { acNote });
    vi.setSystemTime(Date.now() + 121_000);
    await kind.enter();
    return kind.count() - before;
  };
  expect(await enterWhileThereIs('Perilica,\r\nključ je kod\r\nsusjeda / Hitno')).toBe(1);
  expect(await enterWhileThereIs('Perilica, ključ')).toBe(1);
  expect(showOptionPicker).not.toHaveBeenCalled();
  vi.mocked(showOptionPicker).mockResolvedValueOnce(null);
  expect(await enterWhileThereIs('Sušilica')).toBe(2);
  const [, options] = vi.mocked(showOptionPicker).mock.lastCall as unknown as [string, { text: string }[]];
  expect(options.map(({ text }) => text)).toEqual([expect.stringContaining('Sušilica')]);
});

test('an order that the ERP has given to the clerk of its customer is found too', async () => {
  const order = kinds['an order']?.() ?? expect.fail();
  const before = order.count();
  lose(order.operation, 'the answer gets lost');
  await order.enter();
  store.update('THeOrder', { acDocType: '0100' }, { anClerk: 99 });
  vi.setSystemTime(Date.now() + 121_000);
  await order.enter();
  expect(order.count()).toBe(before + 1);
});

test('a delivery note that a colleague has changed before its lost answer was looked for is not booked again unasked', async () => {
  const note = move('3300');
  const before = note.count();
  lose(note.operation, 'the answer gets lost');
  await note.enter();
  const { acKey = '' } = store.row('THeMove', { acDocType: '3300' }, { acKey: 'DESC' }) ?? {};
  vi.setSystemTime(Date.now() + 300_000);
  store.update('THeMove', { acKey }, { adDateTimePrint: new Date().toISOString() });
  store.update('THeMoveItem', { acKey }, { anQty: 4 });
  await note.enter();
  expect(showOptionPicker).toHaveBeenCalledOnce();
  expect(note.count()).toBe(before + 1);
});
