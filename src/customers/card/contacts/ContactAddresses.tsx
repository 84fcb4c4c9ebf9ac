/*
 * Draws the ways to reach somebody as tiles, each of which opens a list of actions for its value.
 * ContactAddresses passes an owner with each tile, and this adds the buttons for changing and
 * deleting; a tile without an owner just offers the actions. The buttons close the list only after
 * the change or the deletion has succeeded.
 */
import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import EditIcon from '@mui/icons-material/EditOutlined';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../../text/texts.ts';
import { showActions } from '../../../ui/actions.tsx';
import { confirm } from '../../../ui/dialogs/messages.tsx';
import { SettingsTitleAndSubtitleButton } from '../../../ui/rows/settings.tsx';
import type { Contact, ContactAddress } from '../../customer.ts';
import css from '../card.module.css';
import { addressesOf } from '../record.ts';
import { contactActions, contactType, contactTypeName, shownValue } from './contactTypes.tsx';
import { enterAddress } from './enterAddress.tsx';
import { type AddressData, addressData, deleteAddress, saveAddress } from './saveContact.ts';

interface ContactAddressesProps {
  /** The customer's code. */
  code: string;
  contact: Contact;
}

/** All by which somebody is reached. */
export const ContactAddresses = ({ code, contact }: ContactAddressesProps) => (
  <div className={css.grid}>
    {addressesOf(contact).map((address) => (
      <ContactTile key={address.anQid} address={address} owner={{ code, contact }} />
    ))}
  </div>
);

interface ContactTileProps {
  /**
   * Type and value are enough for a tile. Whoever passes an owner must pass a complete address,
   * because the cast below takes it for one when it is changed or deleted.
   */
  address: Pick<ContactAddress, 'acType' | 'acPhone'> & Partial<ContactAddress>;
  /** The contact whose address it is, where it can be changed and deleted. */
  owner?: ContactAddressesProps;
}

/** A number or an address to copy, call, write to or open. */
export function ContactTile({ address, owner }: ContactTileProps) {
  const name = contactTypeName(address.acType);
  // The note is read on the tap and stands with the actions. Without an owner `actions` is
  // undefined, so there are no buttons.
  const choose = () =>
    showActions(byKey('choose'), contactActions(address), {
      text: address.acNote?.trim(),
      actions: owner && ((close) => <ChangeButtons address={address as ContactAddress} owner={owner} close={close} />),
    });
  return (
    <SettingsTitleAndSubtitleButton
      title={shownValue(address.acPhone)}
      subtitle={name}
      icon={contactType(address.acType).icon}
      onClick={choose}
    />
  );
}

interface ChangeButtonsProps {
  address: ContactAddress;
  owner: ContactAddressesProps;
  close: () => void;
}

function ChangeButtons({ address, owner: { code, contact }, close }: ChangeButtonsProps) {
  const edit = async () => {
    // Serves as the title of the dialog and as the label of the value, and keeps the old type's
    // name even if another type is picked there.
    const name = contactTypeName(address.acType);
    const save = (entered: AddressData) => saveAddress(code, contact.anQid, address, entered);
    // An answer that isn't true leaves the list of actions open.
    if (await enterAddress(name, name, addressData(address), save)) close();
  };
  const remove = async () => {
    // Nothing is sent to the server before the user has confirmed.
    if (!(await confirm(byKey('are_you_sure_you_want_to_delete_this_contact'), { destructive: true }))) return;
    if (await deleteAddress(code, contact.anQid, address)) close();
  };
  return (
    <>
      <IconButton aria-label={byKey('edit_contact')} data-testid="edit_contact" onClick={edit}>
        <EditIcon />
      </IconButton>
      <IconButton color="error" aria-label={byKey('delete')} data-testid="delete_contact" onClick={remove}>
        <DeleteIcon />
      </IconButton>
    </>
  );
}
