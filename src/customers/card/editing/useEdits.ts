import { useRef, useState } from 'react';
import { byKey } from '../../../text/texts.ts';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { useBackGuard } from '../../../ui/navigation.tsx';
import { useUnsaved } from '../../../ui/unsaved.ts';
import { isPersonChanged, type PersonData } from '../contacts/personData.ts';
import { type CustomerData, isCustomerChanged } from './customerData.ts';
import type { Edit } from './edit.ts';

interface Edits {
  customer?: Edit<CustomerData>;
  person?: Edit<PersonData>;
}

/** The changes under way on a card: to the customer's data, or to those of a person beside them. No entry is lost without a question. */
export function useEdits() {
  const [edits, setEdits] = useState<Edits>({});
  const isSaving = useRef(false);
  const isChanged = ({ customer, person }: Edits) =>
    (customer && isCustomerChanged(customer.start, customer.store.getState())) ||
    (person && isPersonChanged(person.start, person.store.getState()));

  /** Answers whether nothing is being changed any more. */
  const stop = async () => {
    // The server is about to decide: a question whether to discard them would come too late.
    if (isSaving.current) return false;
    if (isChanged(edits) && !(await confirm(byKey('dismiss_changes_question'), { destructive: true }))) return false;
    setEdits({});
    return true;
  };
  useBackGuard(stop);
  useUnsaved(() => (isChanged(edits) ? { name: byKey('customer') } : undefined));

  /** Ends with the changes saved, if `save` answers true. Enter in a field gets through the veil, but it saves nothing twice. */
  const finish = async (save: () => Promise<boolean>) => {
    if (isSaving.current) return;
    isSaving.current = true;
    try {
      if (await save()) setEdits({});
    } finally {
      isSaving.current = false;
    }
  };
  /** The person whose data were being changed doesn't exist any more. */
  const forgetPerson = () => setEdits(({ person: _gone, ...others }) => others);
  return { ...edits, stop, forgetPerson, begin: async (edit: Edits) => void ((await stop()) && setEdits(edit)), finish };
}
