import type { TextKey } from '../../text/texts.ts';
import { colors } from '../../ui/theme.ts';
import type { AnalysisPerAccountForTypeQueryVariables } from './analysis.generated.ts';

export interface AccountKind {
  type: AnalysisPerAccountForTypeQueryVariables['type'];
  /** Its list in the totals of all. */
  totals: 'money' | 'customer' | 'supplier';
  title: TextKey;
  /** Stays with it on all pages below. */
  color: `#${string}`;
}

/** The accounts that the analysis knows, in the order of its page. */
export const accountKinds: readonly AccountKind[] = [
  { type: 'MONEY', totals: 'money', title: 'money_accounts', color: colors.primaryColor },
  { type: 'CUSTOMER', totals: 'customer', title: 'customer_accounts', color: colors.blue },
  { type: 'SUPPLIER', totals: 'supplier', title: 'supplier_accounts', color: colors.orange },
];
