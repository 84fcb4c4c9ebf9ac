import { expect, test } from 'vitest';
import { fieldContains, isMarked, totalContains } from './searching.ts';

const some = (acVarName: string, text: string) => ({
  document: { tMnDocumentMetaData: { some: { anClassificationMetaQ: { acVarName: { eq: acVarName } }, acValue: { contains: text } } } },
});

test.each([
  ['12,50', '12.5'],
  ['12.5', '12.5'],
  ['100', '100'],
  ['100,00', '100'],
  [' 0,05 ', '0.05'],
])('the total %s is searched as %s', (total, text) => expect(totalContains(total)).toEqual(some('anXMLTotal', text)));

test.each([undefined, '  ', 'None'])('%j is searched in no field', (text) => {
  expect([fieldContains('acDoc1', text), totalContains(text)]).toEqual([undefined, undefined]);
});

test.each([' DA ', 't', '1', 'Yes', 'true'])('%j is a mark', (value) => expect(isMarked(value)).toBe(true));
test.each([undefined, '', 'F', 'none', 'ne', '0'])('%j is none', (value) => expect(isMarked(value)).toBe(false));
