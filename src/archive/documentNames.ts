import type { DocumentState } from '../files/document/document.ts';
import { fieldValue } from '../files/document/fields.ts';
import { enteredIn } from '../files/document/searching.ts';
import type { CompanySettings } from '../session/user.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { concat } from '../text/strings.ts';

type Company = CompanySettings | null | undefined;

/** What people call a document by: its key, with the number of the invoice. Nothing for one that the server doesn't have. */
export const keyAndInvoice = (acKey: string | null | undefined, invoiceNumber: string | undefined, company: Company): string | undefined =>
  acKey ? concat([asReadableKey(acKey, company), invoiceNumber && `(${invoiceNumber})`]) : undefined;

export const nameOfDocument = ({ known }: Pick<DocumentState, 'known'>, company: Company): string | undefined =>
  keyAndInvoice(known?.document?.acKey, enteredIn(fieldValue(known?.fields ?? [], 'acDoc1')), company);
