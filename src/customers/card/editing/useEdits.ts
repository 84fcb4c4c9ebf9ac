import { useState } from 'react';
import { byKey } from '../../../text/texts.ts';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { useBackGuard } from '../../../ui/navigation.tsx';
import { isPersonChanged, type PersonData } from '../contacts/personData.ts';
import { type CustomerData, changesOf } from './customerData.ts';
import type { Edit } from './edit.ts';

interface Edits {
  customer?: Edit<CustomerData>;
  person?: Edit<PersonData>;
}

/** What is being changed on a card: the customer's data, or those of a person beside them. Nobody loses what he has entered without a question. */
export function useEdits() {
  const [edits, setEdits] = useState<Edits>({});
  const isChanged = ({ customer, person }: Edits) =>
    (customer && Object.keys(changesOf(customer.start, customer.store.getState())).length > 0) ||
    (person && isPersonChanged(person.start, person.store.getState()));

  /** Answers whether nothing is being changed any more. */
  const stop = async () => {
    if (isChanged(edits) && !(await confirm(byKey('dismiss_changes_question'), { destructive: true }))) return false;
    setEdits({});
    return true;
  };
  useBackGuard(stop);
  return { ...edits, stop, begin: async (edit: Edits) => void ((await stop()) && setEdits(edit)), end: () => setEdits({}) };
}
