import { expect, test } from 'vitest';
import { isOutbound } from '../session/user.ts';
import { customerTitle, documentTypeTitle, isHiddenElement, isHistoryIgnored } from './documentTypes.ts';
import { draftBox, type Functionality, functionalityGroup } from './functionalities.ts';

const names = { printDocumentTitleOverride: ' ', documentNote: null, acName: 'Račun ', functionality: 'INVOICES', type: '3000' } as const;

test.each<[Partial<Parameters<typeof documentTypeTitle>[0]>, boolean | null, string]>([
  [{}, null, 'Račun (3000)'],
  [{}, false, 'Račun'],
  [{}, true, '3000'],
  [{ documentNote: 'veleprodaja' }, false, 'veleprodaja'],
  [{ documentNote: 'veleprodaja', printDocumentTitleOverride: ' Ponuda ' }, false, 'Ponuda'],
  [{ acName: null }, false, 'invoices'],
])('a document type with %j and the setting %s is called %s', (changed, useDocumentTypeCodesInTitles, title) => {
  expect(documentTypeTitle({ ...names, ...changed }, { useDocumentTypeCodesInTitles })).toBe(title);
});

test('the other side of a document', () => {
  expect(customerTitle({ acType: 'E', functionality: 'WAREHOUSE_RECEIPT' })).toBe('issue_warehouse');
  expect(customerTitle({ acType: null, functionality: 'WAREHOUSE_RECEIPT' })).toBe('supplier');
});

test('a history leaves out the filters that are named, written exactly so between the commas', () => {
  const ignored = 'filterByAcDept, filterByAcDelivery,FILTERBYACSTATUS';
  const filters = ['filterByAcDept', 'filterByAcDelivery', 'filterByAcStatus'];
  expect(filters.filter((filter) => isHistoryIgnored(filter, true, ignored))).toEqual(['filterByAcDept', 'filterByAcStatus']);
  expect(filters.some((filter) => isHistoryIgnored(filter, false, ignored))).toBe(false);
});

test.each<[Functionality, string | undefined, string | undefined, boolean]>([
  ['ORDERS', 'Order', 'generic_documents', true],
  ['TRANSFER', 'Move', 'generic_documents', false],
  ['DELIVERY_NOTES_CONTROL', 'Unknown', 'generic_documents', false],
  ['QOJ_INVOICE', 'Unknown', 'qoj_invoices', true],
  ['BASE_WORK_ORDERS', undefined, 'work_orders', false],
  ['LOANS' as Functionality, 'Unknown', undefined, false],
])('%s belongs to the group %s and has its drafts in %s', (functionality, group, box, outbound) => {
  if (group) expect(functionalityGroup({ functionality })).toBe(group);
  else expect(() => functionalityGroup({ functionality })).toThrow('unknown_functionality');
  expect(draftBox(functionality)).toBe(box);
  expect(draftBox(functionality, 'PICKING')).toBe('picking_documents');
  expect(isOutbound({ functionality })).toBe(outbound);
});

test('only elements that the document type names are hidden', () => {
  const elements = ['note-field', 'note', 'date-field'];
  expect(elements.filter((element) => isHiddenElement(element, 'note-field, date-field'))).toEqual(['note-field', 'date-field']);
  expect(isHiddenElement('', null) || isHiddenElement('', 'note')).toBe(false);
});
