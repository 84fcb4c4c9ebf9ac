import type { DocumentType } from '../../session/user.ts';
import { open } from '../../ui/navigation.tsx';

/** All customers, to look after one after the other: each card opens above the list. */
export const openCustomers = ({ type, canAdd }: { type: DocumentType; canAdd: boolean }) =>
  open('customerPicker', { type, showSubjectAdd: canAdd, onPick: (customer) => open('customerCard', { customer, type }) });
