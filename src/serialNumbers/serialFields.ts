import type { Article } from '../articles/article.ts';
import type { Barcode } from '../scanning/codes/barcode.ts';
import { dayOf, type Gs1Element } from '../scanning/codes/gs1.ts';
import type { THeSetItemSntserialNoFragmentFragment } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { formatDateAs, parseDateAs } from '../text/datePattern.ts';
import { lastDayOfMonth } from '../text/dates.ts';
import { type Rules, validate } from '../text/validator.ts';

// A serial number can be put together from several fields, each with its place in it: batch, best before date, size.

export type SerialField = THeSetItemSntserialNoFragmentFragment;

/** The texts in the fields, by the fields' names. A field that has no text here, not even an empty one, was never filled in. */
export type SerialTexts = Readonly<Record<string, string>>;

/** The name of the text where the ERP names no fields: there a serial number is one. */
export const wholeSerial = 'serialNumber';

export const fieldName = ({ acName }: SerialField) => acName ?? '';

/** The fields of an article's serial numbers. Of several with the same name the last one counts. */
export function serialFields({ acColumnNavigation }: Pick<Article, 'acColumnNavigation'>): SerialField[] {
  const fields = withoutNulls(acColumnNavigation?.tHeSetItemSntserialNos);
  return [...new Map(fields.map((field) => [fieldName(field), field])).values()];
}

/** The variants of an article whose serial numbers tell the variant. */
export const serialVariants = ({ acColumnNavigation }: Pick<Article, 'acColumnNavigation'>): string[] =>
  acColumnNavigation?.tHeSetItemSntitems?.flatMap((variant) => variant?.acSerialNo ?? []) ?? [];

export type FieldKind = 'text' | 'whole' | 'decimal' | 'flag' | 'date';

const kinds: Record<string, FieldKind> = {
  int: 'whole',
  bigint: 'whole',
  smallint: 'whole',
  tinyint: 'whole',
  float: 'decimal',
  double: 'decimal',
  decimal: 'decimal',
  numeric: 'decimal',
  boolean: 'flag',
  date: 'date',
  datetime: 'date',
};

export const fieldKind = ({ gS1FieldType }: SerialField): FieldKind => kinds[gS1FieldType?.trim().toLowerCase() ?? ''] ?? 'text';

const dateFormat = (field: SerialField) => (fieldKind(field) === 'date' && field.gS1FieldFormat?.trim()) || undefined;

/** A date can be entered without its day: dd/MM/yyyy as MM/yyyy. */
const monthFormat = (format: string) => format.replace(/\W*dd\W*$|dd\W*/, '');

export const isRequired = ({ acRequireEnter }: SerialField) => acRequireEnter?.trim() === 'T';

/**
 * In a field that puts the signs between the parts of a whole date, a month reads 12/20/27 in place of 12/2027. A day can have as many digits:
 * 1.2.2027 isn't in December, nor 05.09.28 in the year 928.
 */
function parseMonth(text: string, format: string) {
  const layout = monthFormat(format);
  const brokenUp = /\b\d\b/.test(text) ? undefined : parseDateAs(text.replace(/\D/g, ''), layout.replace(/\W/g, ''));
  const month = parseDateAs(text, layout) ?? brokenUp;
  return month && month.getFullYear() >= 1900 ? month : undefined;
}

/** The layout in which a field is typed. Where years have two digits there is room for four, to be refused: 2028 would be cut to 20. */
export function fieldMask(field: SerialField): string | undefined {
  const mask = field.gS1FieldMask?.trim();
  return mask && dateFormat(field)?.match(/y+/)?.[0] === 'yy' ? `${mask}##` : mask || undefined;
}

/** The mistake in the text of a field, in words; nothing when it is right. */
export function fieldProblem(field: SerialField, text: string): string | undefined {
  const format = dateFormat(field);
  return format && parseMonth(text, format) ? undefined : validate(fieldRules(field), text);
}

export function fieldRules(field: SerialField): Rules {
  const format = dateFormat(field);
  return { required: isRequired(field), dates: format ? [format, monthFormat(format)] : undefined };
}

/** Whether one of the fields is for the number that the maker gave to the single piece, and not only for its batch or a date. */
export const tellsPiece = (fields: readonly SerialField[]) => fields.some((field) => mappings(field).includes('21'));

/** The identifiers of the labels' values that the field can take. */
const mappings = ({ gS1Mapping }: SerialField) => gS1Mapping?.split(',') ?? [];

/** Whether labels can tell the field's text. */
export const isOnLabels = ({ gS1Mapping }: SerialField): boolean => !!gS1Mapping?.trim();

export const missingFields = (fields: readonly SerialField[], texts: SerialTexts) =>
  fields.filter((field) => texts[fieldName(field)] === undefined);

/** Fills in what the labels of an article tell, whichever of them tells it. */
export function fillFromLabels(fields: readonly SerialField[], labels: readonly Barcode[], texts: SerialTexts = {}): SerialTexts {
  const elements = labels.flatMap((label) => label.elements ?? []);
  const found = fields.flatMap((field) => {
    // A field can take several, such as two kinds of dates: the one that its definition names last counts, whichever was scanned first.
    const wanted = mappings(field).findLast((name) => elements.some(({ identifier }) => identifier === name));
    const element = elements.findLast(({ identifier }) => identifier === wanted);
    const text = element && textOf(element, field);
    return text === undefined ? [] : [[fieldName(field), text]];
  });
  return { ...texts, ...Object.fromEntries(found) };
}

/** Nothing when a date field is given something else. */
function textOf(element: Gs1Element, field: SerialField): string | undefined {
  const format = dateFormat(field);
  if (!format) return element.data.trim();
  const date = dayOf(element);
  return date && formatDateAs(date, format);
}

/** The serial number that the fields make up, each in its place. */
export const composeSerial = (fields: readonly SerialField[], texts: SerialTexts): string =>
  fields.length ? fields.map((field) => partOf(field, texts)).join('') : (texts[wholeSerial]?.trim() ?? '');

const partOf = (field: SerialField, texts: SerialTexts) => inPlace(withDay(texts[fieldName(field)]?.trim() ?? '', field), field);

/** The field whose text is too long for its place: it would reach into that of the field behind it. */
export const overlongField = (fields: readonly SerialField[], texts: SerialTexts) =>
  fields.slice(0, -1).find((field) => partOf(field, texts).length > field.anLen);

/** A month without a day means its last one. */
function withDay(text: string, field: SerialField) {
  const format = dateFormat(field);
  const month = format && !parseDateAs(text, format) && parseMonth(text, format);
  return month ? formatDateAs(lastDayOfMonth(month), format) : text;
}

function inPlace(text: string, { acHandling, anLen }: SerialField) {
  switch (acHandling?.trim()) {
    case '0':
    case 'L':
      return text.padEnd(anLen);
    case 'R':
      return text.padStart(anLen);
    case 'C':
      return text.padStart(Math.floor((anLen + text.length) / 2)).padEnd(anLen);
    default:
      return '';
  }
}

/** Whether a serial number can be cut into its fields, and each of them accepts its part. */
export function fitsFields(fields: readonly SerialField[], serialNumber: string): boolean {
  const texts = cutSerial(fields, serialNumber);
  const length = fields.reduce((total, { anLen }) => total + anLen, 0);
  return serialNumber.trimEnd().length <= length && fields.every((field) => !fieldProblem(field, texts[fieldName(field)] ?? ''));
}

/** The day until which goods with this number last, as a label has told it or somebody has typed it. Nothing where the number doesn't tell one. */
export function dueDay(fields: readonly SerialField[], serialNumber: string): Date | undefined {
  const texts = cutSerial(fields, serialNumber);
  // The day of expiry, or else the one before which the goods are best.
  for (const identifier of ['17', '15']) {
    for (const field of fields.filter((each) => mappings(each).includes(identifier))) {
      const [text = '', format] = [texts[fieldName(field)], dateFormat(field)];
      const day = format ? parseDateAs(text, format) : /^\d{6}$/.test(text) ? dayOf({ identifier, data: text }) : undefined;
      if (day) return day;
    }
  }
}

/** Cuts a serial number back into its fields. */
export function cutSerial(fields: readonly SerialField[], serialNumber: string): SerialTexts {
  if (!fields.length) return { [wholeSerial]: serialNumber.trim() };
  let end = 0;
  return Object.fromEntries(
    fields.map((field) => {
      const start = end;
      end += field.anLen;
      return [fieldName(field), serialNumber.slice(start, end).trim()];
    }),
  );
}
