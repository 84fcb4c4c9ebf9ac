import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../dev-server/core/asking.ts';
import type { THeOrderItem } from '../../dev-server/core/rows.generated.ts';
import { testCompany } from '../../dev-server/core/testCompany.ts';
import { giveOutSaved } from '../documents/concluding/giveOut.ts';
import { readableKey } from '../documents/readableKey.ts';
import type { Barcode } from '../scanning/codes/barcode.ts';
import { connectTo, loseAnswer } from '../server/testing.ts';
import { http } from '../server/transport.ts';
import { currentUser, signIn, signOut } from '../session/session.ts';
import { type DocumentTypePair, documentTypes } from '../session/user.ts';
import { moveToBin, putText } from '../storage/drafts/keyValues.ts';
import { type Files, filesInMemory } from '../storage/engine/files.ts';
import { localData } from '../storage/localData.ts';
import { sqliteForTests } from '../storage/testing.ts';
import { byKey } from '../text/texts.ts';
import { confirm, showError, showInfo, showSnackBar } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { open } from '../ui/navigation.tsx';
import { concludePicking, refresh } from './conclude.ts';
import type { OpenPicking } from './openPicking.ts';
import { focusedLine } from './picking.ts';
import type { PickingDraft } from './pickingDraft.ts';
import { leavePicking, pickOrder } from './pickOrder.ts';
import { keepReserved } from './reservation.ts';

vi.hoisted(() => vi.stubEnv('VITE_PRODUCTION_SERVER', 'https://company.example'));
vi.mock('../ui/dialogs/messages.tsx', () => ({
  showInfo: vi.fn(),
  showError: vi.fn(),
  showToast: vi.fn(),
  showSnackBar: vi.fn(),
  confirm: vi.fn(),
}));
vi.mock('../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn() }));
vi.mock('../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn(), canOpen: async () => true, stayingHere: () => () => true }));
vi.mock('../documents/concluding/giveOut.ts', () => ({ giveOutSaved: vi.fn() }));
vi.mock('../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../storage/testing.ts')).openTestData(userId, disk),
}));
vi.stubGlobal('navigator', { onLine: true });

const company = testCompany();
connectTo(company);
const { store } = company;
let disk: Files;

beforeEach(async () => {
  disk = filesInMemory(await sqliteForTests());
  vi.mocked(confirm).mockResolvedValue(true);
  await signOut();
  await signIn(await tokenOf(company, 'demo'));
});

const typeWith = (code: string) => documentTypes(currentUser()).find(({ type }) => type === code) ?? expect.fail();

/** Opens an order like a worker who scans it or taps it in the list. */
async function openOrder(acKey: string, modifierChar?: string, pair?: DocumentTypePair, to = '3300'): Promise<OpenPicking> {
  vi.mocked(open).mockClear();
  expect(await pickOrder({ from: typeWith('0100'), acKey, to: typeWith(to), modifierChar, pair })).toBe(true);
  const [, { picking }] = vi.mocked(open).mock.lastCall as unknown as [string, { picking: OpenPicking }];
  return picking;
}

test.each<[string, kept: (Partial<PickingDraft> & { isInBin?: boolean })[], goesOnWith: number | undefined]>([
  ['is gone on with', [{}], 0],
  ['is gone on with when it is the newest', [{}, {}], 1],
  ['is gone on with though its conclusion got no answer', [{ triedSubmittingGeneric: { documentType: 33 } as never }], 0],
  ['stays as it is when it lies in the bin', [{ isInBin: true }], undefined],
  ['stays as it is when it becomes another document', [{ docId: 1 }], undefined],
  ['stays as it is when it is of another order', [{ ackey: '2601000000001' }], undefined],
  ['stays as it is when it is of other goods of the order', [{ modifierChar: '3' }], undefined],
])('a picking that the device keeps %s', async (_, kept, expected) => {
  const acKey = '2601000000012';
  for (const [index, { isInBin, ...fields }] of kept.entries()) {
    const draft = { uid: `kept ${index}`, docId: typeWith('3300').id, ackey: `${acKey} `, items: [], ...fields };
    const place = { context: 'picking_documents', key: draft.uid, userDocId: draft.docId } as const;
    await putText(localData().db, place, JSON.stringify(draft));
    if (isInBin) await moveToBin(localData().db, place);
  }
  const { uid } = (await openOrder(acKey, '2')).state.getState().draft;
  expect(kept.findIndex((_, index) => uid === `kept ${index}`)).toBe(expected ?? -1);
});

/** Ana picks an order of five pieces of one article; Marko would like to. */
/** The numbers begin anew each year. */
const openOrderKey = () => store.row('THeOrder', { acDocType: '0100', acStatus: '1' })?.acKey ?? expect.fail();

async function orderOfFive() {
  const line = store.row('THeOrderItem', { anQtyDispDoc: 0, acKeyNavigation: { acDocType: '0100' } });
  const { acKey = '', acIdent = '', anNo = 0 } = line as { acKey?: string; acIdent?: string; anNo?: number };
  store.remove('THeOrderItem', { acKey, anNo: { neq: anNo } });
  store.update('THeOrderItem', { acKey, anNo }, { anQty: 5, anReserved: 0 });
  store.put('THeStock', { acIdent, acWarehouse: 'SKL-ZG' }, { anStock: 100, anReserved: 0 });
  const begin = async () => {
    const opened = await openOrder(acKey);
    await refresh(opened);
    return opened;
  };
  const picking = await begin();
  const marko = await signedIn(company, 'skladiste');
  return {
    picking,
    begin,
    async conclude(picked: number) {
      picking.happen({ type: 'quantity', id: anNo, quantity: picked });
      picking.happen({ type: 'focus', id: anNo });
      picking.happen({ type: 'confirm' });
      vi.mocked(showInfo).mockClear();
      await concludePicking(picking);
    },
    change: (values: Partial<THeOrderItem>) => store.update('THeOrderItem', { acKey, anNo }, values),
    end: () => store.update('THeOrder', { acKey }, { acStatus: '9' }),
    remove: () => store.remove('THeOrder', { acKey }),
    reserveForMarko: () => answerOf<boolean>(marko(`mutation { checkIfDocumentIsReserved(acKey: "${acKey}", isMove: false) }`)),
    dispatchForMarko(quantity: number) {
      store.update('THeOrderItem', { acKey, anNo }, { anQtyDispDoc: dispatched() + quantity });
      store.remove('DocumentReservation', { acKey });
    },
    dispatched,
  };
  function dispatched() {
    return store.row('THeOrderItem', { acKey, anNo })?.anQtyDispDoc ?? 0;
  }
}

const told = () => vi.mocked(showInfo).mock.calls.map(([text]) => text);

test('what is picked after an answer was lost has the order reserved too', async () => {
  const { picking, conclude, reserveForMarko, dispatched } = await orderOfFive();
  loseAnswer('CreateMoveFromAnotherDocument');
  await conclude(2);
  const stop = keepReserved(picking, expect.fail);
  onTestFinished(stop);
  await expect.poll(() => store.count('DocumentReservation')).toBe(1);
  expect(await reserveForMarko()).toBe(false);
  stop();
  await conclude(4);
  expect(told()).toEqual([byKey('picked_document_is_saved_rest_stays')]);
  await concludePicking(picking);
  expect(dispatched()).toBe(4);
  expect(await reserveForMarko()).toBe(true);
});

test('what is picked after an answer was lost is not sent when somebody else has the order by then', async () => {
  const { picking, conclude, begin, reserveForMarko, dispatchForMarko, dispatched } = await orderOfFive();
  loseAnswer('CreateMoveFromAnotherDocument');
  await conclude(2);
  expect(await reserveForMarko()).toBe(true);
  await conclude(4);
  expect(told()).toEqual([byKey('picked_document_is_saved_rest_stays'), byKey('order_taken_picking_stays')]);
  expect([dispatched(), picking.isOpen()]).toEqual([2, false]);

  dispatchForMarko(2);
  const rest = await begin();
  expect(rest.state.getState().draft.items).toMatchObject([{ totalCount: 1, totalScanned: 2 }]);
  expect(told().at(-1)).toBe(byKey('picked_more_than_still_open'));
});

test.each([
  ['is found by its time and its goods', 'lost', true, 0],
  ['is the one that the worker names, where the server keeps no time', 'lost', false, 1],
  ["isn't there, and nobody is asked", 'error', true, 0],
] as const)('the document of a lost answer %s, also when others have changed the order since', async (_, kind, keepsTime, questions) => {
  const { picking, conclude, dispatchForMarko, dispatched } = await orderOfFive();
  company.faults.add({ operation: 'CreateMoveFromAnotherDocument', kind });
  await conclude(2);
  dispatchForMarko(1);
  if (!keepsTime) store.update('THeMove', { acDocType: '3300' }, { adDateTimePrint: null });
  vi.mocked(showOptionPicker).mockClear();
  vi.mocked(showOptionPicker).mockImplementation(async (_, options) => (kind === 'lost' ? options[0] : options.at(-1)));
  await conclude(3);
  await concludePicking(picking);
  expect([dispatched(), vi.mocked(showOptionPicker).mock.calls.length]).toEqual([4, questions]);
});

test('whoever throws a picking away after a lost answer reads that its document is there', async () => {
  const { picking, conclude } = await orderOfFive();
  loseAnswer('CreateMoveFromAnotherDocument');
  await conclude(2);
  vi.mocked(confirm).mockResolvedValue(false);
  expect(await leavePicking(picking)).toBe(true);
  expect(told()).toEqual([byKey('document_is_saved_already')]);
});

test('whoever concludes while the order is still being loaded isn’t asked about the document that is just being saved', async () => {
  const { picking, conclude } = await orderOfFive();
  company.faults.add({ operation: 'CheckIfDocumentIsReserved', kind: 'slow', milliseconds: 300 });
  company.faults.add({ operation: 'CreateMoveFromAnotherDocument', kind: 'slow', milliseconds: 800 });
  await Promise.all([refresh(picking), conclude(3)]);
  expect(told()).toEqual([]);
});

test('a document without goods is not made of an order', async () => {
  const { conclude, dispatched } = await orderOfFive();
  const before = store.count('THeMove');
  await conclude(0);
  expect([store.count('THeMove'), dispatched()]).toEqual([before, 0]);
});

test('an order in another currency is not picked where its prices would be sent as if they were euros', async () => {
  const acKey = openOrderKey();
  store.update('THeOrder', { acKey }, { acCurrency: 'USD' });
  const pair = currentUser()?.documentTypePairs?.find((each) => each?.adminAllowChangingItemPrice) ?? expect.fail();
  const picking = await openOrder(acKey, undefined, pair);
  expect(await refresh(picking)).toBe(false);
  expect(picking.isOpen()).toBe(false);
  expect(vi.mocked(showError)).toHaveBeenLastCalledWith(byKey('document_x_is_in_currency_y', readableKey(acKey), 'USD'));
});

test('that there is too little of an article is said no longer than the article is in front', async () => {
  Object.assign(typeWith('3300'), { adminItemQuantityMustBeInStock: true });
  const { picking } = await orderOfFive();
  const hide = vi.fn();
  vi.mocked(showSnackBar).mockReturnValueOnce(hide);
  picking.happen({ type: 'quantity', id: focusedLine(picking.state.getState())?.id ?? 0, quantity: 101 });
  expect(hide).not.toHaveBeenCalled();
  picking.happen({ type: 'skip' });
  expect(hide).toHaveBeenCalled();
});

test('who concludes reads first what the office has added to the order meanwhile', async () => {
  const { conclude, change } = await orderOfFive();
  change({ anQty: 7 });
  await conclude(5);
  expect(vi.mocked(confirm)).toHaveBeenLastCalledWith(expect.stringContaining('order_was_raised'));
});

test('the rest of an order that was ended is picked only if the worker wants it', async () => {
  const { begin, conclude, change, end, dispatched, reserveForMarko } = await orderOfFive();
  end();
  vi.mocked(confirm).mockResolvedValueOnce(false);
  await conclude(3);
  expect(dispatched()).toBe(0);
  await conclude(3);
  expect(dispatched()).toBe(3);
  change({ anQty: 6 });
  end();
  vi.mocked(confirm).mockResolvedValueOnce(false);
  expect((await begin()).isOpen()).toBe(false);
  expect(await reserveForMarko()).toBe(true);
});

test('whoever opens an order that was deleted reads so', async () => {
  const { begin, remove } = await orderOfFive();
  remove();
  expect((await begin()).isOpen()).toBe(false);
  expect(vi.mocked(showError)).toHaveBeenLastCalledWith(byKey('order_was_deleted'));
});

test("a bill that needs the till's own code is refused before anything is picked", async () => {
  const acKey = openOrderKey();
  store.update('THeOrder', { acKey }, { acReceiver: 'GOTOVINA', acPayMethod: '1', acCurrency: 'EUR' });
  const picking = await openOrder(acKey, undefined, undefined, '3000');
  expect(await refresh(picking)).toBe(false);
  expect(picking.isOpen()).toBe(false);
  expect(vi.mocked(showError)).toHaveBeenLastCalledWith(byKey('picked_bill_needs_the_till'));
});

test('an order is free for others when its picking turns out to be concluded: nothing more is picked meanwhile, and no paper waits for that', async () => {
  const { picking, conclude, reserveForMarko, dispatched } = await orderOfFive();
  loseAnswer('CreateMoveFromAnotherDocument');
  await conclude(2);
  const { send } = http;
  const isGivenOut = new Promise<void>((resolve) => vi.mocked(giveOutSaved).mockImplementationOnce(async () => resolve()));
  http.send = async (...request) => {
    if (String(request[1]?.body).includes('UnreserveDocument')) {
      http.send = send;
      expect(picking.happen({ type: 'scan', code: { gtin: '1' } as Barcode })).toEqual([{ type: 'tooLate', code: '1' }]);
      await isGivenOut;
    }
    return send(...request);
  };
  await refresh(picking);
  expect(dispatched()).toBe(2);
  expect(await reserveForMarko()).toBe(true);
});
