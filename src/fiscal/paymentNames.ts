import { byKey, type TextKey } from '../text/texts.ts';

const fiscalGroups: Record<string, [TextKey, short: TextKey]> = {
  G: ['cash', 'cash_short'],
  C: ['check', 'check_short'],
  K: ['cards', 'cards_short'],
  T: ['bank_account', 'bank_account_short'],
  O: ['other', 'other_short'],
};

/** How a bill is paid, in the tax authority's groups. Papers and screens may speak different languages. */
export function fiscalGroupName(fiscalGroup: string | null | undefined, { short = false, text = byKey } = {}) {
  const keys = fiscalGroups[fiscalGroup ?? ''];
  return keys && text(keys[short ? 1 : 0]);
}

const paymentTypes: Record<string, TextKey> = { G: 'payment_cash', K: 'payment_card', O: 'payment_other' };

export function paymentTypeName(paymentType: string | null | undefined): string {
  const key = paymentTypes[paymentType ?? ''];
  return key ? byKey(key) : '';
}
