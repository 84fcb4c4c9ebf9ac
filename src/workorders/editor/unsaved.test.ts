/*
 * The tests play the end of the app and its next start. One OpenWorkOrder takes entries and its
 * writer puts them into the device's storage; a second one with the same key is loaded from the
 * test server and offered what was kept. The two share nothing but storage and server, so whatever
 * appears in the second has been written and read back. Each test connects to a test company of
 * its own, signs in and waits for the writer before it opens the work order again.
 */
import { expect, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { beginForm } from '../../offline/lostAnswers/sentForms.ts';
import { connectTo, loseAnswer } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { countToConclude } from '../../storage/drafts/toConclude.ts';
import { localData } from '../../storage/localData.ts';
import { confirm } from '../../ui/dialogs/messages.tsx';
import { showSheet } from '../../ui/dialogs/sheets.tsx';
import { open } from '../../ui/navigation.tsx';
import { enterHeader } from '../header/EntryFields.tsx';
import { colleaguesEntries, headerEntries } from '../header/header.ts';
import { saveWorkOrderLine } from '../lines/enterLines.ts';
import { lineKinds } from '../lines/lineKinds.ts';
import { offerUnsavedEntries } from '../lines/unsavedEntries.tsx';
import { reload } from './exchange.ts';
import { mayDropHeader } from './menu.ts';
import { openWorkOrder } from './openWorkOrder.ts';
import { readUnsavedEntries } from './unsaved.ts';

// Questions are answered with yes unless a test says otherwise, and the calls are recorded, so a
// test can also show that nobody was asked.
vi.mock('../../ui/dialogs/messages.tsx', () => ({
  confirm: vi.fn(async () => true),
  confirmForPop: async () => true,
  showError: vi.fn(),
}));
vi.mock('../../ui/dialogs/sheets.tsx', () => ({ showSheet: vi.fn() }));
// The page counts as never left: stayingHere gives a check that is true whenever it is called.
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn(), stayingHere: () => () => true }));
// All of the real module stays except the opening of the database. vi.mock is lifted above the
// imports, so the test storage is imported only when it is needed.
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));
vi.stubGlobal('navigator', { onLine: true });
const close = vi.fn();

test('what was entered on a started work order is there after the end of the app, until the user leaves it without saving', async () => {
  const company = testCompany();
  connectTo(company);
  await signIn(await tokenOf(company, 'servis'));
  const type = documentTypes(currentUser()).find((each) => each.type === '8000') ?? expect.fail();
  // A null adFieldDA picks a work order that hasn't ended; without such a row in the test data the
  // test fails here instead of going on with no key.
  const acKey = company.store.row('THeMove', { acDocType: '8000', adFieldDA: { eq: null } })?.acKey ?? expect.fail();
  const ended = openWorkOrder({ type, acKey });
  await reload(ended);
  enterHeader(ended, { note: 'Zamijenjen ventil' });
  const picture = new File(['picture'], 'kotao.png');
  // A form that was sent once, at triedAt, with no result noted: after the restart it must still
  // be known that the server may have the line already.
  const sending = { ...beginForm<object>(), tries: [{ picture, description: '' }], triedAt: '2026-03-05T10:00:00.000Z' };
  ended.change({ openLine: { list: 'workImages', start: { picture, description: '' }, changes: { description: 'Kotao' }, sending } });
  // Changes only ask for a write soon. Without waiting for it, the next opening could read the
  // storage before the entries are in it.
  await ended.unsaved.finish();
  // Nobody is asked about what still stands before them.
  await offerUnsavedEntries(ended, close);
  expect(confirm).not.toHaveBeenCalled();

  // A colleague writes into the same field after the user's entry, so the reopened work order has
  // to keep the two notes apart.
  const askColleague = await signedIn(company, 'demo');
  await answerOf(askColleague(`mutation { updateWorkOrder(update: { acKey: "${acKey}", acNote: "PAZI: plin" }) { acKey } }`));
  const workOrder = openWorkOrder({ type, acKey });
  await reload(workOrder);
  // The form opens again, and is left.
  vi.mocked(open).mockImplementation(async () => workOrder.change({ openLine: undefined }));
  await offerUnsavedEntries(workOrder, close);
  // The user's note is still the entry, and the colleague's is reported beside it instead of being
  // lost or taking its place.
  expect([headerEntries(workOrder.now()).note, colleaguesEntries(workOrder.now())]).toEqual(['Zamijenjen ventil', { note: 'PAZI: plin' }]);
  const [, form] = vi.mocked(open).mock.lastCall as unknown as [string, { changes: { picture: File }; sending: typeof sending }];
  // The bytes of the picture are stored apart from the text, and readUnsavedEntries puts them back
  // into changes as a new File. Reading its text shows that the content survived, not just the
  // entry.
  expect([await form.changes.picture.text(), form.changes]).toMatchObject(['picture', { description: 'Kotao' }]);
  // In earlier tries only the size of a picture is written: 'picture' has 7 letters, so { size: 7
  // } comes back in place of the File.
  expect(form.sending).toMatchObject({ triedAt: sending.triedAt, tries: [{ picture: { size: 7 } }] });

  await mayDropHeader(workOrder);
  await workOrder.close();
  expect(await readUnsavedEntries(localData().db, acKey)).toBeUndefined();
});

test('the first page names a work order on which something is missing, also once it has ended, until the user drops that', async () => {
  const company = testCompany();
  connectTo(company);
  await signIn(await tokenOf(company, 'servis'));
  const types = documentTypes(currentUser());
  const type = types.find((each) => each.type === '8000') ?? expect.fail();
  const acKey = company.store.row('THeMove', { acDocType: '8000', adFieldDA: { eq: null } })?.acKey ?? expect.fail();
  const { db } = localData();
  // Counts over all document types of the user, as the work orders to be named aren't looked up by
  // key here.
  const named = async () => (await countToConclude(db, types).executeTakeFirstOrThrow()).count;
  const openAgain = async () => {
    const workOrder = openWorkOrder({ type, acKey });
    await reload(workOrder);
    await offerUnsavedEntries(workOrder, close);
    return workOrder;
  };

  const workOrder = await openAgain();
  const service = { acIdent: 'USL-0101', acName: 'Čišćenje', acUm: 'KOM' };
  const line = { list: 'workServices', start: { service, quantity: '1', note: 'Gotovo' }, sending: beginForm<object>() };
  workOrder.change({ openLine: line });
  // The answer to the next adding of a service gets lost, so the line stays among the unsaved
  // entries and the count is 1.
  loseAnswer('AddWorkOrderService');
  await saveWorkOrderLine(workOrder, { ...line, kind: lineKinds.service, changes: {} });
  await workOrder.unsaved.finish();
  expect(await named()).toBe(1);
  company.store.update('THeMove', { acKey }, { adFieldDA: new Date().toISOString() });
  await openAgain();
  // Loaded again, the work order lacks nothing of what was kept: no sheet appears, and the count
  // falls from 1 to 0 although the work order has ended.
  expect(showSheet).not.toHaveBeenCalled();
  expect(await named()).toBe(0);

  // The longer note isn't on the server. openLine has to be a new object, because the writer's
  // subscription compares by reference and would miss a change made in place.
  workOrder.change({ openLine: { ...line, changes: { note: 'Gotovo, i plin je zatvoren' } } });
  await workOrder.unsaved.finish();
  await openAgain();
  expect(showSheet).toHaveBeenCalledOnce();
  // The mocked sheet answers undefined, which decides nothing: the entries stay and the work order
  // is still named.
  expect(await named()).toBe(1);
  // An answer of false, unlike undefined, drops the entries, and the count returns to 0.
  vi.mocked(showSheet).mockResolvedValueOnce(false);
  await openAgain();
  expect(await named()).toBe(0);
});

test('who changed nothing but the piece in a line is asked about that, as long as the work order lacks it, and decides or leaves', async () => {
  const company = testCompany();
  connectTo(company);
  await signIn(await tokenOf(company, 'servis'));
  const type = documentTypes(currentUser()).find((each) => each.type === '8000') ?? expect.fail();
  const acKey = company.store.row('THeMove', { acDocType: '8000', adFieldDA: { eq: null } })?.acKey ?? expect.fail();
  const workOrder = openWorkOrder({ type, acKey });
  await reload(workOrder);
  const kind = lineKinds.material;
  const start = { material: { acIdent: 'ALE-0002' }, acSerialNo: 'SN000135001S', name: 'Pila', quantity: '1', note: '' };
  const line = await saveWorkOrderLine(workOrder, { kind, start, changes: {}, sending: beginForm<object>() });
  const changes = { acSerialNo: 'SN000135002S' };
  // The form begins with the saved line's own entries, so the serial number is the only difference
  // that can lead to a question.
  workOrder.change({ openLine: { list: kind.list, line, start: kind.entryOf(line ?? {}), changes, sending: beginForm<object>() } });
  await workOrder.unsaved.finish();
  // The count of questions starts anew, and undefined stands for a user who answers neither yes
  // nor no.
  vi.mocked(confirm).mockClear().mockResolvedValue(undefined);
  const openAgain = async () => {
    const again = openWorkOrder({ type, acKey });
    await reload(again);
    await offerUnsavedEntries(again, close);
  };
  await openAgain();
  expect(confirm).toHaveBeenCalledOnce();
  // Without a decision the work order is closed, and the entries are kept for the next opening.
  expect(close).toHaveBeenCalledOnce();
  // The changed piece is now saved directly, past the open form, so the kept entries remain but
  // the work order no longer lacks them.
  await kind.save({ ...start, ...changes }, workOrder, line);
  await openAgain();
  // Still the one call from before: the second opening asked nothing.
  expect(confirm).toHaveBeenCalledOnce();
});
