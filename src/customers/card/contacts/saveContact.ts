import { keepRecord } from '../../../storage/erp/keepRecord.ts';
import { byKey } from '../../../text/texts.ts';
import { showError } from '../../../ui/dialogs/messages.tsx';
import type { Contact, ContactAddress, Customer } from '../../customer.ts';
import { changeCustomer } from '../editing/changeCustomer.ts';
import { changedTexts } from '../editing/edit.ts';
import {
  addressOf,
  type Change,
  contactOf,
  withNewAddress,
  withNewContact,
  withoutAddress,
  withoutContact,
  withUpdatedAddress,
  withUpdatedContact,
} from '../record.ts';
import { latestCustomer } from '../useCustomer.ts';
import {
  AddTHeSetSubjContactAddressMutation,
  AddTHeSetSubjContactMutation,
  DeleteTHeSetSubjContactAddressMutation,
  DeleteTHeSetSubjContactMutation,
  UpdateTHeSetSubjContactAddressMutation,
  UpdateTHeSetSubjContactMutation,
} from './contacts.generated.ts';
import { type PersonData, personData } from './personData.ts';

/** A number or an address of somebody, as the user enters it and the server takes it. */
export interface AddressData {
  acType: string;
  acPhone: string;
  acNote: string;
}

export const addressData = ({ acType, acPhone, acNote }: ContactAddress): AddressData => ({
  acType: acType ?? '',
  acPhone: acPhone ?? '',
  acNote: acNote ?? '',
});

/** Says that a colleague has deleted what the user wants to change. */
async function tellGone() {
  await showError(byKey('contact_is_gone'));
  return true;
}

/** The page of a person who is gone tells it by itself. */
const sayNothing = async () => true;

/**
 * Changes a contact or one of its addresses as the server has it by now: a colleague may have changed it since the user saw it. What `find` doesn't
 * find any more has left the card. All functions here answer whether nothing is left to do.
 */
async function changePresent<Found>(
  code: string,
  find: (latest: Customer) => Found | undefined,
  change: (present: Found) => Promise<boolean>,
  whenGone = tellGone,
): Promise<boolean> {
  const latest = await latestCustomer(code);
  if (!latest) return false;
  const present = find(latest);
  return present ? change(present) : whenGone();
}

/** Documents name the people whom the device knows: it learns at once what the server has accepted. */
function withKeptPerson(person: Contact | null, change: (person: Contact) => Change) {
  if (!person) return;
  void keepRecord('setSubjContacts', person);
  return change(person);
}

export const saveNewPerson = (code: string, entered: PersonData) =>
  changeCustomer(
    code,
    AddTHeSetSubjContactMutation,
    { dto: { acSubject: code, acActive: 'T', ...entered } },
    ({ addTHeSetSubjContact: added }) => withKeptPerson(added, withNewContact),
  );

/** Saves what the user has changed of a person. */
export const savePerson = (code: string, anQid: number, start: PersonData, entered: PersonData) =>
  changePresent(
    code,
    (latest) => contactOf(latest, anQid),
    (present) =>
      changeCustomer(
        code,
        UpdateTHeSetSubjContactMutation,
        { anQId: anQid, dto: { acSubject: code, ...personData(present), ...changedTexts(start, entered) } },
        ({ updateTHeSetSubjContact: updated }) => withKeptPerson(updated, withUpdatedContact),
      ),
    sayNothing,
  );

export const deletePerson = (code: string, anQid: number) =>
  changePresent(
    code,
    (latest) => contactOf(latest, anQid),
    (present) =>
      changeCustomer(code, DeleteTHeSetSubjContactMutation, { anQId: anQid }, () =>
        withKeptPerson({ ...present, acActive: 'F' }, () => withoutContact(anQid)),
      ),
  );

export const saveNewAddress = (code: string, { anQid }: Contact, entered: AddressData) =>
  changePresent(
    code,
    (latest) => contactOf(latest, anQid),
    ({ acSubject, anNo }) =>
      changeCustomer(
        code,
        AddTHeSetSubjContactAddressMutation,
        { dto: { acSubject, anNo, ...entered } },
        ({ addTHeSetSubjContactAddress: added }) => added && withNewAddress(anQid, added),
      ),
    sayNothing,
  );

/** Saves what the user has changed of an address; `shown` is what they saw of it. */
export const saveAddress = (code: string, contact: number, shown: ContactAddress, entered: AddressData) =>
  changePresent(
    code,
    (latest) => addressOf(latest, contact, shown.anQid),
    (present) =>
      changeCustomer(
        code,
        UpdateTHeSetSubjContactAddressMutation,
        { anQId: shown.anQid, dto: { ...addressData(present), ...changedTexts(addressData(shown), entered) } },
        ({ updateTHeSetSubjContactAddress: updated }) => updated && withUpdatedAddress(contact, updated),
      ),
  );

/** Deletes an address, unless a colleague has entered another one in its place. */
export const deleteAddress = (code: string, contact: number, shown: ContactAddress) =>
  changePresent(
    code,
    (latest) => addressOf(latest, contact, shown.anQid),
    async (present) => {
      if (present.acPhone?.trim() === shown.acPhone?.trim())
        return changeCustomer(code, DeleteTHeSetSubjContactAddressMutation, { anQId: shown.anQid }, () =>
          withoutAddress(contact, shown.anQid),
        );
      await showError(byKey('contact_has_changed'));
      return true;
    },
  );
