import type { Customer, Warehouse } from '../../customers/customer.ts';
import type { CorrectedDocument } from '../../printing/papers/corrections.ts';
import type { THeMovePDFQuery, THfWoexPDFQuery } from '../../server/types.generated.ts';
import {
  date,
  type Fields,
  flag,
  list,
  needed,
  number,
  object,
  record,
  type StoredForm,
  text,
  whole,
  withDefault,
  withNumbers,
} from '../../storage/drafts/storedForms.ts';
import type { Functionality } from '../functionalities.ts';
import { cardPaymentForm } from './cardPayment.ts';
import type { Draft, DraftBase, LabelPartner, ReplacedSerial, ReservedGoods } from './draft.ts';
import { creationInputForm } from './storedInputs.ts';
import { articleForm, draftLineForm, ownNumbers, palletForm } from './storedLines.ts';

/** The fields with which the drafts of all kinds begin. */
export const baseFields: Fields<DraftBase> = {
  dateTime: date,
  localCreatedAt: date,
  adDate: date,
  isDayEntered: flag,
  adDateDue: date,
  docId: whole,
  fromDocId: whole,
  pairId: whole,
  fromDocAcKey: text,
  fromDocAcKeys: list(text),
  isUnsavedButFinalized: flag,
  syncError: text,
  docType: text,
  note: text,
  acDoc1: text,
  adDateDoc1: date,
  acDoc2: text,
  adDateDoc2: date,
  docFunctionality: text as StoredForm<Functionality>,
  documentCounter: whole,
  triedAt: date,
  thereBefore: list(text),
  takenFor: text,
  triedSubmittingGeneric: creationInputForm,
  serverModelTHeMoveMimic: object<THeMovePDFQuery>(),
  serverModelTHfWoexMimic: object<THfWoexPDFQuery>(),
  currency: text,
  isDirty: flag,
  updateExisting: flag,
  negateValues: flag,
  corrected: list(record<CorrectedDocument>({ acKey: needed(text), fiscalNumber: text })),
  cancelledPayment: text,
  cardPayment: cardPaymentForm,
};

const customerNumbers = { anRebate: 0, anDaysForPayment: 0, ...ownNumbers } as const;

const customerAlone = withNumbers<Customer>(customerNumbers);
const payerForm = withNumbers<NonNullable<Customer['acPayerNavigation']>>(customerNumbers);

/** The values of a draft that the server certainly doesn't have. */
export const notTried = { triedAt: undefined, triedSubmittingGeneric: undefined, takenFor: undefined } satisfies Partial<DraftBase>;

/** How a draft's customer is stored, with the record of the payer. */
export const customerForm: StoredForm<Customer> = {
  ...customerAlone,
  read(stored) {
    const customer = customerAlone.read(stored);
    const { acPayerNavigation: payer } = customer;
    return payer ? { ...customer, acPayerNavigation: payerForm.read(payer) } : customer;
  },
};

const warehouseForm = object<Warehouse>();
const values = object<Record<string, unknown>>();

export const draftForm = record<Draft>({
  ...baseFields,
  customer: customerForm,
  labelPartner: record<LabelPartner>({ customer: needed(text), record: needed(object()) }),
  lacksPayerPrices: flag,
  items: withDefault(list(draftLineForm), () => []),
  deletedItems: list(draftLineForm),
  shadowItems: list(draftLineForm),
  replacedSerials: list(
    record<ReplacedSerial>({ article: needed(text), serialNumber: needed(text), quantity: needed(number), warehouse: text }),
  ),
  reserved: list(record<ReservedGoods>({ article: needed(text), warehouse: text, quantity: needed(number), isTaken: flag })),
  sources: list(object()),
  isSecond: flag,
  returnable: list(draftLineForm),
  countedBefore: list(text),
  description: text,
  uid: text,
  deadlineDays: whole,
  acDelivery: text,
  acPayMethod: text,
  acDeliveryName: text,
  acPayMethodName: text,
  acPayMethodPaymentType: text,
  acPayMethodFiscalGroup: text,
  date,
  contact: text,
  contactOf: text,
  contactEmail: text,
  pallet: palletForm,
  woexItemPlannedQuantity: number,
  woexItemProducedQuantity: number,
  woexIdent: articleForm,
  warehouse: warehouseForm,
  receivingWarehouse: warehouseForm,
  additionalEntryFields: values,
  additionalFields: values,
  arbitraryData: values,
});

/** A draft as it lies in the key-value store. */
export interface StoredDraft {
  text: string;
  isDeletable: 0 | 1 | null;
}

/** A draft that can't be read is shown as what it is: somebody may be able to repair its text. */
export interface DamagedDraft {
  text: string;
  isDeletable: boolean;
  damage: string;
  draft?: undefined;
}

export const writeDraft = <T>(form: StoredForm<T>, draft: T): string => JSON.stringify(form.write(draft));

export function readDraft<T>(form: StoredForm<T>, stored: StoredDraft): { draft: T; damage?: undefined } | DamagedDraft {
  try {
    return { draft: form.read(JSON.parse(stored.text)) };
  } catch (error) {
    return { text: stored.text, isDeletable: mayBeDeleted(stored), damage: (error as Error).message };
  }
}

/**
 * Whether a draft may be deleted. A finished document that the server doesn't have yet exists nowhere else, and so does the knowledge that
 * somebody has paid by card, or that the server may have the document. The text tells that also when the rest is damaged.
 */
export const mayBeDeleted = ({ text, isDeletable }: StoredDraft) =>
  isDeletable !== 0 &&
  !/"(isUnsavedButFinalized"\s*:\s*true|cardPayment"\s*:\s*\{|triedAt"\s*:\s*"|expectedEInvoiceRoute"\s*:\s*"F2")/.test(text);

interface MayBeIssued extends Pick<DraftBase, 'isUnsavedButFinalized'> {
  readonly triedSubmittingGeneric?: Pick<NonNullable<DraftBase['triedSubmittingGeneric']>, 'expectedEInvoiceRoute'>;
}

/** Whether a draft is on its way to become an e-invoice: until that has ended, it can only be gone on with. */
export const isBeingIssued = ({ isUnsavedButFinalized, triedSubmittingGeneric }: MayBeIssued) =>
  !isUnsavedButFinalized && triedSubmittingGeneric?.expectedEInvoiceRoute === 'F2';

/**
 * Whether a bill has its number for good: it was concluded, or takes the place of another one. Until then any other may still get the next number,
 * and nobody is shown one.
 */
export const hasOwnNumber = (draft: DraftBase & { updateExisting?: boolean }) =>
  !!draft.isUnsavedButFinalized || !!draft.updateExisting || isBeingIssued(draft);
