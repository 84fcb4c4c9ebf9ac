import { type OrderLine, openQuantity } from '../picking/orderLines.ts';
import type { THeOrderFragmentFragment } from '../server/types.generated.ts';

/** Whether the ERP waits for nothing more of an order: all of it was delivered, or somebody has ended it there. */
export const hasEnded = ({ acStatusNavigation: status }: Pick<THeOrderFragmentFragment, 'acStatusNavigation'>) =>
  status?.acFinished?.trim().toUpperCase() === 'T';

/** Whether an order was ended before all of it was delivered. */
export const hasRest = (
  order: Parameters<typeof hasEnded>[0],
  lines: readonly (Pick<OrderLine, 'anQty' | 'anQtyDispDoc'> | null)[],
): boolean => hasEnded(order) && lines.some((line) => line && openQuantity(line) > 0);
