import type { Customer } from '../../customers/customer.ts';
import { truthy } from '../../text/strings.ts';
import { withTyped } from '../header/header.ts';
import type { WorkOrder, WorkOrderHeader, WorkOrderState } from './workOrder.ts';

type Party = 'customer' | 'receiver';

/** The work order as it is printed: with what was typed and isn't saved yet. An emptied field leaves what is saved. */
export function printableCopy(state: WorkOrderState): WorkOrder {
  const { loadedWorkOrder, edited, selectedBuyer, selectedCustomer } = state;
  const header = loadedWorkOrder?.workMove;
  if (!header) throw new Error('Only a started work order is printed');
  const workMove = {
    ...withTyped(header, edited),
    ...partyOf('customer', header, selectedBuyer),
    ...partyOf('receiver', header, selectedCustomer),
  };
  return { ...loadedWorkOrder, workMove };
}

/** Only a party of which nothing is known is filled in: nobody's tax number may stand below another one's name. */
function partyOf(party: Party, header: WorkOrderHeader, chosen: Customer | undefined): Partial<WorkOrderHeader> | undefined {
  const known = [
    header[`${party}Name`],
    header[`${party}Address`],
    header[`${party}PIN`],
    header[`${party}Post`],
    header[`${party}PostName`],
  ];
  if (!chosen || known.some(truthy)) return;
  return {
    [`${party}Name`]: [chosen.acName2, chosen.acSubject].find(truthy)?.trim(),
    [`${party}Address`]: chosen.acAddress,
    [`${party}PIN`]: chosen.acPin,
    [`${party}Post`]: chosen.acPost,
    [`${party}PostName`]: chosen.acPostNavigation?.acName ?? '',
  };
}
