import type { ScriptOutcome } from '../../scripts/engine.ts';
import { runForEach } from '../../scripts/scripts.ts';
import { fillTemplate } from '../../scripts/templates.ts';
import type { CompanySettings, DocumentType } from '../../session/user.ts';
import { isTemplate } from '../../text/strings.ts';

/** A field that a company has added to a document type: something computed, a check, or something to fill in. Its place says which. */
export type ArbitraryField = DocumentType['arbitraryFields'][number];
export type FieldPlace = NonNullable<ArbitraryField['arbitraryFieldLocation']>;
export type FieldOwner = Pick<DocumentType, 'arbitraryFields'>;

/** The template or script that computes the field. */
type Computed = Pick<ArbitraryField, 'value' | 'jSValue'>;
export type Company = CompanySettings | null | undefined;

export const fieldsAt = ({ arbitraryFields }: FieldOwner, place: FieldPlace): ArbitraryField[] =>
  arbitraryFields.filter(({ arbitraryFieldLocation }) => arbitraryFieldLocation === place);

/** The field computed for each record, from its template or else by its script. One that fails tells why. */
export async function compute({ value, jSValue }: Computed, records: readonly object[], company: Company): Promise<ScriptOutcome[]> {
  if (!value || !isTemplate(value)) return runForEach(jSValue, records);
  return records.map((record) => ({ text: fillTemplate(value, record, company) }));
}

/** The field's text for each record, to be shown; `otherwise` where it fails or gives nothing. */
export async function fieldTexts(field: Computed, records: readonly object[], company: Company, otherwise = ''): Promise<string[]> {
  const outcomes = await compute(field, records, company);
  return outcomes.map(({ text }) => text ?? otherwise);
}
