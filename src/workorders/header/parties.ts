import type { Customer } from '../../customers/customer.ts';
import type { DocumentType } from '../../session/user.ts';
import { truthy } from '../../text/strings.ts';
import type { TextKey } from '../../text/texts.ts';
import type { CostBearer, NullWorkOrder, WorkOrderState } from '../editor/workOrder.ts';

type Parties = Pick<WorkOrderState, 'selectedCustomer' | 'selectedBuyer' | 'selectedBearer' | 'selectedNullWorkOrder'>;

const isSame = (one: string | null | undefined, other: string | null | undefined) => truthy(one) && one.trim() === other?.trim();

/** The record of the one who pays for this customer: their payer's, or their own. */
function payerRecord(customer: Customer): Customer {
  const payer = customer.acPayerNavigation;
  return truthy(payer?.acSubject) ? (payer as Customer) : customer;
}

/** Those for whom a cost bearer or an earlier work order is begun pay for themselves. */
const withSelfAsPayer = (customer: Customer): Customer => ({
  ...customer,
  acPayer: customer.acSubject,
  acPayerNavigation: { ...customer } as NonNullable<Customer['acPayerNavigation']>,
});

/** A payer who only came along with the old recipient doesn't pay for the new one. */
function withRecipient({ selectedCustomer: old, selectedBuyer }: Parties, recipient: Customer | undefined) {
  const cameAlong = old && isSame(selectedBuyer?.acSubject, payerRecord(old).acSubject) && !isSame(old.acSubject, recipient?.acSubject);
  return { selectedCustomer: recipient && withSelfAsPayer(recipient), selectedBuyer: cameAlong ? undefined : selectedBuyer };
}

/** `consignee` is the bearer's customer. */
export const withBearer = (parties: Parties, bearer: CostBearer, consignee: Customer | undefined) => ({
  ...withRecipient(parties, consignee),
  selectedBearer: bearer,
});

/** The new work order takes the parties, the contact and the note of the one that it continues. */
export function withNullWorkOrder(parties: Parties, nullWorkOrder: NullWorkOrder, recipient: Customer | undefined) {
  const contact = nullWorkOrder.acContactPrsn?.trim() ?? '';
  return {
    ...withRecipient(parties, recipient),
    selectedNullWorkOrder: nullWorkOrder,
    selectedBearer: { acCostDrv: nullWorkOrder.acFieldSA, acName: null, acConsignee: null, acStatus: null },
    entries: { contact, signatory: contact, note: nullWorkOrder.acNote?.trim() ?? '' },
  };
}

/** Somebody else than the new recipient was chosen to pay: the user says whether that still holds. */
export const hasOtherBuyer = ({ selectedBuyer }: Parties, customer: Customer) =>
  truthy(selectedBuyer?.acSubject) && selectedBuyer.acSubject !== customer.acSubject;

export const withChosenCustomer = ({ selectedBuyer }: Parties, customer: Customer, { keepsBuyer }: { keepsBuyer: boolean }) => ({
  selectedCustomer: customer,
  selectedBuyer: keepsBuyer && truthy(selectedBuyer?.acSubject) ? selectedBuyer : payerRecord(customer),
});

export const choosesRecipient = ({ showReceiverOnWorkOrders }: Pick<DocumentType, 'showReceiverOnWorkOrders'>) =>
  showReceiverOnWorkOrders !== false;

/** Where the recipient can't be chosen, the one who pays is the recipient too, unless a cost bearer or an earlier work order has named another. */
export function withChosenBuyer(
  { selectedCustomer, selectedBuyer: old }: Parties,
  selectedBuyer: Customer,
  type: Pick<DocumentType, 'showReceiverOnWorkOrders'>,
) {
  const isRecipient = !choosesRecipient(type) && (!selectedCustomer || isSame(selectedCustomer.acSubject, old?.acSubject));
  return { selectedBuyer, selectedCustomer: isRecipient ? selectedBuyer : selectedCustomer };
}

/** The cost bearer decides who pays, and among whom the recipient is chosen: it comes first. */
export const followsBearer = (type: Pick<DocumentType, 'onlyCostBearerNoReceiverOrCustomerPickingAllowed'>) =>
  !!type.onlyCostBearerNoReceiverOrCustomerPickingAllowed;

type PartySettings = Pick<DocumentType, 'functionality' | 'onlyCostBearerNoReceiverOrCustomerPickingAllowed' | 'showReceiverOnWorkOrders'>;

/** The party that the user still has to choose before the work can begin. */
export function missingParty(
  { selectedCustomer, selectedBuyer, selectedBearer, customerRequired }: Parties & Pick<WorkOrderState, 'customerRequired'>,
  type: PartySettings,
): TextKey | undefined {
  if (selectedCustomer || (!customerRequired && selectedBearer)) return;
  // The user has chosen who pays, and would look for the mistake there.
  if (truthy(selectedBuyer?.acSubject)) return 'select_recipient';
  if (!customerRequired) return 'select_customer_or_bearer';
  if (!selectedBearer && followsBearer(type)) return 'select_cost_bearer';
  return type.functionality === 'BASE_WORK_ORDERS' && choosesRecipient(type) ? 'select_recipient' : 'select_customer';
}
