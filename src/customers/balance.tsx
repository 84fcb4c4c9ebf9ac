import LinearProgress from '@mui/material/LinearProgress';
import { useAnswer } from '../server/useAnswer.ts';
import { useUser } from '../session/session.ts';
import { hasPacket } from '../session/user.ts';
import { formatMoney } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import { AnalysisBalanceForCustomerQuery } from './balance.generated.ts';

/** The debts of a customer, where the company pays for its analysis. */
export function useBalance(code: string) {
  const isAsked = hasPacket(useUser(), 'BUSINESS_ANALYTICS') && !!code;
  const { data, isLoading } = useAnswer(AnalysisBalanceForCustomerQuery, { customer: code }, { enabled: isAsked });
  return { balance: isAsked ? data?.analysisBalanceForCustomer : undefined, isLoading };
}

interface BalanceProps {
  /** The code of the payer. */
  code: string;
  currency: string | null | undefined;
}

/** All debts of a customer, and how much of them is due by now. */
export function Balance({ code, currency }: BalanceProps) {
  const { balance, isLoading } = useBalance(code);
  if (isLoading) return <LinearProgress aria-label={byKey('loading')} />;
  if (!balance) return null;
  const { due, period } = balance;
  return (
    <div>
      <SpacedHorizontalText
        label={byKey('open_debts')}
        value={formatMoney(due, currency)}
        valueColor={due ? 'var(--mui-palette-warning-main)' : 'var(--mui-palette-success-main)'}
      />
      <SpacedHorizontalText
        label={byKey('debts_due')}
        value={formatMoney(period, currency)}
        valueColor={period ? 'var(--mui-palette-error-main)' : 'var(--mui-palette-success-main)'}
      />
    </div>
  );
}
