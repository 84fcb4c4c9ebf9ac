/*
 * Saves lines of six kinds against the dev server's test company, loses answers and requests on
 * purpose, and counts what the work order then holds. A colleague starts the one work order that
 * all cases share; each case counts just the kind that it enters. Within a case the steps build on
 * one another, from one line to two to three, so their order matters.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../../dev-server/core/asking.ts';
import { testCompany } from '../../../dev-server/core/testCompany.ts';
import { beginForm } from '../../offline/sentForms.ts';
import { useServer } from '../../server/environment.ts';
import { connectTo, loseAnswer, loseRequest } from '../../server/testing.ts';
import { currentUser, signIn } from '../../session/session.ts';
import { documentTypes } from '../../session/user.ts';
import { showInfo } from '../../ui/dialogs/messages.tsx';
import { reload } from '../editor/exchange.ts';
import { type OpenWorkOrder, openWorkOrder } from '../editor/openWorkOrder.ts';
import type { LineTab } from '../editor/workOrder.ts';
import { saveWorkOrderLine } from './enterLines.ts';
import { lineKinds } from './lineKinds.ts';
import { linesOfKind } from './merging.ts';

// `confirm` is left out, so a save that came to ask the user something would fail here.
vi.mock('../../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn(), showError: vi.fn() }));
vi.mock('../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn(), stayingHere: () => () => true }));
// The rest of the module stays real. The test storage is imported inside the function because
// vi.mock is moved above the imports.
vi.mock('../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../storage/testing.ts')).openTestData(userId),
}));
vi.stubGlobal('navigator', { onLine: true });

const company = testCompany();
const colleague = await signedIn(company, 'demo');
let workOrder: OpenWorkOrder;

beforeAll(async () => {
  connectTo(company);
  await signIn(await tokenOf(company, 'servis'));
  useServer.setState({ basePath: 'https://company.example' });
  const type = documentTypes(currentUser()).find((each) => each.type === '8000') ?? expect.fail();
  const data = '{ buyer: { acSubject: "K00001", anRebate: 0 }, startingMileage: 0, endingMileage: 0 }';
  const started = colleague(`mutation { startWorkOrder(docType: ${type.id}, data: ${data}) { acKey } }`);
  workOrder = openWorkOrder({ type, acKey: (await answerOf<{ acKey: string }>(started)).acKey });
  // Fills the store, from which saving and counting read the work order.
  await reload(workOrder);
});

const time = (hours: string) => ({ hours, minutes: '' });
const work = { acIdent: 'RAD-0001', acName: null };
const material = { acIdent: 'VIJ-0001', acName: 'Vijak', acUm: 'KOM' };
const device = { acIdent: 'UPB-0001', acName: 'Bojler', acUm: 'KOM', acSetOfItem: '200' };
/**
 * Every image entered here has these seven bytes and an empty description, so the lines can't be
 * told apart by their content.
 */
const picture = new File(['picture'], 'kotao.png');

/**
 * The operation is the name by which a case tells the test server what to lose.
 */
const entries: [LineTab, operation: string, entry: object][] = [
  ['service', 'AddWorkOrderService', { service: { acIdent: 'USL-0101', acName: '', acUm: '' }, quantity: '1', note: '' }],
  ['material', 'AddWorkOrderMaterial', { material, name: '', quantity: '3', note: '' }],
  ['reclamations', 'AddWorkOrderReclamation', { service: { acIdent: 'USL-0101', acName: '', acUm: '' }, quantity: '1', note: '' }],
  ['reception', 'AddWorkOrderReception', { article: device, name: '', inventoryNumber: '', serialNumber: '', fault: '' }],
  [
    'specification',
    'AddWorkOrderSpec',
    { work, acWorker: 'Luka Jurić', driver: null, day: '2026-03-05', start: time('8'), end: time('9'), kilometres: '', note: '' },
  ],
  ['images', 'AddWorkOrderImage', { picture, description: '' }],
];

test.each(entries)(
  '%s: a line is there once, beside an equal one, though an answer or the request itself gets lost',
  async (tab, operation, start) => {
    const kind = lineKinds[tab];
    // Loads first, so that the count comes from the server and not from what a save has put into
    // the store.
    const present = async () => {
      await reload(workOrder);
      return linesOfKind(workOrder.now().loadedWorkOrder, kind).length;
    };
    // Each call begins a form of its own. The function it returns may be called repeatedly: those
    // are tries of the same form, which share `sending`.
    const enter = () => {
      const edited = { kind, sending: beginForm<object>(), start, changes: {} };
      return () => saveWorkOrderLine(workOrder, edited);
    };
    expect(await enter()()).toBeTruthy();

    const first = enter();
    loseAnswer(operation);
    // The server made the line, but its answer was lost. The second try finds that line instead of
    // making another, so there are 2 and not 3. The array is evaluated from left to right, which
    // keeps the tries in order.
    expect([await first(), !!(await first()), await present()]).toEqual([undefined, true, 2]);

    const second = enter();
    loseRequest(operation);
    // This time nothing reached the server. A second try right away doesn't send the line again
    // either, and the count stays at 2.
    expect([await second(), await second(), await present()]).toEqual([undefined, undefined, 2]);
    expect(showInfo).toHaveBeenCalled();
    // Without fake timers this moves only the date, so real waiting goes on as usual. With the
    // clock 31 seconds ahead, the third try makes the line.
    vi.setSystemTime(Date.now() + 31_000);
    expect([!!(await second()), await present()]).toEqual([true, 3]);
    vi.useRealTimers();
  },
);
