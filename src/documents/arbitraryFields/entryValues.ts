import { valueNamed } from '../../text/records/valueNamed.ts';
import type { Refusal } from '../../text/refusal.ts';
import { truthy } from '../../text/strings.ts';
import { asTyped, withoutGroups } from '../../text/typed.ts';
import { type Rules, validate } from '../../text/validator.ts';
import type { Draft } from '../drafts/draft.ts';
import { type ArbitraryField, type FieldOwner, fieldsAt } from './fields.ts';

// The company's own fields that the user fills in. Their texts are in the draft's `additionalEntryFields`, by field id.

export const entryFields = (owner: FieldOwner) => fieldsAt(owner, 'ADDITIONAL_DOCUMENT_ENTRY_FIELD');

type Entry = Pick<ArbitraryField, 'id'> & Partial<Pick<ArbitraryField, 'fieldType'>>;

/** What a field says. A switch that nobody has touched says no. */
export const entryText = ({ additionalEntryFields }: Pick<Draft, 'additionalEntryFields'>, { id, fieldType }: Entry) =>
  String(additionalEntryFields?.[id] || (fieldType === 'FT_BOOLEAN' ? 'F' : ''));

export const entryRules = ({ fieldType, fieldRequired }: Pick<ArbitraryField, 'fieldType' | 'fieldRequired'>): Rules => ({
  required: fieldRequired,
  number: fieldType === 'FT_INTEGER' ? 'whole' : fieldType === 'FT_CURRENCY' ? 'decimal' : undefined,
});

/** What is wrong with the entries, also while their fields aren't on the screen. */
export function entryProblem(draft: Draft, owner: FieldOwner): Refusal['refusal'] | undefined {
  const entries = entryFields(owner).map((field) => ({ field, text: entryText(draft, field).trim() }));
  if (entries.some(({ field, text }) => field.fieldRequired && !text)) return 'fill_in_required_fields';
  return entries.some(({ field, text }) => validate(entryRules(field), text)) ? 'enter_a_valid_value' : undefined;
}

/** The entries as they are sent: of those that are required, none is missing. */
export const sentEntries = (draft: Draft, owner: FieldOwner) =>
  entryFields(owner)
    .filter(({ fieldRequired }) => fieldRequired)
    .reduce((filled, field) => withEntryText(filled, field, entryText(filled, field)), draft).additionalEntryFields;

/** Numbers are sent as they stand here: so that the ERP can read them. */
export const withEntryText = (draft: Draft, { id, fieldType }: Entry, text: string): Draft => ({
  ...draft,
  additionalEntryFields: { ...draft.additionalEntryFields, [id]: fieldType === 'FT_CURRENCY' ? withoutGroups(text) : text },
});

/** Fills the company's own fields with the values that they have at first: when a document starts, and again for another customer. */
export const withBaseValues = (draft: Draft, owner: FieldOwner): Draft =>
  entryFields(owner).reduce((filled, field) => (field.fieldBaseValue ? withEntryText(filled, field, field.fieldBaseValue) : filled), draft);

/**
 * Fills the company's own fields from the source document, so that nobody types what it knows. Its values go before the base values. A document
 * that takes its place has them where the ERP keeps them.
 */
export const withSourceValues = (draft: Draft, owner: FieldOwner, source: object): Draft =>
  entryFields(owner).reduce((filled, field) => {
    const name = [field.prefillFromField, draft.updateExisting ? field.fieldReference : undefined].find(truthy)?.trim();
    const value = name ? find(source, name) : undefined;
    return value == null ? filled : withEntryText(filled, field, typeof value === 'number' ? asTyped(value) : String(value));
  }, draft);

/** In the record itself, else in the records inside it, but not in lists. */
function find(record: object, name: string): unknown {
  const own = valueNamed(record, name);
  if (own !== undefined) return own;
  for (const inner of Object.values(record)) {
    if (typeof inner !== 'object' || inner === null || Array.isArray(inner)) continue;
    const value = find(inner, name);
    if (value !== undefined) return value;
  }
}
