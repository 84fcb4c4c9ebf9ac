import { refuse } from '../core/domain.ts';
import type {
  ApplicationUser,
  SubmittingWorkOrderEndViewModelInput,
  SubmittingWorkOrderViewModelInput,
  THeMove,
  UpdateWorkOrderDtoInput,
} from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { documentTypeWith, erpNumberOf, nextKey } from '../documents/documentKeys.ts';
import { keepSignedDocument } from '../documents/documents.ts';
import { sumUp } from '../moves/moveLines.ts';
import { keepWorkers, openWorkOrder } from './workOrderLines.ts';

/** The values of a work order's `acVerifyStatus`. */
export const stages = { open: '1', closed: '5' };

export function startWorkOrder(store: Store, user: ApplicationUser, data: SubmittingWorkOrderViewModelInput, docType: number): THeMove {
  const { type } = documentTypeWith(store, docType);
  const acFieldSA = data.costBearer?.acCostDrv?.trim();
  const bearer = acFieldSA ? store.row('THeCostDrv', { acCostDrv: acFieldSA }) : undefined;
  const receiver = data.buyer?.acSubject?.trim() || bearer?.acConsignee || refuse('Odaberite kupca ili nositelja troška.');
  const now = new Date();
  const acKey = nextKey(store, 'THeMove', type, now.getFullYear());
  store.insert('THeMove', {
    ...opened(now),
    acKey,
    acDocType: type,
    acFieldSA,
    acIssuer: data.buyerPayer?.trim() || receiver,
    acPrsn3: receiver,
    anClerk: erpNumberOf(store, user.id),
    ...enteredHeader(data),
    acPhoneUID: data.uID,
  });
  if (data.zeroAcKey) copyLines(store, data.zeroAcKey, acKey);
  keepWorkers(store, acKey, data.otherAcWorkers);
  return sumUp(store, acKey);
}

export function updateWorkOrder(store: Store, update: UpdateWorkOrderDtoInput): THeMove | undefined {
  const { acKey } = openWorkOrder(store, update.acKey);
  keepWorkers(store, acKey, update.otherAcWorkers);
  const { acNote, acContactPrsn, acContactPrsn3, acFieldSF, anFieldNA, anFieldNB, acDoc1, acDoc2 } = update;
  const dates = { adDateDoc1: update.acDoc1Date, adDateDoc2: update.acDoc2Date };
  return store.update(
    'THeMove',
    { acKey },
    { acNote, acContactPrsn, acContactPrsn3, acFieldSF, anFieldNA, anFieldNB, acDoc1, acDoc2, ...dates },
  );
}

export function endWorkOrder(store: Store, data: SubmittingWorkOrderEndViewModelInput): THeMove | undefined {
  const { acKey } = openWorkOrder(store, data.acKey);
  keepSignedDocument(store, acKey ?? '', data.signature, '', `Radni_nalog_${acKey}.pdf`);
  const ended = { adFieldDA: new Date().toISOString(), acVerifyStatus: stages.closed };
  return store.update('THeMove', { acKey }, { ...ended, ...enteredHeader(data) });
}

/** Only from the status that the document type names. */
export function unlockWorkOrder(store: Store, acKey: string, documentTypeId: number): boolean {
  const { workOrderUnlockableStatus } = documentTypeWith(store, documentTypeId);
  const ended = { acKey, adFieldDA: { neq: null }, acVerifyStatus: { eq: workOrderUnlockableStatus } };
  return !!store.update('THeMove', ended, { adFieldDA: null, acVerifyStatus: stages.open });
}

export function duplicateWorkOrder(store: Store, user: ApplicationUser, key: string): THeMove {
  const source = store.row('THeMove', { acKey: key }) ?? refuse('Radni nalog ne postoji.');
  const now = new Date();
  const acKey = nextKey(store, 'THeMove', source.acDocType, now.getFullYear());
  const copy = { ...source, ...opened(now), acKey, acPhoneUID: null, adFieldDA: null, anClerk: erpNumberOf(store, user.id) };
  store.insert('THeMove', copy);
  copyLines(store, key, acKey);
  return sumUp(store, acKey);
}

const enteredHeader = (data: SubmittingWorkOrderViewModelInput | SubmittingWorkOrderEndViewModelInput): Partial<THeMove> => ({
  acNote: data.note,
  acContactPrsn: data.contact,
  acContactPrsn3: data.signatory,
  acFieldSF: data.acFieldSF,
  anFieldNA: data.startingMileage,
  anFieldNB: data.endingMileage,
  acDoc1: data.acDoc1,
  acDoc2: data.acDoc2,
  adDateDoc1: data.acDoc1Date,
  adDateDoc2: data.acDoc2Date,
});

const opened = (now: Date): Partial<THeMove> => ({
  acVerifyStatus: stages.open,
  acCurrency: 'EUR',
  acDept: 'SER',
  adDate: now.toISOString(),
  adTimeIns: now.toISOString(),
});

/** Material isn't copied: it leaves the warehouse only when somebody uses it. */
function copyLines(store: Store, from: string, acKey: string) {
  const lines = store.rows('THeMoveItem', { where: { acKey: from, workOrderList: { neq: 'MATERIAL' } } });
  const serials = store.rows('THeMoveItemSerialNo', { where: { acKey: from, anNo: lines.map(({ anNo }) => anNo) } });
  store.insertAll(
    'THeMoveItem',
    lines.map((line) => ({ ...line, acKey })),
  );
  store.insertAll(
    'THeMoveItemSerialNo',
    serials.map((serial) => ({ ...serial, acKey })),
  );
}
