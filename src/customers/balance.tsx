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

/** All debts of a customer, and how much of them is due by now. The lines are there before the answer: nothing moves under a finger. */
export function Balance({ code, currency }: BalanceProps) {
  const { balance, isLoading } = useBalance(code);
  if (!hasBalance(code, useUser())) return null;
  const amount = (debts: number | undefined) => (debts === undefined ? (isLoading ? '…' : '–') : formatMoney(debts, currency));
  const color = (debts: number | undefined, ofDebts: 'warning' | 'error') =>
    debts === undefined ? undefined : `var(--mui-palette-${debts ? ofDebts : 'success'}-main)`;
  return (
    <div>
      <SpacedHorizontalText label={byKey('open_debts')} value={amount(balance?.due)} valueColor={color(balance?.due, 'warning')} />
      <SpacedHorizontalText label={byKey('debts_due')} value={amount(balance?.period)} valueColor={color(balance?.period, 'error')} />
    </div>
  );
}
