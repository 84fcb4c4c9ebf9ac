import type { EInvoiceData } from './invoiceXml.ts';

/**
 * The amount to pay of an e-invoice. Some senders leave it out, or write 0: then it is the invoice's total. Where a part was paid before, the
 * sender's amount holds, also when it is 0.
 */
export function payable({ prepaidAmount = 0, payableAmount, ...totals }: EInvoiceData['totals']) {
  if (prepaidAmount !== 0) return payableAmount;
  return payableAmount || (totals.taxInclusiveAmount ?? totals.taxExclusiveAmount ?? totals.lineExtensionAmount);
}
