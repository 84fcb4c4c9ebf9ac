import { expect, test } from 'vitest';
import type { EInvoiceData } from './invoiceXml.ts';
import { payable } from './payable.ts';

test.each<[string, Partial<EInvoiceData['totals']>, number | undefined]>([
  ['what the invoice says', { payableAmount: 125, taxInclusiveAmount: 130 }, 125],
  ['everything when it says nothing', { payableAmount: 0, taxInclusiveAmount: 125 }, 125],
  ['nothing when all was paid before', { prepaidAmount: 125, payableAmount: 0, taxInclusiveAmount: 125 }, 0],
  ['nothing back when what was paid before was given back already', { prepaidAmount: -125, payableAmount: 0, taxInclusiveAmount: -125 }, 0],
  ['nobody knows what when a part was paid', { prepaidAmount: 25, taxInclusiveAmount: 125 }, undefined],
  ['nothing when a discount takes it all', { payableAmount: 0, taxInclusiveAmount: 0, lineExtensionAmount: 100 }, 0],
  ['what the buyer gets back', { payableAmount: -125, taxInclusiveAmount: -125, lineExtensionAmount: -100 }, -125],
  ['the lines when there is no more', { lineExtensionAmount: 100 }, 100],
])('to pay is %s', (_, totals, amount) => {
  expect(payable(totals as EInvoiceData['totals'])).toBe(amount);
});
