import type { THeMoveFragmentFragment } from '../server/types.generated.ts';

/** Whether the tax office or the customer has a bill as it is, perhaps paid: it can be cancelled, but no longer changed. */
export const isIssued = ({
  tHeMoveFiscalisation: fiscal,
  eInvoiceStatus,
}: Pick<THeMoveFragmentFragment, 'tHeMoveFiscalisation' | 'eInvoiceStatus'>): boolean =>
  !!fiscal?.acZik?.trim() || (!!eInvoiceStatus && !eInvoiceStatus.hasFailure);
