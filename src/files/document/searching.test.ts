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
  ['6.048,00', '6048'],
  ['6,048.50', '6048.5'],
  ['−1.250,00', '1250'],
  ['6048,00', '6048'],
  ['6048', '6048'],
  ['1.234.567', '1234567'],
  ['1.234.567,8', '1234567.8'],
  ['oko 5,5', 'oko 5,5'],
])('the total %s is searched as %s', (total, text) => expect(totalContains(total)).toEqual(some('anXMLTotal', text)));

test.each([undefined, '  ', 'None'])('%j is searched in no field', (text) => {
  expect([fieldContains('acDoc1', text), totalContains(text)]).toEqual([undefined, undefined]);
});

test.each([' DA ', 't', '1', 'Yes', 'true'])('%j is a mark', (value) => expect(isMarked(value)).toBe(true));
test.each([undefined, '', 'F', 'none', 'ne', '0'])('%j is none', (value) => expect(isMarked(value)).toBe(false));
