import type { TMnClassificationMetaDataFragmentFragment } from '../../server/types.generated.ts';
import { readDay } from '../../text/companyDays.ts';
import { isDate, readDateTime, writeDay } from '../../text/dates.ts';
import { formatDate, formatNumber, fromNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber, twoMeanings } from '../../text/typed.ts';
import { enteredIn, isMarked } from './searching.ts';

/** A field of a document, such as its number, its amount, or who approves it. Its classification tells which fields it has. */
export interface Field extends Partial<TMnClassificationMetaDataFragmentFragment> {
  acValue?: string | null;
}

/** The user's entries in fields, by the fields' `nameOf`. */
export type FieldEntries = Readonly<Record<string, Entry>>;

export interface Entry {
  text: string;
  /** How it is stored; nothing for a number that can't be read. */
  value?: string;
}

export const nameOf = ({ acVarName }: Pick<Field, 'acVarName'>) => acVarName?.trim().toLowerCase() ?? '';

export const inOrder = (fields: readonly Field[]) => fields.toSorted((a, b) => (a.anSequence ?? 0) - (b.anSequence ?? 0));

export const fieldValue = (fields: readonly Field[], name: string): string | undefined =>
  fields.find((field) => nameOf(field) === name.toLowerCase() && field.acValue?.trim())?.acValue?.trim();

const isPaidMark = (field: Field) => nameOf(field) === 'acpaid';

/** Whether an invoice is paid the user always sees. */
export const isShown = (field: Field) => isPaidMark(field) || field.acVisible === 'T';

/** The fields that the user sees. Older classifications have a mark of their own for what is paid. */
export function shownFields(fields: readonly Field[], { isHidden }: { isHidden?: boolean | null } = {}): Field[] {
  const shown = fields.filter(isHidden ? isPaidMark : isShown);
  return shown.some(isPaidMark) ? shown.filter((field) => nameOf(field) !== 'abpaid') : shown;
}

const isPicked = (setter: string | null | undefined) => !!setter?.trim();

/** The text in a field in which nobody has typed yet. */
export function textOf({ acSetter, acSetterDataType, acValue }: Field): string {
  const value = acValue ?? '';
  if (isPicked(acSetter)) return value;
  if (acSetterDataType === 'ftInteger') return fromNumber(Math.trunc(toNumber(value) ?? 0), 0);
  if (acSetterDataType === 'ftCurrency') return fromNumber(toNumber(value), 2);
  if (acSetterDataType === 'ftDate') return isDate(value) ? writeDay(readDay(value)) : '';
  // Some programs write a mark in another way: what is paid must never look unpaid.
  if (acSetterDataType === 'ftBoolean') return isMarked(value) ? 'T' : 'F';
  return value;
}

/** A stored day, such as 20260305, as people read it; nothing for what is none. */
export const dayText = (value: string | undefined) => (value && isDate(value) ? formatDate(readDateTime(value)) : undefined);

/** A stored amount as people read it. What is no number stays as it came. */
export function amountText(value: string | undefined): string | undefined {
  const number = toNumber(value ?? '');
  return number === undefined ? value : formatNumber(number);
}

/** The value of a field as people read it where they don't change it. A picked one is a key, whose name `entryName` knows. */
export function shownText(
  { acSetter, acSetterDataType, acValue }: Field,
  entryName: (setter: string, key: string) => string | undefined,
): string {
  if (acSetterDataType === 'ftBoolean' && !isPicked(acSetter)) return byKey(isMarked(acValue) ? 'yes' : 'no');
  const value = enteredIn(acValue) ?? '';
  if (acSetter && isPicked(acSetter)) return (value && entryName(acSetter, value)) || value;
  if (acSetterDataType === 'ftDate') return dayText(value) ?? value;
  return (acSetterDataType === 'ftCurrency' ? amountText(value) : value) ?? value;
}

/** A typed or chosen text with the value that is stored: "13.75" for 13,75, "20260305" for a day. */
export function entryOf({ acSetter, acSetterDataType }: Field, text: string): Entry {
  const stored = () => {
    if (isPicked(acSetter) || !text.trim()) return text;
    if (acSetterDataType === 'ftDate') return text.replaceAll('-', '');
    if (acSetterDataType !== 'ftInteger' && acSetterDataType !== 'ftCurrency') return text;
    const number = twoMeanings(text) ? undefined : toNumber(text);
    return number === undefined || (acSetterDataType === 'ftInteger' && !Number.isInteger(number)) ? undefined : String(number);
  };
  return { text, value: stored() };
}

/** Fields of the way through approval: who approves, with which note, and the step that was reached. They begin anew with each classification. */
const isStep = (name: string) =>
  name.startsWith('anusergroup') ||
  (name.startsWith('acusergroup') && name.endsWith('note')) ||
  name === 'ancurrentgrouporuserindex' ||
  name === 'ansourceuserorgroup';

const isKept = (name: string, value: string | null | undefined) => !!name && !isStep(name) && !!value?.trim();

/**
 * Whether a document has the values with which another one was sent. A server may write a number or a day in another way, and decides itself about the
 * way through approval, but for the people whom the user has chosen.
 */
export function haveSameValues(sent: readonly Field[], found: readonly Field[]): boolean {
  const texts = new Map(found.map((field) => [nameOf(field), textOf(field).trim()]));
  return sent.every((field) => {
    const name = nameOf(field);
    const text = textOf(field).trim();
    const isLeftToServer = isStep(name) && !(name.startsWith('anusergroup') && text);
    return isLeftToServer || (texts.get(name) ?? '') === text;
  });
}

/** The fields of a new classification: what the document had under the same name stays. */
export function withKeptValues(template: readonly Field[], before: readonly Field[]): Field[] {
  const kept = new Map(before.filter((field) => isKept(nameOf(field), field.acValue)).map((field) => [nameOf(field), field.acValue]));
  return inOrder(template.map((field) => ({ ...field, acValue: kept.get(nameOf(field)) ?? field.acDefaultValue ?? '' })));
}

/** The user's entries after another classification was chosen. A field that they had emptied begins with the default of the new one. */
export const withFieldsOf = (entries: FieldEntries, template: readonly Field[]): FieldEntries =>
  Object.fromEntries(
    Object.entries(entries).flatMap(([name, entry]) => {
      if (isStep(name)) return [];
      if (entry.text.trim()) return [[name, entry]];
      const field = template.find((each) => nameOf(each) === name);
      const value = field?.acDefaultValue ?? '';
      return field ? [[name, { text: textOf({ ...field, acValue: value }), value }]] : [];
    }),
  );

export interface Step {
  /** It belongs to the step that the document has reached. */
  isCurrent: boolean;
  /** It belongs to another step, so nobody fills it in now, or it isn't this user's to fill in. */
  isLocked: boolean;
}

/**
 * Tells of each field how it stands to the document's way through approval. Who may not change the document only says something at the step that was
 * reached: they choose neither who else approves nor what they approve.
 */
export function stepsOf(fields: readonly Field[], mayChange: boolean): (field: Field) => Step {
  const reached = Number(fieldValue(fields, 'anCurrentGroupOrUserIndex'));
  const groups = fields.flatMap((field) => /^anusergroup(\d+)$/.exec(nameOf(field))?.[1] ?? []).map(Number);
  const current = groups.toSorted((a, b) => a - b)[reached - 1];
  return (field) => {
    const [, kind, group, rest] = /(..)usergroup(\d*)(.*)/.exec(nameOf(field)) ?? [];
    const isCurrent = current !== undefined && !!group && Number(group) === current;
    /** Who changes documents can change the approvers of all steps at any time. */
    const isApprover = kind === 'an' && !!group && !rest;
    const isOpen = mayChange ? kind === undefined || isApprover || isCurrent : isCurrent && !isApprover;
    return { isCurrent: isCurrent && isOpen, isLocked: !isOpen };
  };
}
