import type {
  CreateGenericDocumentFromAnotherDtoInput,
  CreateGenericDocumentItemDtoScanDtoInput,
  CreateGenericDocumentItemDtoSerialDtoInput,
  CreateGenericDocumentItemDtoSerialDtoPalletDtoInput,
  EInvoiceRoute,
  OriginPantheonItemDetailsInput,
} from '../../server/types.generated.ts';
import { date, flag, list, needed, number, orNull, record, type StoredForm, text, whole } from '../../storage/drafts/storedForms.ts';
import type { EnteredLine } from './draftLine.ts';

const pallet = record<CreateGenericDocumentItemDtoSerialDtoPalletDtoInput>({
  shortCode: needed(text),
  sSCCCode: text,
  createdAt: needed(date),
  userId: whole,
  acRegion: text,
  acSubject: text,
});

const serial = record<CreateGenericDocumentItemDtoSerialDtoInput>({
  serialNumber: needed(text),
  quantity: needed(number),
  type: text,
  dateDue: needed(date),
  relatedSSCC: text,
  pallet,
});

const scan = record<CreateGenericDocumentItemDtoScanDtoInput>({
  scanContent: needed(text),
  scanDate: needed(date),
  fullScanContent: text,
});

export const enteredLineForm = record<EnteredLine>({
  originPantheonAnNo: needed(whole),
  originPantheonDetails: list(record<OriginPantheonItemDetailsInput>({ acKey: text, anNo: needed(whole) })),
  quantity: needed(number),
  rebate1: needed(number),
  rebate2: needed(number),
  rebate3: needed(number),
  pantheonAcIdent: text,
  note: text,
  price: needed(number),
  packQuantity: needed(number),
  serialNumber: text,
  serialNumbers: list(orNull(serial)),
  scans: list(scan),
});

/**
 * The input by which the server creates a document. Documents that wait for the server are compared by its text, so the order of the values
 * is fixed: write it with this form before it is compared.
 */
export const creationInputForm = record<CreateGenericDocumentFromAnotherDtoInput>({
  originPantheonAcKey: text,
  originPantheonAcKeyList: list(text),
  items: list(orNull(enteredLineForm)),
  updateExisting: flag,
  note: text,
  pantheonReceiverAcSubject: text,
  pantheonPayerAcSubject: text,
  documentType: needed(whole),
  documentPair: whole,
  pantheonAcDelivery: text,
  pantheonAcPayMethod: text,
  contact: text,
  contactEmail: text,
  deliveryDeadlineDays: whole,
  printTime: date,
  pantheonAcWarehouse: text,
  pantheonReceivingAcWarehouse: text,
  originalDocumentNumber: text,
  originalDocumentDate: date,
  originalDocument2Number: text,
  originalDocument2Date: date,
  documentDate: date,
  adDate: date,
  adDateDue: date,
  signature: list(whole),
  zKI: text,
  uID: text,
  fiscalInternalNumber: text,
  fiscalYear: whole,
  fiscalSequenceNumber: whole,
  fiscalBaseAmount: number,
  fiscalTotal: number,
  additionalFields: text,
  additionalEntryFields: text,
  paymentProviderResponse: text,
  originApplicationUserId: text,
  originCompanySettingsId: whole,
  eInvoiceContractVersion: whole,
  expectedEInvoiceRoute: text as StoredForm<EInvoiceRoute>,
});
