import { onRoute } from '../../einvoices/issuing/contract.ts';
import type {
  CreateGenericDocumentDtoInput,
  CreateGenericDocumentFromAnotherDtoInput,
  EInvoiceRoute,
} from '../../server/types.generated.ts';
import type { DocumentType, DocumentTypePair } from '../../session/user.ts';
import { inUtc } from '../../text/companyDays.ts';
import { readDateTime } from '../../text/dates.ts';
import { truthy } from '../../text/strings.ts';
import { sentEntries } from '../arbitraryFields/entryValues.ts';
import { fiscalNumber, issuedKey, readAcKey } from '../documentKeys.ts';
import type { Draft } from '../drafts/draft.ts';
import { withDates } from '../drafts/draftHeader.ts';
import { linkableShadows } from '../drafts/shadowLines.ts';
import { draftTotals } from '../prices/totals.ts';
import { lineFromAnotherInput, lineInput } from './lineInputs.ts';
import { leftovers, sentLines } from './sentLines.ts';

/** All that is settled at the moment in which a document is concluded. */
export interface Conclusion {
  type: DocumentType;
  pair?: DocumentTypePair;
  /** In whole seconds, as the protective code has it. */
  printTime: Date;
  /** Empty for documents that the tax office doesn't get, or not from this device. */
  protectiveCode: string;
  /** The card terminal's answer. */
  paymentResponse?: string;
  /** Which way an invoice takes that may become an e-invoice. */
  route?: EInvoiceRoute;
}

// The values stand in the order of the server's contract: documents that wait for the server are compared by their text.

/** An order, as it is sent. */
export const orderInput = (draft: Draft, conclusion: Conclusion): CreateGenericDocumentDtoInput => ({
  ...termsInput(draft, conclusion, draft.customer?.acPayer ?? ''),
  items: [...sentLines(draft, conclusion.type), ...leftovers(draft, conclusion.type)].map(lineInput),
  ...bookkeepingInput(draft, conclusion),
});

/** A goods move or woex document, as it is sent, with the documents that it was made from. */
export function documentFromAnotherInput(draft: Draft, conclusion: Conclusion): CreateGenericDocumentFromAnotherDtoInput {
  const { type, pair, printTime } = conclusion;
  const shadows = linkableShadows(draft);
  return {
    originPantheonAcKey: draft.fromDocAcKey,
    originPantheonAcKeyList: draft.fromDocAcKeys && [...draft.fromDocAcKeys],
    items: [
      ...sentLines(draft, type).map((line) => lineFromAnotherInput(line, shadows, pair, printTime)),
      ...leftovers(draft, type).map((shadow) => lineFromAnotherInput(shadow, [], pair, printTime)),
    ],
    updateExisting: draft.updateExisting ?? false,
    ...termsInput(draft, conclusion, [draft.customer?.acPayer, draft.customer?.acSubject].find(truthy) ?? ''),
    ...bookkeepingInput(draft, conclusion),
    additionalEntryFields: json(sentEntries(draft, type)),
    ...(conclusion.paymentResponse && { paymentProviderResponse: conclusion.paymentResponse }),
    ...(conclusion.route && onRoute(conclusion.route)),
  };
}

/**
 * For whom the document is, and what was agreed. A new field of the header has further places, for which no type asks: `GoodsHeader`, with
 * `tHeMoveFragment`, and `withKeptValues` keep it when a saved document is changed, `moveFromOrder` takes it over from an order, `referencesAndPayment`
 * brings it into the new document, and `pickedInput` sends it when an order was picked.
 */
const termsInput = (draft: Draft, { type, printTime }: Conclusion, payer: string) => ({
  note: draft.note,
  pantheonReceiverAcSubject: draft.customer?.acSubject ?? '',
  pantheonPayerAcSubject: payer,
  documentType: draft.docId ?? type.id,
  documentPair: draft.pairId,
  pantheonAcDelivery: draft.acDelivery,
  pantheonAcPayMethod: draft.acPayMethod,
  contact: draft.contact,
  contactEmail: draft.contactEmail,
  // Less than none where nobody is asked for it.
  deliveryDeadlineDays: draft.deadlineDays ?? (type.showDeliveryDeadlineDays ? 0 : -1),
  printTime: printTime.toISOString(),
});

/** The fields for the ERP's books and the tax office. */
function bookkeepingInput(draft: Draft, { type, printTime, protectiveCode }: Conclusion) {
  const { adDate, adDateDue } = withDates(draft, printTime);
  const documentDate = draft.date ?? adDate;
  const key = issuedKey(draft, type, printTime);
  const { vatBase, forPayTotal } = draftTotals(draft, type);
  return {
    pantheonAcWarehouse: draft.warehouse?.acSubject ?? undefined,
    originalDocumentNumber: draft.acDoc1,
    originalDocumentDate: draft.adDateDoc1 && inUtc(draft.adDateDoc1),
    originalDocument2Number: draft.acDoc2,
    originalDocument2Date: draft.adDateDoc2 && inUtc(draft.adDateDoc2),
    documentDate: inUtc(documentDate),
    adDate: inUtc(adDate),
    adDateDue: inUtc(adDateDue),
    zKI: protectiveCode,
    uID: draft.uid,
    fiscalInternalNumber: fiscalNumber(draft.documentCounter, type, { missingMark: 'null' }),
    fiscalYear: key ? Number(`20${readAcKey(key).year}`) : readDateTime(documentDate).getFullYear(),
    fiscalSequenceNumber: draft.documentCounter,
    fiscalBaseAmount: vatBase,
    fiscalTotal: forPayTotal,
    additionalFields: json(draft.additionalFields),
  };
}

const json = (values: Readonly<Record<string, unknown>> | undefined) => values && JSON.stringify(values);
