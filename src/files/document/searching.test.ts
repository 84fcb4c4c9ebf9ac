import { expect, test } from 'vitest';
import { isMarked, whereFields } from './searching.ts';

const some = (acVarName: string, text: string) => ({
  document: { tMnDocumentMetaData: { some: { anClassificationMetaQ: { acVarName: { eq: acVarName } }, acValue: { contains: text } } } },
});

test.each([
  ['12,50', '12.5'],
  ['12.5', '12.5'],
  ['100', '100'],
  ['100,00', '100'],
  [' 0,05 ', '0.05'],
])('the total %s is searched as %s', (total, text) => expect(whereFields({ total })).toEqual(some('anXMLTotal', text)));

test('documents are searched by all that was entered, and by nothing else', () => {
  expect(whereFields({ invoiceNumber: '  ', total: 'None' })).toBeUndefined();
  const unpaid = whereFields({ onlyUnpaid: true });
  expect(unpaid?.document?.tMnDocumentMetaData?.none).toBeTruthy();
  expect(whereFields({ invoiceNumber: ' 125/1 ', total: '10,5', onlyUnpaid: true })).toEqual({
    and: [some('acDoc1', '125/1'), some('anXMLTotal', '10.5'), unpaid],
  });
});

test.each([' DA ', 't', '1', 'Yes', 'true'])('%j is a mark', (value) => expect(isMarked(value)).toBe(true));
test.each([undefined, '', 'F', 'none', 'ne', '0'])('%j is none', (value) => expect(isMarked(value)).toBe(false));
