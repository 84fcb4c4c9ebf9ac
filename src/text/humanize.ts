import { isMidnight } from './dates.ts';
import { asReadableKey, type KeyLengths } from './documentKey.ts';
import { formatDate, formatDateTime, formatNumber } from './format.ts';

/**
 * Any value as a report or a template shows it. The formats, by the names that companies' templates have for them: asAcKey, date, datetime, integer, and
 * trim with the characters to take off at both ends.
 */
export function humanize(value: unknown, company: KeyLengths | null | undefined, format = ''): string {
  if (typeof value === 'string') return humanizeText(value, company, format);
  if (typeof value === 'number') return formatNumber(value, { decimalDigits: format === 'integer' ? 0 : 2 });
  if (typeof value === 'boolean') return value ? 'Da' : 'Ne';
  if (value instanceof Date) return isMidnight(value) ? formatDate(value) : formatDateTime(value);
  return '';
}

function humanizeText(text: string, company: KeyLengths | null | undefined, format: string) {
  if (format === 'asAcKey') return asReadableKey(text, company);
  if (format === 'date') return formatDate(text);
  if (format === 'datetime') return formatDateTime(text);
  return format.startsWith('trim') ? [...format.slice(4)].reduce(trimEnds, text) : text;
}

function trimEnds(text: string, character: string) {
  let trimmed = text;
  while (trimmed.startsWith(character)) trimmed = trimmed.slice(character.length);
  while (trimmed.endsWith(character)) trimmed = trimmed.slice(0, -character.length);
  return trimmed;
}
