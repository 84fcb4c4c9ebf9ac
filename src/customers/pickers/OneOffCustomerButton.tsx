import AddIcon from '@mui/icons-material/PersonAddOutlined';
import { useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { showFormDialog } from '../../ui/dialogs/formDialog.tsx';
import { TextField } from '../../ui/fields/TextField.tsx';
import { type Customer, oneOffMark } from '../customer.ts';

/** Writes down a customer for one document. What was typed before is there again when the dialog opens a second time. */
export function OneOffCustomerButton({ onEnter }: { onEnter: (customer: Customer) => unknown }) {
  const [typed, setTyped] = useState({ name: '', address: '', pin: '' });
  const enter = async () => {
    const entered = await showFormDialog(byKey('new_customer'), typed, ({ name, address, pin }, change) => (
      <>
        <TextField label={byKey('customer')} value={name} onChange={(name) => change({ name })} />
        <TextField label={byKey('address')} value={address} onChange={(address) => change({ address })} />
        <TextField label={byKey('pin')} value={pin} onChange={(pin) => change({ pin })} />
      </>
    ));
    if (!entered) return;
    setTyped(entered);
    const { name: acSubject, address: acAddress, pin: acPin } = entered;
    onEnter({ acSubject, acName2: oneOffMark, acAddress, acPin, anRebate: 0, anDaysForPayment: 0 } as Customer);
  };
  return <ActionButtons actions={[{ id: 'adding_customer', icon: <AddIcon />, run: enter }]} />;
}
