import { removeDiacritics } from '../../text/strings.ts';
import type { AnalysisPerAccountForTypeQuery, AnalysisPerCustomerForAccountQuery } from './analysis.generated.ts';

// The analysis goes from all accounts of a kind to one account, and from there to one customer and their documents.

type Entry<List> = NonNullable<NonNullable<List>[number & keyof List]>;
export type Account = Entry<AnalysisPerAccountForTypeQuery['analysisPerAccountForType']>;
export type AccountCustomer = Entry<AnalysisPerCustomerForAccountQuery['analysisPerCustomerForAccount']>;

/** The totals of an account or a customer, one entry for each currency. */
export type Totals = Account['value'];

/** One step of the way on which the user went down. */
export interface Level {
  title: string | null | undefined;
  subtitle?: string | null;
  totals: Totals | undefined;
}

/** The figures of one currency, as they are shown. */
export interface ValueLine {
  debit: number;
  credit: number;
  balance: number;
  currency?: string;
}

export const valueLines = (totals: Totals | undefined): ValueLine[] =>
  (totals ?? []).map((total) => ({
    debit: total?.debitInCurrency ?? 0,
    credit: total?.creditInCurrency ?? 0,
    balance: total?.valueInCurrency ?? 0,
    currency: total?.currency ?? undefined,
  }));

/** In the company's own currency. */
export const isNegative = (totals: Totals | undefined) => (totals ?? []).reduce((sum, total) => sum + (total?.value ?? 0), 0) < 0;

export const accountLevel = ({ account, name, value }: Account): Level => ({ title: account, subtitle: name, totals: value });

export const customerLevel = ({ customer, customerName, value }: AccountCustomer): Level => ({
  title: customer,
  subtitle: customerName,
  totals: value,
});

/** "1200 / Kupci u zemlji" */
export function levelName({ title, subtitle }: Pick<Level, 'title' | 'subtitle'>): string {
  const [code, name] = [title?.trim() ?? '', subtitle?.trim() ?? ''];
  return name && name !== code ? `${code || '-'} / ${name}` : code || '-';
}

/** The customers whose code or name has the search in it. */
export function foundCustomers(customers: readonly AccountCustomer[], search: string): readonly AccountCustomer[] {
  const plain = (text: string | null) => removeDiacritics(text?.trim().toLowerCase() ?? '');
  const wanted = plain(search);
  return customers.filter(({ customer, customerName }) => [customer, customerName].some((text) => plain(text).includes(wanted)));
}
