import { refuse } from '../core/domain.ts';
import type { ApplicationUser, CreateGenericDocumentFromAnotherDtoInput, DocumentType, THeMove } from '../core/rows.generated.ts';
import type { Store } from '../core/store.ts';
import { erpNumberOf, nextKey } from '../documents/documentKeys.ts';
import { typeOfEntry } from '../documents/entry.ts';
import { freeFields } from '../documents/freeFields.ts';
import { bookLine, enteredLine, isLine, removeLines, sumUp } from './moveLines.ts';
import { moveGoods } from './stockMoves.ts';

type Entry = CreateGenericDocumentFromAnotherDtoInput;

/** Books a goods move that the app sends: its lines, what they were made from, the stock and the fiscal data. */
export function enterMove(store: Store, user: ApplicationUser, entry: Entry): THeMove {
  const type = typeOfEntry(store, entry, 'MOVES');
  const changed = entry.updateExisting
    ? (store.row('THeMove', { acKey: { eq: entry.originPantheonAcKey } }) ?? refuse('Dokument ne postoji.'))
    : undefined;
  const lines = (entry.items ?? []).flatMap((item) => (item && isLine(entry, item) ? enteredLine(store, entry, item, changed) : []));
  if (changed) removeLines(store, changed);

  const adDate = entry.adDate ?? entry.documentDate ?? new Date().toISOString();
  const year = entry.fiscalYear ?? new Date(adDate).getFullYear();
  const acKey = changed?.acKey ?? nextKey(store, 'THeMove', type.type, year, entry.fiscalSequenceNumber);
  const header: Partial<THeMove> = {
    acDocType: changed?.acDocType ?? type.type,
    ...partiesOf(type, entry),
    acNote: entry.note,
    acDoc1: entry.originalDocumentNumber,
    adDateDoc1: entry.originalDocumentDate,
    acDoc2: entry.originalDocument2Number,
    adDateDoc2: entry.originalDocument2Date,
    acCurrency: 'EUR',
    acDelivery: entry.pantheonAcDelivery,
    acPayMethod: entry.pantheonAcPayMethod,
    acContactPrsn: entry.contact,
    adDate,
    adDateDue: entry.adDateDue,
    adDateTimePrint: entry.printTime,
    ...freeFields(store, entry.additionalEntryFields),
  };
  if (changed) store.update('THeMove', { acKey }, header);
  else store.insert('THeMove', { acKey, acPhoneUID: entry.uID, ...header, ...enteredBy(store, user, type) });

  for (const [index, line] of lines.entries()) bookLine(store, acKey, index + 1, line);
  moveGoods(store, store.row('THeMove', { acKey }) as THeMove, lines);
  const move = sumUp(store, acKey);
  fiscalise(store, type, move, entry);
  if (changed) store.remove('THeMovePaymentRecord', { tHeMoveAcKey: acKey });
  if (entry.paymentProviderResponse)
    store.insert('THeMovePaymentRecord', { tHeMoveAcKey: acKey, paymentResponse: entry.paymentProviderResponse });
  store.remove('DocumentReservation', { acKey: [entry.originPantheonAcKey ?? '', ...(entry.originPantheonAcKeyList ?? [])] });
  return move;
}

/** Takes a line out again, with its stock; false when it doesn't exist. */
export function removeMoveLine(store: Store, acKey: string, anNo: number): boolean {
  const move = store.row('THeMove', { acKey });
  if (!move || !store.row('THeMoveItem', { acKey, anNo })) return false;
  removeLines(store, move, anNo);
  sumUp(store, acKey);
  return true;
}

/** The app calls the partner "receiver" whichever way the goods go. */
function partiesOf({ functionality, acType }: DocumentType, entry: Entry): Partial<THeMove> {
  const partner = entry.pantheonReceiverAcSubject ?? '';
  const warehouse = entry.pantheonAcWarehouse ?? '';
  if (acType === 'E') return { acIssuer: partner, acReceiver: warehouse, acPrsn3: warehouse };
  if (functionality === 'WAREHOUSE_RECEIPT') return { acIssuer: partner, acReceiver: warehouse, acPrsn3: partner };
  return { acIssuer: warehouse, acReceiver: entry.pantheonPayerAcSubject || partner, acPrsn3: partner };
}

function enteredBy(store: Store, user: ApplicationUser, type: DocumentType): Partial<THeMove> {
  const erpNumber = erpNumberOf(store, user.id);
  return {
    anClerk: erpNumber,
    anNoteClerk: erpNumber,
    anUserIns: erpNumber,
    acDept: type.filterByAcDept ?? (type.isRetail ? 'MP' : 'VP'),
    acVerifyStatus: awaitsConfirmation(type) ? 'P' : 'T',
    acVerifiedPrices: 'T',
  };
}

/** Transfers wait until the other warehouse has counted the goods, and so do documents that somebody has to control. */
const awaitsConfirmation = ({ functionality, allowManualVerifyFromDocumentOverview }: DocumentType) =>
  functionality === 'TRANSFER' || !!allowManualVerifyFromDocumentOverview;

/** The tax office gets invoices at once, except those that are paid into the account, and e-invoices: those it gets from the exchange. */
function fiscalise(store: Store, type: DocumentType, { acKey, acPayMethod }: THeMove, entry: Entry) {
  if (!type.mustFiscalize || !entry.fiscalInternalNumber) return;
  const isReported = !!entry.zKI && store.row('THeSetPayMet', { acPayMethod: { eq: acPayMethod } })?.acFiscalGroup !== 'T';
  store.remove('VHeMoveFiscalisation', { acKey });
  store.insert('VHeMoveFiscalisation', {
    acKey,
    acHrfiskalNumber: entry.fiscalInternalNumber,
    acZik: entry.zKI,
    acJir: isReported ? crypto.randomUUID() : null,
  });
}
