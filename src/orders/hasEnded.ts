import type { THeOrderFragmentFragment } from '../server/types.generated.ts';

/** Whether the ERP waits for nothing more of an order: all of it was delivered, or somebody has ended it there. */
export const hasEnded = ({ acStatusNavigation: status }: Pick<THeOrderFragmentFragment, 'acStatusNavigation'>) =>
  status?.acFinished?.trim().toUpperCase() === 'T';
