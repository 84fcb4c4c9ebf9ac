/*
 * Checks how the stored text of a document's fields becomes what people read and type, and how it
 * is turned back. It also checks which values and entries survive another classification, and
 * which fields are open at the step of approval that was reached. Fields are made by one helper
 * and compared mostly by their joined names, so their order is checked too.
 */
import { expect, test } from 'vitest';
import { entryOf, type Field, shownFields, shownText, stepsOf, textOf, withFieldsOf, withKeptValues } from './fields.ts';

/**
 * Visible unless `more`, which is spread last, says otherwise.
 */
const field = (acVarName: string, acValue?: string, more: Partial<Field> = {}): Field => ({ acVarName, acValue, acVisible: 'T', ...more });
const names = (fields: readonly Field[]) => fields.map(({ acVarName }) => acVarName).join(' ');

test('the mark of a paid invoice is always shown, and only once', () => {
  const hidden = { acVisible: 'F' };
  // `acPaid` is shown although it is hidden, and then pushes out the visible `abPaid`. Without
  // `acPaid`, `abPaid` stays like any other visible field.
  const all = [field('acDoc1'), field('acNote2', '', hidden), field('acPaid', 'T', hidden), field('abPaid')];
  expect(names(shownFields(all))).toBe('acDoc1 acPaid');
  expect(names(shownFields(all, { isHidden: true }))).toBe('acPaid');
  expect(names(shownFields([field('acDoc1'), field('abPaid')]))).toBe('acDoc1 abPaid');
});

// An integer 0 is shown as empty, and so is one that can't be read. An emptied field is stored as
// empty text, while "1,5" for an integer or "12,5 kn" for an amount gives no value at all.
test.each([
  // kind, stored, shown, typed, stored then
  ['ftString', 'abc', 'abc', ' d ', ' d '],
  ['ftInteger', '5', '5', '12', '12'],
  ['ftInteger', '0', '', '1,5', undefined],
  ['ftInteger', 'x', '', '', ''],
  ['ftCurrency', '12.5', '12,50', '13,75', '13.75'],
  ['ftCurrency', '1234.5', '1234,50', '−3', '-3'],
  ['ftCurrency', '', '', '12,5 kn', undefined],
  ['ftDate', '20240305', '2024-03-05', '2024-03-06', '20240306'],
  ['ftDate', '2024-03-05T10:00:00', '2024-03-05', '', ''],
  ['ftDate', '5.3.2024', '', '2024-03-06', '20240306'],
  ['ftBoolean', 'F', 'F', 'T', 'T'],
  ['ftBoolean', '1', 'T', 'F', 'F'],
])('%s: "%s" is shown as "%s", and "%s" is stored as "%s"', (acSetterDataType, acValue, shown, typed, stored) => {
  const one = field('x', acValue, { acSetterDataType });
  expect(textOf(one)).toBe(shown);
  // The typed text stays in the entry even when it has no value. `toEqual` treats an undefined
  // `value` like a missing one.
  expect(entryOf(one, typed)).toEqual({ text: typed, value: stored });
});

// A day that can't be read stays as it came, but the amount "None" reads as empty. An integer gets
// no thousands separator, so 2026 stays "2026".
test.each([
  ['ftDate', '20261227', '27. 12. 2026.'],
  ['ftDate', 'krajem godine', 'krajem godine'],
  ['ftCurrency', '4267.44', '4.267,44'],
  ['ftCurrency', 'None', ''],
  ['ftInteger', '2026', '2026'],
  ['ftBoolean', 'da', 'yes'],
  ['ftBoolean', '', 'no'],
  ['ltUser', '4', 'Petra'],
  ['ltUser', '12', '12'],
])('where nobody changes a field of the kind %s, "%s" reads "%s"', (kind, acValue, shown) => {
  // Kinds that begin with "lt" go into `acSetter`, which makes the value a key. Only key 4 has a
  // name here, so 12 is shown as it is.
  const kindOf = kind.startsWith('lt') ? { acSetter: kind, acSetterDataType: 'ftString' } : { acSetterDataType: kind };
  expect(shownText(field('x', acValue, kindOf), (_, key) => ({ 4: 'Petra' })[key])).toBe(shown);
});

test('a new classification keeps what the document had under the same name, except its way through approval', () => {
  const template = [
    { acVarName: 'acPaid', acDefaultValue: 'F', anSequence: 5 },
    { acVarName: 'ACDOC1', acDefaultValue: 'none yet', anSequence: 2 },
    { acVarName: 'acTitle', acDefaultValue: 'Račun' },
    { acVarName: 'anUserGroup1', acDefaultValue: 'NAB', anSequence: 9 },
    { acVarName: 'acUserGroup1Note', anSequence: 10 },
  ];
  // Names are matched trimmed and in lower case, so " acDoc1 " fills `ACDOC1`. The blank title
  // gives way to the default, "gone" has no place in the template, and the values of the approval
  // aren't taken along.
  const before = [
    field(' acDoc1 ', '125/1/1'),
    field('acTitle', '  '),
    field('anUserGroup1', '4'),
    field('acUserGroup1Note', 'ok'),
    field('gone', '1'),
  ];
  const after = withKeptValues(template, before).map(({ acVarName, acValue }) => `${acVarName}=${acValue}`);
  // `acTitle` has no sequence, which counts as 0, so it comes first. The note has neither a kept
  // value nor a default and becomes empty.
  expect(after).toEqual(['acTitle=Račun', 'ACDOC1=125/1/1', 'acPaid=F', 'anUserGroup1=NAB', 'acUserGroup1Note=']);
});

test('entries go along into a new classification; emptied ones begin anew', () => {
  const template = [field('acDoc1'), { acVarName: 'anDays', acDefaultValue: '30', acSetterDataType: 'ftInteger' }, field('anUserGroup1')];
  const typed = { text: '12', value: '12' };
  const emptied = { text: '', value: '' };
  // The emptied `andays` takes the default 30 as both text and value. `anusergroup1` is dropped
  // although something was typed, because it belongs to the approval.
  expect(withFieldsOf({ acdoc1: typed, andays: emptied, anusergroup1: typed }, template)).toEqual({
    acdoc1: typed,
    andays: { text: '30', value: '30' },
  });
});

/**
 * The groups 1, 2 and 10 leave a gap, and the note of group 20 has no approver beside it.
 */
const approval = ['anUserGroup1', 'anUserGroup2', 'anUserGroup10', 'acUserGroup2Note', 'acUserGroup10Note', 'acUserGroup20Note', 'acDoc1'];

// The index counts places among the sorted groups and isn't a group's number: 3 means group 10.
// With 0, 4 or "x" no group is reached, so every note is locked.
test.each([
  ['1', 'anUserGroup1', 'acUserGroup2Note acUserGroup10Note acUserGroup20Note'],
  ['2', 'anUserGroup2 acUserGroup2Note', 'acUserGroup10Note acUserGroup20Note'],
  ['3', 'anUserGroup10 acUserGroup10Note', 'acUserGroup2Note acUserGroup20Note'],
  ['4', '', 'acUserGroup2Note acUserGroup10Note acUserGroup20Note'],
  ['0', '', 'acUserGroup2Note acUserGroup10Note acUserGroup20Note'],
  ['x', '', 'acUserGroup2Note acUserGroup10Note acUserGroup20Note'],
])('at step %s the user fills in "%s", and nobody "%s"', (index, current, locked) => {
  const fields = approval.map((name) => field(name));
  // With `true` the user may change the document, so approvers of other steps and `acDoc1` are
  // neither current nor locked.
  const stepOf = stepsOf([...fields, field('anCurrentGroupOrUserIndex', index)], true);
  expect(names(fields.filter((each) => stepOf(each).isCurrent))).toBe(current);
  expect(names(fields.filter((each) => stepOf(each).isLocked))).toBe(locked);
});

test('who only approves invoices writes the note of the step that was reached, and nothing else', () => {
  const fields = [...approval, 'anXMLTotal', 'acPaid'].map((name) => field(name));
  const stepOf = stepsOf([...fields, field('anCurrentGroupOrUserIndex', '2')], false);
  // For this user, open and current must mean the same single field. Even the approver of the
  // reached step, `anUserGroup2`, stays locked.
  for (const isTheirs of [(each: Field) => !stepOf(each).isLocked, (each: Field) => stepOf(each).isCurrent])
    expect(names(fields.filter(isTheirs))).toBe('acUserGroup2Note');
});
