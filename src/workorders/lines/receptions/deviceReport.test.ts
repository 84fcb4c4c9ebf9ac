import { expect, test, vi } from 'vitest';
import { answerOf, signedIn, tokenOf } from '../../../../dev-server/core/asking.ts';
import { testCompany } from '../../../../dev-server/core/testCompany.ts';
import { connectTo } from '../../../server/testing.ts';
import { currentUser, signIn } from '../../../session/session.ts';
import { documentTypes } from '../../../session/user.ts';
import { putText } from '../../../storage/drafts/keyValues.ts';
import { localData } from '../../../storage/localData.ts';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { open } from '../../../ui/navigation.tsx';
import { reload } from '../../editor/exchange.ts';
import { openWorkOrder } from '../../editor/openWorkOrder.ts';
import { fillInReport, presentReport, reportName } from './deviceReport.ts';

vi.mock('../../../ui/dialogs/messages.tsx', () => ({ showInfo: vi.fn(), showError: vi.fn(), confirm: async () => false }));
vi.mock('../../../ui/dialogs/optionPicker.tsx', () => ({ showOptionPicker: vi.fn() }));
vi.mock('../../../ui/navigation.tsx', () => ({ open: vi.fn(), startWith: vi.fn(), stayingHere: () => () => true }));
vi.mock('../../../storage/localData.ts', async (original) => ({
  ...(await original<object>()),
  openLocalData: async (userId: string) => (await import('../../../storage/testing.ts')).openTestData(userId),
}));
vi.stubGlobal('navigator', { onLine: true });

test('a report that waits on the phone doesn’t hide a colleague’s newer one: the user reads what differs, and chooses', async () => {
  const company = testCompany();
  connectTo(company);
  await signIn(await tokenOf(company, 'servis'));
  const askColleague = await signedIn(company, 'demo');
  const type = documentTypes(currentUser()).find((each) => each.type === '8000') ?? expect.fail();
  const { acKey } = await answerOf<{ acKey: string }>(
    askColleague(
      `mutation { startWorkOrder(docType: ${type.id}, data: { buyer: { acSubject: "K00001", anRebate: 0 }, startingMileage: 0, endingMileage: 0 }) { acKey } }`,
    ),
  );
  await answerOf(askColleague(`mutation { addWorkOrderReception(data: { acKey: "${acKey}", acIdent: "UPB-0001", anQty: 1 }) { anNo } }`));
  const workOrder = openWorkOrder({ type, acKey });
  await reload(workOrder);
  const [device] = workOrder.now().loadedWorkOrder?.workReceptions ?? [];
  if (!device) expect.fail();
  const counted = async () => JSON.parse((await presentReport(device))?.text ?? '{}').pressure;

  vi.mocked(open).mockResolvedValue({ pressure: '20' } as never);
  company.faults.add({ operation: 'setTHeMoveItemFieldValue', kind: 'error' });
  await fillInReport(device, workOrder);
  expect([await counted(), vi.mocked(showOptionPicker).mock.calls]).toEqual(['20', []]);

  const field = { acKey, anNo: device.anNo ?? 0, fieldName: reportName, fieldValue: '{"pressure":"23"}' };
  company.store.insert('THeMoveItemFieldValue', field);
  vi.mocked(showOptionPicker).mockImplementationOnce(async (_, [own]) => own);
  expect([await counted(), await counted()]).toEqual(['20', '20']);
  expect(showOptionPicker).toHaveBeenCalledOnce();

  company.store.update('THeMoveItemFieldValue', { acKey }, { fieldValue: '{"pressure":"25"}' });
  vi.mocked(showOptionPicker).mockImplementationOnce(async (_, [, theirs]) => theirs);
  expect([await counted(), await counted()]).toEqual(['25', '25']);

  // As the earlier app has kept it.
  await putText(localData().db, { context: 'device_reports', key: `${acKey}-${device.anNo}` }, '{"pressure":"18"}');
  vi.mocked(showOptionPicker).mockImplementationOnce(async (_, [own]) => own);
  expect([await counted(), await counted()]).toEqual(['18', '18']);
});
