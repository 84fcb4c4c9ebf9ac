import LinearProgress from '@mui/material/LinearProgress';
import { handledQuery, knownAnswer, unnoticed } from '../server/handled.ts';
import { inTime } from '../server/inTime.ts';
import { useAnswer } from '../server/useAnswer.ts';
import { currentUser, useUser } from '../session/session.ts';
import { hasPacket, type User } from '../session/user.ts';
import { formatMoney } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { withOverlay } from '../ui/overlay.ts';
import { SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import { AnalysisBalanceForCustomerQuery } from './balance.generated.ts';

/** Only companies that pay for the analysis have balances. */
const hasBalance = (code: string, user: User | undefined) => hasPacket(user, 'BUSINESS_ANALYTICS') && !!code;

/** The debts of a customer, where the company pays for its analysis. */
export function useBalance(code: string) {
  const isAsked = hasBalance(code, useUser());
  const { data, isLoading } = useAnswer(AnalysisBalanceForCustomerQuery, { customer: code }, { enabled: isAsked });
  return { balance: isAsked ? data?.analysisBalanceForCustomer : undefined, isLoading };
}

/** The same as of now or, when the server doesn't say it in so many milliseconds, as this session has heard it. Nothing when nobody knows. */
export async function latestBalance(code: string, patience: number) {
  if (!hasBalance(code, currentUser())) return;
  const customer = { customer: code };
  const asked = handledQuery(AnalysisBalanceForCustomerQuery, customer, unnoticed).catch(() => undefined);
  const answer = (await withOverlay(() => inTime(asked, patience))) ?? knownAnswer(AnalysisBalanceForCustomerQuery, customer);
  return answer?.analysisBalanceForCustomer;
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
