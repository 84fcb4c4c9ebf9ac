import type { EInvoiceData } from './invoiceXml.ts';

/**
 * What is to be paid of an e-invoice. Some senders leave it out, or write 0. What was paid before isn't asked for again, also when nothing is left
 * to pay.
 */
export function payable({ prepaidAmount = 0, payableAmount, ...totals }: EInvoiceData['totals']) {
  if (prepaidAmount !== 0) return payableAmount;
  return payableAmount || (totals.taxInclusiveAmount ?? totals.taxExclusiveAmount ?? totals.lineExtensionAmount);
}
