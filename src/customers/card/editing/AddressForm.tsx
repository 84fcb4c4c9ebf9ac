/*
 * Lets the user change a customer's street and post code within an edit that the caller owns. Both
 * go into the edit's store, and nothing is sent to the server from here. The street field is
 * filled from `start`, while the post code row reads the store, because it has to show what was
 * picked.
 */
import { useStore } from 'zustand';
import { byKey } from '../../../text/texts.ts';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { open } from '../../../ui/navigation.tsx';
import { SettingsNavigationButton } from '../../../ui/rows/settings.tsx';
import css from '../card.module.css';
import type { CustomerData } from './customerData.ts';
import type { Edit } from './edit.ts';

/** The address, to be changed. */
export function AddressForm({ edit: { start, store } }: { edit: Edit<CustomerData> }) {
  // Selects the place alone, so typing a street doesn't redraw this form.
  const place = useStore(store, ({ acPost }) => acPost);
  const pickPlace = async () => {
    const picked = await open('postCodePicker');
    if (picked) store.setState({ acPost: picked });
  };
  return (
    <>
      <div className={css.form}>
        <TextField
          label={byKey('address')}
          data-testid="customer_street"
          value={start.acAddress}
          onChange={(acAddress) => store.setState({ acAddress })}
        />
      </div>
      <SettingsNavigationButton
        title={byKey('postal_code')}
        data-testid="customer_post_code"
        value={place?.acPost ?? byKey('choose_something')}
        note={place?.acName?.trim()}
        onClick={pickPlace}
      />
    </>
  );
}
