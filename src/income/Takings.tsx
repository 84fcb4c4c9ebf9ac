import Divider from '@mui/material/Divider';
import { useUser } from '../session/session.ts';
import { formatNumber } from '../text/format.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { HeaderText, SpacedHorizontalText } from '../ui/rows/textBlocks.tsx';
import type { Taking } from './incomeTickets.ts';

/** The head of the pages about what the user has taken in, with their name. */
export function TakingsHead({ text }: { text?: string }) {
  const user = useUser();
  return (
    <>
      <HeaderText text={byKey('by_pay_methods')} />
      {text && <SpacedHorizontalText label={text} />}
      <SpacedHorizontalText label={byKey('employee')} value={user?.pantheonUser?.pantheonAcName?.trim() ?? ''} />
      <Divider />
    </>
  );
}

interface TakingsProps {
  takings: readonly Taking[];
  /** The label of the sum below. */
  sum: TextKey;
  total: number;
}

/** The money that came in by each way of paying, and all together. */
export const Takings = ({ takings, sum, total }: TakingsProps) => (
  <>
    <SpacedHorizontalText label={byKey('turnover')} value={byKey('value')} bold="both" />
    <Divider />
    {takings.map(({ name, amount }, index) => (
      <SpacedHorizontalText key={index} label={name} value={formatNumber(amount)} />
    ))}
    {!takings.length && <SpacedHorizontalText label={byKey('no_data')} value="" error />}
    <Total sum={sum} total={total} />
  </>
);

export const Total = ({ sum, total }: Omit<TakingsProps, 'takings'>) => (
  <>
    <Divider />
    <div data-testid="takings-total" style={{ fontSize: 20 }}>
      <SpacedHorizontalText label={byKey(sum)} value={formatNumber(total)} bold="both" />
    </div>
  </>
);
