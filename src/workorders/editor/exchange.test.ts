import { beforeEach, expect, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { customer } from '../../documents/drafts/testing.ts';
import { beginForm } from '../../offline/lostAnswers/sentForms.ts';
import type { PdfPageProps } from '../../pdf/viewer/PdfPage.tsx';
import { connectTo, loseAnswer } from '../../server/testing.ts';
import { http } from '../../server/transport.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { getText } from '../../storage/drafts/keyValues.ts';
import { selectToConclude } from '../../storage/drafts/toConclude.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { showActions } from '../../ui/actions.tsx';
import { confirm, showError, showInfo } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { open, stayingHere } from '../../ui/navigation.tsx';
import { enterHeader } from '../header/EntryFields.tsx';
import { hasUnsavedHeader, headerEntries } from '../header/header.ts';
import { deleteLine, saveWorkOrderLine } from '../lines/enterLines.ts';
import { lineKinds } from '../lines/lineKinds.ts';
import { endWorkOrder } from './ending.ts';
import { loadFirst, reload } from './exchange.ts';
import { menuOf } from './menu.ts';
import { type OpenWorkOrder, openWorkOrder } from './openWorkOrder.ts';
import { saveHeader } from './saving.ts';
import { resumeWorkOrder, startWorkOrder } from './starting.ts';

vi.mock('../../ui/dialogs/messages.tsx', () => ({
  showInfo: vi.fn(),
  showError: vi.fn(),
  showToast: vi.fn(),
  confirm: vi.fn(async () => true),
  confirmForPop: async () => true,
}));
vi.mock('../../ui/actions.tsx', () => ({ showActions: vi.fn() }));
vi.mock('../../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn() }));
vi.mock('../../ui/navigation.tsx', () => ({
  open: vi.fn(),
  canOpen: async () => true,
  startWith: vi.fn(),
  stayingHere: vi.fn(() => () => true),
}));
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));
vi.mock('../../pdf/writing/writePdf.ts', () => ({ writePdf: async () => new File(['%PDF'], 'nalog.pdf') }));
vi.stubGlobal('navigator', { onLine: true });

const company = testCompany();
const { store } = company;
connectTo(company);
await signIn(await tokenOf(company, 'servis'));
const type = documentTypes(currentUser()).find((each) => each.type === '8100') ?? expect.fail();
const askColleague = await signedIn(company, 'demo');
const reachable = http.send;

const start = `mutation ($docType: Int!) { startWorkOrder(docType: $docType, data: {
  buyer: { acSubject: "K00001", anRebate: 0 }, startingMileage: 10, endingMileage: 0 }) { acKey } }`;
const addService = (acKey: string, acIdent = 'USL-0101') =>
  answerOf(askColleague(`mutation { addWorkOrderService(data: { acKey: "${acKey}", acIdent: "${acIdent}", quantity: 1 }) { anNo } }`));

let workOrder: OpenWorkOrder;
let acKey: string;

beforeEach(async () => {
  vi.clearAllMocks();
  http.send = reachable;
  // What this device has noted of the last test's work orders: their numbers come again.
  await localData().db.deleteFrom('keyValueStorage').execute();
  ({ acKey } = await answerOf<{ acKey: string }>(askColleague(start, { docType: type.id })));
  await addService(acKey);
  workOrder = openWorkOrder({ type, acKey });
  await reload(workOrder);
});

const choose = (action: string, close = () => {}) =>
  menuOf(workOrder, close)
    .find(({ id }) => id === action)
    ?.run();
const workers = () => store.rows('VeskWorkOrderSpecQuery', { where: { acKey } }).map(({ acWorker }) => acWorker);

test('a header with a field that is wrong isn’t sent, and the workers just chosen stay chosen; then a colleague’s helper stays too', async () => {
  const wrong = { checkValidity: () => false, querySelector: () => null } as unknown as HTMLFormElement;
  workOrder.fields.current = wrong;
  enterHeader(workOrder, { startingMileage: '12.345', otherAcWorkers: ['Luka Jurić'] });
  expect(await saveHeader(workOrder)).toBe(false);
  expect(store.row('THeMove', { acKey })?.anFieldNA).toBe(10);

  workOrder.fields.current = null;
  enterHeader(workOrder, { startingMileage: '12345' });
  await answerOf(askColleague(`mutation { updateWorkOrder(update: { acKey: "${acKey}", otherAcWorkers: ["Šime Lovrić"] }) { acKey } }`));
  expect(await saveHeader(workOrder)).toBe(true);
  expect([store.row('THeMove', { acKey })?.anFieldNA, workers(), workOrder.now().edited]).toEqual([
    12345,
    ['Šime Lovrić', 'Luka Jurić'],
    {},
  ]);
});

const writeNote = (acNote: string) =>
  answerOf(askColleague(`mutation { updateWorkOrder(update: { acKey: "${acKey}", acNote: "${acNote}" }) { acKey } }`));
const savedNote = () => store.row('THeMove', { acKey })?.acNote;

test('whoever writes where a colleague has written meanwhile reads that first, and can put both together', async () => {
  enterHeader(workOrder, { note: 'Zamijenjen ventil' });
  await writeNote('PAZI: plin');
  vi.mocked(confirm).mockResolvedValueOnce(false);
  expect(await saveHeader(workOrder)).toBe(false);
  expect(headerEntries(workOrder.now()).note).toBe('PAZI: plin / Zamijenjen ventil');

  // Nor is what the user's own lost try has written there taken for a colleague's, also when nobody could look at once.
  loseAnswer('UpdateWorkOrder', () => company.faults.add({ operation: 'GetWorkOrder', kind: 'error' }));
  expect([await saveHeader(workOrder), savedNote()]).toEqual([false, 'PAZI: plin / Zamijenjen ventil']);
  enterHeader(workOrder, { note: 'PAZI: plin! Zamijenjen ventil' });
  expect([await saveHeader(workOrder), savedNote()]).toEqual([true, 'PAZI: plin! Zamijenjen ventil']);
  expect(confirm).toHaveBeenCalledOnce();
});

test('what a start has sent doesn’t hide what the office writes there before the work order is opened again', async () => {
  const begun = openWorkOrder({ type });
  enterHeader(begun, { contact: 'Ana', note: '' });
  begun.change({ selectedCustomer: customer({ acSubject: 'K00001' }) });
  await startWorkOrder(begun);
  ({ acKey = '' } = begun.now());
  await writeNote('PAZI: plin');
  enterHeader(begun, { contact: 'Iva' });
  await reload(begun);
  expect([headerEntries(begun.now()), begun.now().edited]).toMatchObject([{ note: 'PAZI: plin', contact: 'Iva' }, { contact: 'Iva' }]);
});

test('whoever takes a work order with another note for the one whose start got no answer keeps what they wrote', async () => {
  const begun = openWorkOrder({ type });
  enterHeader(begun, { contact: 'Ana', signatory: '', note: 'Curi ventil' });
  begun.change({ selectedCustomer: customer({ acSubject: 'K00001' }) });
  loseAnswer('StartWorkOrder');
  await startWorkOrder(begun);
  const [there] = store.rows('THeMove', { where: { acNote: 'Curi ventil' } });
  store.update('THeMove', { acKey: there?.acKey }, { acNote: 'PAZI: plin', acContactPrsn3: 'Iva' });
  vi.mocked(showOptionPicker).mockImplementationOnce(async (_, [first]) => first);
  await startWorkOrder(begun);
  await reload(begun);
  expect(begun.now()).toMatchObject({ acKey: there?.acKey, edited: { note: 'Curi ventil' } });
  expect(headerEntries(begun.now())).toMatchObject({ contact: 'Ana', signatory: 'Iva', note: 'Curi ventil' });
});

test('what was typed while a work order was being started is still in its draft when the user leaves before it is loaded', async () => {
  const begun = openWorkOrder({ type });
  begun.change({ selectedCustomer: customer({ acSubject: 'K00001' }) });
  await startWorkOrder(begun);
  enterHeader(begun, { note: 'Zamijenjen ventil' });
  const loading = loadFirst(begun);
  await begun.close();
  await loading;
  expect(await getText(localData().db, begun.place)).toContain('Zamijenjen ventil');
});

test('a draft doesn’t open any more when its user has gone back before the page was loaded', async () => {
  const leave = vi.fn();
  vi.mocked(stayingHere).mockReturnValueOnce(() => false);
  await resumeWorkOrder({ key: 'draft', draft: { docId: type.id, dateTime: '2026-03-05T10:00:00.000' } }, type, leave);
  expect([leave, open].map((called) => vi.mocked(called).mock.calls)).toEqual([[], []]);
});

test('whom the user leaves out stays when they have entered work meanwhile', async () => {
  await answerOf(askColleague(`mutation { updateWorkOrder(update: { acKey: "${acKey}", otherAcWorkers: ["Šime Lovrić"] }) { acKey } }`));
  await reload(workOrder);
  enterHeader(workOrder, { otherAcWorkers: [] });
  store.update('VeskWorkOrderSpecQuery', { acKey }, { acIdent: 'RAD-0001' });
  await reload(workOrder);
  expect([headerEntries(workOrder.now()).otherAcWorkers, workOrder.now().edited]).toEqual([['Šime Lovrić'], {}]);
});

test('what was changed back is no change, and takes nothing from a colleague', async () => {
  const { note } = headerEntries(workOrder.now());
  enterHeader(workOrder, { note: 'Zamijenjen ventil' });
  enterHeader(workOrder, { note });
  expect(hasUnsavedHeader(workOrder.now())).toBe(false);
  await writeNote('PAZI: plin');
  await reload(workOrder);
  expect([headerEntries(workOrder.now()).note, hasUnsavedHeader(workOrder.now())]).toEqual(['PAZI: plin', false]);
});

test('a line whose deletion got no answer is gone, and so is one that a colleague has deleted', async () => {
  const [line] = workOrder.now().loadedWorkOrder?.workServices ?? [];
  if (!line) expect.fail();
  loseAnswer('DeleteWorkOrderService');
  expect([
    await deleteLine(workOrder, { kind: lineKinds.service, line }),
    await deleteLine(workOrder, { kind: lineKinds.service, line }),
  ]).toEqual([true, true]);
  expect([workOrder.now().loadedWorkOrder?.workServices, vi.mocked(showError).mock.calls]).toEqual([[], []]);
});

test('a line that has got the number of a deleted one is neither changed nor deleted in its place', async () => {
  const [line] = workOrder.now().loadedWorkOrder?.workServices ?? [];
  if (!line) expect.fail();
  const seen = { kind: lineKinds.service, line, sending: beginForm<object>() };
  await answerOf(askColleague(`mutation { deleteWorkOrderService(acKey: "${acKey}", anNo: ${line.anNo}) { anNo } }`));
  await addService(acKey, 'USL-0102');
  expect(await saveWorkOrderLine(workOrder, { ...seen, start: {}, changes: { quantity: '5' } })).toBeUndefined();
  expect(vi.mocked(showError).mock.calls).toEqual([[byKey('line_was_deleted')]]);
  expect(await deleteLine(workOrder, seen)).toBe(true);
  expect(workOrder.now().loadedWorkOrder?.workServices).toMatchObject([{ anNo: line.anNo, acIdent: 'USL-0102', anQty: 1 }]);
});

test('a note that a colleague has written on a line is read before another one takes its place', async () => {
  const [line] = workOrder.now().loadedWorkOrder?.workServices ?? [];
  if (!line) expect.fail();
  const seen = { kind: lineKinds.service, line, sending: beginForm<object>(), start: {} };
  const theirs = `{ acKey: "${acKey}", anNo: ${line.anNo}, acIdent: "USL-0101", quantity: 1, note: "Plin zatvoren" }`;
  await answerOf(askColleague(`mutation { addWorkOrderService(data: ${theirs}) { anNo } }`));
  vi.mocked(confirm).mockClear();
  expect(await saveWorkOrderLine(workOrder, { ...seen, changes: { quantity: '2' } })).toMatchObject({ acNote: 'Plin zatvoren' });
  expect(confirm).not.toHaveBeenCalled();
  vi.mocked(confirm).mockResolvedValueOnce(false);
  expect(await saveWorkOrderLine(workOrder, { ...seen, sending: beginForm(), changes: { note: 'Gotovo' } })).toBeUndefined();
  expect(vi.mocked(confirm).mock.lastCall).toEqual([byKey('replace_colleagues_entries')]);
  const both = { ...seen, sending: beginForm<object>(), changes: { note: 'Plin zatvoren, gotovo' } };
  expect(await saveWorkOrderLine(workOrder, both)).toMatchObject({ acNote: 'Plin zatvoren, gotovo' });
  expect(confirm).toHaveBeenCalledOnce();
});

test('a line that was found again after a lost answer is there once, also when the server refuses its change', async () => {
  const service = { acIdent: 'USL-0102', acName: '', acUm: '' };
  const edited = { kind: lineKinds.service, sending: beginForm<object>(), start: { service, quantity: '1', note: '' } };
  loseAnswer('AddWorkOrderService');
  expect(await saveWorkOrderLine(workOrder, { ...edited, changes: {} })).toBeUndefined();
  company.faults.add({ operation: 'AddWorkOrderService', kind: 'userHandlable' });
  expect(await saveWorkOrderLine(workOrder, { ...edited, changes: { quantity: '200' } })).toBeUndefined();
  expect(await saveWorkOrderLine(workOrder, { ...edited, changes: { quantity: '2' } })).toMatchObject({ acIdent: 'USL-0102', anQty: 2 });
  expect(workOrder.now().loadedWorkOrder?.workServices).toMatchObject([{ acIdent: 'USL-0101' }, { acIdent: 'USL-0102', anQty: 2 }]);
});

test('another article in a line whose answer got lost doesn’t make it another line, nor does work that fills an empty one', async () => {
  const [line] = workOrder.now().loadedWorkOrder?.workServices ?? [];
  if (!line) expect.fail();
  const changes = { service: { acIdent: 'USL-0102', acName: '', acUm: '' } };
  const edited = { kind: lineKinds.service, line, sending: beginForm<object>(), start: lineKinds.service.entryOf(line), changes };
  loseAnswer('AddWorkOrderService');
  expect(await saveWorkOrderLine(workOrder, edited)).toBeUndefined();
  expect(await saveWorkOrderLine(workOrder, edited)).toMatchObject({ anNo: line.anNo });

  await answerOf(askColleague(`mutation { updateWorkOrder(update: { acKey: "${acKey}", otherAcWorkers: ["Šime Lovrić"] }) { acKey } }`));
  await reload(workOrder);
  const [work] = workOrder.now().loadedWorkOrder?.workSpec ?? [];
  if (!work) expect.fail();
  store.update('VeskWorkOrderSpecQuery', { acKey }, { acIdent: 'RAD-0001' });
  expect(await deleteLine(workOrder, { kind: lineKinds.specification, line: work })).toBe(false);
  expect(vi.mocked(showError).mock.lastCall).toEqual([byKey('line_was_filled_in')]);
  const filled = {
    kind: lineKinds.specification,
    line: work,
    sending: beginForm<object>(),
    start: {},
    changes: { note: 'Ispušni ventil' },
  };
  expect(await saveWorkOrderLine(workOrder, filled)).toMatchObject({ acIdent: 'RAD-0001', _AcNote2: 'Ispušni ventil' });
});

test('a device is claimed once, though the answer got lost and nobody could look', async () => {
  await answerOf(askColleague(`mutation { addWorkOrderReception(data: { acKey: "${acKey}", acIdent: "UPB-0001", anQty: 1 }) { anNo } }`));
  await reload(workOrder);
  vi.mocked(showActions).mockImplementation(async (_, actions) => actions.find(({ id }) => id === 'add_article')?.run());
  loseAnswer('AddWorkOrderReclamation', () => company.faults.add({ operation: 'GetWorkOrder', kind: 'error' }));
  await lineKinds.reclamations.pick(workOrder);
  expect(workOrder.now().mayBeOld).toBe(true);
  await lineKinds.reclamations.pick(workOrder);
  const { mayBeOld, loadedWorkOrder } = workOrder.now();
  expect([mayBeOld, loadedWorkOrder?.workReclamations?.length]).toEqual([undefined, 1]);
});

test('whoever waits for a work order that is copied waits until the copy is closed too', async () => {
  const close = vi.fn();
  vi.mocked(open).mockImplementation(async () => void expect(close).not.toHaveBeenCalled());
  await choose('duplicate', close);
  expect(vi.mocked(open).mock.calls).toEqual([['workOrder', { type, acKey: expect.stringMatching(/^\d\d8100/) }]]);
  expect(close).toHaveBeenCalledOnce();
});

const [before, drawn] = [Uint8Array.of(1), Uint8Array.of(2)];

/** The user ends the work order; the customer signs what they see, unless their signature stands there already. */
async function end(meanwhile?: () => Promise<unknown>) {
  let shown: Uint8Array | undefined;
  vi.mocked(open).mockImplementation((async (_: string, { existingSignature }: PdfPageProps) => {
    shown = existingSignature;
    await meanwhile?.();
    return { signature: existingSignature ?? drawn, pdf: new File(['%PDF'], 'nalog.pdf') };
  }) as never);
  await endWorkOrder(workOrder);
  return shown && [...shown];
}

const refuseEnd = () => {
  http.send = async (address, request) =>
    String(request?.body).includes('"EndWorkOrder"')
      ? Response.json({ errors: [{ message: 'Baza je zaključana' }] })
      : reachable(address, request);
};

test.each([
  ['a signature from a failed try counts', false, false, [...drawn], 0],
  ['what has changed since is signed anew', false, true, undefined, 1],
  ['a signature given in advance stays, whatever changes', true, true, [...before], 0],
])('when a work order is ended again, %s', async (_, isInAdvance, changes, expected, told) => {
  if (isInAdvance) {
    vi.mocked(open).mockResolvedValue({ signature: before, pdf: new File([], '') } as never);
    await choose('temporary_signature');
  }
  refuseEnd();
  await end();
  if (changes) await addService(acKey);
  http.send = reachable;
  expect([await end(), vi.mocked(showInfo).mock.calls.length]).toEqual([expected, told]);
  expect(store.row('THeMove', { acKey })?.adFieldDA).toBeTruthy();
});

test('what a colleague enters while the customer reads is on the paper before the work order ends', async () => {
  await end(() => addService(acKey));
  expect([store.row('THeMove', { acKey })?.adFieldDA, vi.mocked(showInfo).mock.calls.length]).toEqual([null, 1]);
  expect(await end()).toBeUndefined();
  expect(store.row('THeMove', { acKey })?.adFieldDA).toBeTruthy();
});

test('a work order that somebody wanted to start or end without a connection is still to be concluded', async () => {
  const left = async () => (await selectToConclude(localData().db, [type]).execute()).map(({ key }) => key);
  const begun = openWorkOrder({ type });
  begun.change({ selectedCustomer: customer({}), selectedBuyer: customer({}) });
  http.send = () => Promise.reject(new TypeError('Failed to fetch'));
  await startWorkOrder(begun);
  await begun.keep();
  await endWorkOrder(workOrder);
  expect(new Set(await left())).toEqual(new Set([begun.place.key, acKey]));
  http.send = reachable;
  await startWorkOrder(begun);
  await begun.forget();
  await end();
  expect(await left()).toEqual([]);
});
