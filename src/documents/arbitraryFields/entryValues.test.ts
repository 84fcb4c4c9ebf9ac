import { expect, test } from 'vitest';
import { entryText, sentEntries, withBaseValues, withEntryText, withSourceValues } from './entryValues.ts';
import { typeWith } from './testing.ts';

const type = typeWith(
  ['ADDITIONAL_DOCUMENT_ENTRY_FIELD', { fieldBaseValue: 'Skladište', prefillFromField: ' ACNOTE ' }],
  ['ADDITIONAL_DOCUMENT_ENTRY_FIELD', { fieldBaseValue: 'T', prefillFromField: 'acRoute' }],
  ['ADDITIONAL_DOCUMENT_ENTRY_FIELD', { prefillFromField: 'anDays' }],
  ['ADDITIONAL_DOCUMENT_ENTRY_FIELD', { prefillFromField: 'acIdent' }],
  ['ADDITIONAL_DOCUMENT_ENTRY_FIELD', { fieldBaseValue: 'brzo', fieldReference: 'acFieldSa' }],
  ['PDF_AN_CLERK', { fieldBaseValue: 'x' }],
);

test('the source document goes before the base values, and what the user enters before both', () => {
  const order = { acNote: 'Gradilište Jarun', acRoute: null, payMethod: { anDays: 30 }, items: [{ acIdent: '0120' }], acFieldSA: 'hitno' };
  const started = withSourceValues(withBaseValues({ items: [] }, type), type, order);
  expect(started.additionalEntryFields).toEqual({ 1: 'Gradilište Jarun', 2: 'T', 3: '30', 5: 'brzo' });
  expect(entryText(withEntryText(started, { id: 3 }, '45'), { id: 3 })).toBe('45');
  expect(entryText(started, { id: 4 })).toBe('');
  const replacing = withSourceValues(withBaseValues({ items: [], updateExisting: true }, type), type, order);
  expect(entryText(replacing, { id: 5 }), 'what was entered before stays in a document that is changed').toBe('hitno');
});

test('a number is sent without what stands between its thousands, and a text as it was typed', () => {
  const [amount, text] = [{ id: 1, fieldType: 'FT_CURRENCY' } as const, { id: 2, fieldType: 'FT_STRING' } as const];
  const entered = withEntryText(withEntryText({ items: [] }, amount, '1.250,00'), text, '1.250,00');
  expect(entered.additionalEntryFields).toEqual({ 1: '1250,00', 2: '1.250,00' });
});

test('a required switch that nobody has touched is sent as no', () => {
  const owner = typeWith(
    ['ADDITIONAL_DOCUMENT_ENTRY_FIELD', { fieldType: 'FT_BOOLEAN', fieldRequired: true }],
    ['ADDITIONAL_DOCUMENT_ENTRY_FIELD', { fieldType: 'FT_BOOLEAN' }],
  );
  expect(sentEntries({ items: [] }, owner)).toEqual({ 1: 'F' });
});
