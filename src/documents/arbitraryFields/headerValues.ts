import type { Customer } from '../../customers/customer.ts';
import type { Draft } from '../drafts/draft.ts';
import { draftForm } from '../drafts/storedDraft.ts';
import { type Company, type FieldOwner, type FieldPlace, fieldsAt, fieldTexts } from './fields.ts';

// The company's own fields in a document's header.

/** The objections that the company's own fields have to a customer. */
export const customerErrors = (customer: Customer | undefined, owner: FieldOwner, company: Company) =>
  rowsAt('NEW_DOCUMENT_CUSTOMER_ERROR', owner, { customer: customer ?? null }, company);

export function documentAnalysis(draft: Draft, owner: FieldOwner, company: Company) {
  const document = draftForm.write(draft) as Record<string, unknown>;
  const { customer, items, shadowItems } = document;
  return rowsAt('AFTER_HEADER_DOCUMENT_ANALYSIS', owner, { customer, items, shadowItems, document }, company);
}

/** The fields that say something, in their order. */
async function rowsAt(place: FieldPlace, owner: FieldOwner, record: object, company: Company) {
  const rows = fieldsAt(owner, place).map(async (field) => {
    const [text = ''] = await fieldTexts(field, [record], company);
    return { id: field.id, label: field.name ?? '', text: text.trim() };
  });
  return (await Promise.all(rows)).filter(({ text }) => text);
}

/** The texts of the company's own fields for a customer, by field id; `withCustomerAnalysis` puts them into the draft. */
export async function customerAnalysis(
  customer: Customer | undefined,
  owner: FieldOwner,
  company: Company,
): Promise<Record<string, string>> {
  const values = fieldsAt(owner, 'AFTER_HEADER_CUSTOMER_ANALYSIS').map(async (field) => {
    const [text = ''] = await fieldTexts(field, [{ customer: customer ?? null }], company);
    return [field.id, text];
  });
  return Object.fromEntries(await Promise.all(values));
}

/**
 * Keeps what the company's own fields say of the draft's customer. An analysis of somebody who isn't its customer any more is dropped:
 * another one is on its way.
 */
export const withCustomerAnalysis = (draft: Draft, customer: Customer | undefined, analysis: Readonly<Record<string, string>>): Draft =>
  draft.customer === customer ? { ...draft, arbitraryData: { ...draft.arbitraryData, ...analysis } } : draft;
