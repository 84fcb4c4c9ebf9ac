import { type CompanySettings, companyCurrency } from '../../session/user.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import type { Refusal } from '../../text/refusal.ts';

interface Priced {
  acKey: string | null;
  acCurrency?: string | null;
}

/**
 * Why the prices of a document can't be taken over: it is in another currency than the company's. Neither a currency nor a rate can be sent, and the
 * same figures would be another amount.
 */
export function objectionToCurrency({ acKey, acCurrency }: Priced, company: CompanySettings | null | undefined): Refusal | undefined {
  const currency = acCurrency?.trim();
  if (!currency || currency === companyCurrency(company)) return;
  return { refusal: 'document_x_is_in_currency_y', values: [asReadableKey(acKey, company), currency] };
}
