import { byKey, type TextKey } from '../text/texts.ts';
import type { EInvoiceData } from './invoiceXml.ts';

const types: Record<string, TextKey> = {
  380: 'invoice_type_invoice',
  381: 'invoice_type_credit_note',
  384: 'invoice_type_corrected',
  395: 'invoice_type_self_billing',
};

const means: Record<string, TextKey> = {
  1: 'payment_means_undefined',
  10: 'payment_means_cash',
  30: 'payment_means_credit_transfer',
  31: 'payment_means_debit_transfer',
  48: 'payment_means_card',
  49: 'payment_means_direct_debit',
  57: 'payment_means_card',
};

/** The name of a code of the standard. A rare code is shown as it is. */
const named = (names: Record<string, TextKey>) => (code: string | undefined) =>
  code && names[code] ? `${byKey(names[code])} (${code})` : code;

const typeName = named(types);

/** The kind of an invoice, by its code. A credit note is called so without a code too. */
export const invoiceType = ({ typeCode, isCreditNote }: Pick<EInvoiceData, 'typeCode' | 'isCreditNote'>) =>
  typeName(typeCode) || (isCreditNote ? byKey('invoice_type_credit_note') : undefined);

export const paymentMeans = named(means);
