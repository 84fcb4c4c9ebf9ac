import type { Customer, Warehouse } from '../../../customers/customer.ts';
import { customerEmail } from '../../../customers/email.ts';
import { fiscalDay } from '../../../fiscal/fiscalTime.ts';
import type { DocumentType, DocumentTypePair } from '../../../session/user.ts';
import { writeLocalDateTime } from '../../../text/dates.ts';
import { truthy } from '../../../text/strings.ts';
import { withBaseValues, withSourceValues } from '../../arbitraryFields/entryValues.ts';
import { type Copying, type SourceDocument, withCopies } from '../../copying/copyDocuments.ts';
import { withKeptValues } from '../../copying/keptValues.ts';
import { showsTotals } from '../../documentTypes.ts';
import type { Draft } from '../../drafts/draft.ts';
import { withCustomerAndDueDate, withDates } from '../../drafts/draftHeader.ts';
import { type DraftLine, emptyLine } from '../../drafts/draftLine.ts';
import { returnableOf } from '../../drafts/returnedLines.ts';
import { hasFixedTerms, termsIn, withCopiedTerms, withDecidedTerms } from '../../prices/offeredTerms.ts';
import { withCustomerAndTerms } from '../header/payerTerms.ts';
import { newLine } from '../lines/newLine.ts';

export interface DraftStart {
  type: DocumentType;
  /** The pair of document types by which it is made from another document. */
  pair?: DocumentTypePair;
  customer?: Customer;
  /** The record of the order's second partner. */
  consignee?: object;
  /** The code of the warehouse of the source document. */
  fromWarehouse?: string;
  updateExisting?: boolean;
  currency: string;
  /** The number that it will have, as far as one knows it now. */
  documentCounter?: number;
}

/** A document with nothing in it but what its type and its customer say. */
export function newDraft(
  { type, pair, customer, consignee, fromWarehouse, updateExisting = false, currency, documentCounter }: DraftStart,
  now: Date,
): Draft {
  const today = writeLocalDateTime(fiscalDay(now));
  const draft: Draft = {
    uid: crypto.randomUUID(),
    localCreatedAt: writeLocalDateTime(now),
    docId: type.id,
    docType: type.type ?? undefined,
    docFunctionality: type.functionality,
    pairId: pair?.id,
    documentCounter,
    currency,
    updateExisting,
    customer,
    labelPartner: consignee && { customer: customer?.acSubject ?? '', record: consignee },
    contactEmail: type.showContactEmailEntry ? customerEmail(customer) : undefined,
    adDate: today,
    dateTime: today,
    date: type.functionality === 'INVENTORY' ? today : undefined,
    warehouse: warehouseWithCode([fromWarehouse, type.acIssuer, type.warehouseName].find(truthy)),
    receivingWarehouse: warehouseWithCode([type.acReceiver, type.warehouseName].find(truthy)),
    items: [],
  };
  return withDates(withBaseValues(draft, type), now);
}

/** The draft with what the documents have that it is made from. */
export function madeFrom(
  draft: Draft,
  sources: readonly SourceDocument[],
  { type, pair, negateValues }: Copying & { type: DocumentType },
): Draft {
  const [first] = sources;
  const filled = first ? withSourceValues(draft, type, first.header) : draft;
  const payments = first?.kind === 'Move' ? first.header.tHeMovePaymentRecords : undefined;
  const isSettled = negateValues || draft.updateExisting;
  const settled = isSettled ? { negateValues, cancelledPayment: payments?.[0]?.paymentResponse ?? undefined } : {};
  const copies = withCopies(filled, sources, { type, pair, negateValues });
  const copied = first?.hasNoTerms ? withTermsOfCustomer(copies, type) : copies;
  // An order can leave it to the ERP what its lines cost, and doesn't tell what was agreed.
  const isOpen = (line: DraftLine) => !hasFixedTerms(line) && (first?.hasNoTerms || !line.entered.price);
  const lacksPayerPrices = (showsTotals(type) && copied.items.some(isOpen)) || undefined;
  const remember = (line: DraftLine) => {
    if (type.functionality === 'PRICE_CHANGE_RECORDS') return withDecidedTerms(line);
    const isCustomers = first?.isCustomersOrder && line.entered.quantity >= 0;
    return isOpen(line) && !isCustomers ? line : withCopiedTerms(line, isCustomers ? draft.customer?.acSubject : undefined);
  };
  const items = copied.items.map(remember);
  const returnable = returnableOf([...items, ...(copied.shadowItems ?? [])], { negateValues });
  const copy = { ...copied, items, returnable, lacksPayerPrices, ...settled };
  if (!draft.updateExisting || first?.kind !== 'Move') return copy;
  return withKeptValues(first.header, copy, type, effectiveWarehouse(copy, type)?.acSubject?.trim());
}

/** Each line costs what it would if somebody had entered it. */
function withTermsOfCustomer(draft: Draft, type: DocumentType): Draft {
  const priced = (line: DraftLine): DraftLine => {
    const begun = line.article ? newLine(line.article, 0, draft.customer, type) : { entered: emptyLine() };
    return { ...line, entered: { ...line.entered, ...termsIn(begun) } };
  };
  return { ...draft, items: draft.items.map(priced), shadowItems: draft.shadowItems?.map(priced) };
}

/** A draft that is opened again. */
export function withPresentSettings(draft: Draft, { pair, updateExisting }: Pick<DraftStart, 'pair' | 'updateExisting'>, now: Date): Draft {
  // Earlier versions of the app didn't keep what comes back beside the lines.
  const copied = draft.items.filter(({ entered }) => entered.originPantheonDetails?.length);
  const returnable = draft.returnable ?? returnableOf(copied, draft);
  const kept = { ...draft, returnable, isDirty: true, pairId: pair?.id, updateExisting: draft.updateExisting ?? updateExisting ?? false };
  return withDates(kept, now);
}

/**
 * The draft with another customer, and all that follows from it in the header. The new e-mail address takes the place of the old one, unless
 * the user wants to keep that.
 */
export function withCustomer(draft: Draft, customer: Customer, type: DocumentType, { keepEmail = false } = {}): Draft {
  // A new object, so that everything about the customer is asked again when the same one is chosen once more.
  const chosen = { ...customer };
  const changed = withBaseValues(withCustomerAndDueDate(withCustomerAndTerms(draft, chosen, type), chosen, new Date()), type);
  return type.showContactEmailEntry && !keepEmail ? { ...changed, contactEmail: customerEmail(customer) } : changed;
}

export const warehouseWithCode = (code: string | null | undefined) =>
  code ? ({ acSubject: code, acName2: code } as Warehouse) : undefined;

/** Transfers go from one of the company's own warehouses to another: who was chosen as the customer is the one that receives the goods. */
export const effectiveWarehouse = (
  { customer, warehouse }: Pick<Draft, 'customer' | 'warehouse'>,
  { functionality }: Pick<DocumentType, 'functionality'>,
) => (functionality === 'TRANSFER' ? warehouseWithCode(customer?.acSubject) : warehouse);

export const effectiveCustomer = ({ customer }: Draft, { functionality }: Pick<DocumentType, 'functionality'>) =>
  functionality === 'TRANSFER' ? undefined : customer;
