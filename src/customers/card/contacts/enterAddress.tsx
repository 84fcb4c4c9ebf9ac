import ArrowIcon from '@mui/icons-material/ArrowDropDown';
import { byKey } from '../../../text/texts.ts';
import { validate } from '../../../text/validator.ts';
import { showFormDialog } from '../../../ui/dialogs/formDialog.tsx';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { TextField } from '../../../ui/fields/TextField.tsx';
import type { Contact } from '../../customer.ts';
import { contactType, contactTypeName, keyboardFor, offeredTypes } from './contactTypes.tsx';
import { type AddressData, saveNewAddress } from './saveContact.ts';

const pickType = () => showOptionPicker(byKey('choose'), offeredTypes, contactTypeName, { makeIcon: (code) => contactType(code).icon });

/** Asks for a number or an address and what it is. The dialog stays until `save` answers true. */
export const enterAddress = (title: string, valueName: string, start: AddressData, save: (entered: AddressData) => Promise<boolean>) =>
  showFormDialog(
    title,
    start,
    ({ acType, acPhone, acNote }, change) => (
      <>
        <TextField
          label={byKey('contact_type')}
          data-testid="contact_type"
          value={contactTypeName(acType)}
          readOnly
          rules={{ required: true }}
          end={<ArrowIcon />}
          onClick={async () => change({ acType: (await pickType()) ?? '' })}
        />
        <TextField
          label={valueName}
          data-testid="contact_value"
          value={acPhone}
          // An address without a value would be saved, but the ERP never answers it again.
          rules={(text) => validate({ required: true, max: 254 }, text.trim())}
          inputMode={keyboardFor(acType)}
          onChange={(acPhone) => change({ acPhone })}
        />
        <TextField
          label={byKey('note')}
          data-testid="contact_note"
          value={acNote}
          rules={{ max: 254 }}
          minLines={3}
          maxLines={5}
          onChange={(acNote) => change({ acNote })}
        />
      </>
    ),
    save,
  );

/** Adds a number or an address to somebody of a customer. */
export const addAddress = (code: string, contact: Contact) =>
  enterAddress(byKey('new_contact'), byKey('new_contact'), { acType: '1', acPhone: '', acNote: '' }, (entered) =>
    saveNewAddress(code, contact, entered),
  );
