import { formatDate, formatMoney, formatNumber } from '../../text/format.ts';
import { humanize } from '../../text/humanize.ts';
import { valueNamed } from '../../text/records/valueNamed.ts';
import { toNumber } from '../../text/typed.ts';
import { type ArbitraryField, type FieldOwner, fieldsAt } from './fields.ts';

/** The company's own rows among a printed document's details, from the fields of the document that they name. */
export const printedRows = (owner: FieldOwner, document: object) =>
  fieldsAt(owner, 'ADDITIONAL_PDF_HEADER_FIELD').map((field) => ({
    label: field.name ?? '-',
    text: written(field.fieldType, valueIn(field, document)),
  }));

const valueIn = ({ fieldReference, fieldBaseValue }: ArbitraryField, document: object): unknown =>
  valueNamed(document, fieldReference ?? '') ?? fieldBaseValue?.trim() ?? '';

const dateTime = /^\d{4}-\d\d-\d\dT/;

function written(type: ArbitraryField['fieldType'], value: unknown): string {
  if (type === 'FT_BOOLEAN') return humanize(value === true || String(value).toLowerCase() === 't', undefined);
  // A year, for example, is no quantity.
  if (type === 'FT_STRING' && typeof value === 'number') return String(value);
  if (typeof value !== 'string') return type === 'FT_CURRENCY' ? formatMoney(Number(value)) : humanize(value, undefined);
  const text = value.trim();
  if (!text) return '';
  if (type === 'FT_DATE' || dateTime.test(text)) return formatDate(text);
  if (type === 'FT_INTEGER') return formatNumber(toNumber(text) ?? 0);
  if (type === 'FT_CURRENCY') return formatMoney(toNumber(text) ?? 0);
  return text;
}
