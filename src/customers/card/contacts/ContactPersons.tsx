/*
 * Lists the people of a customer and adds new ones. The list keeps no state: the parent passes the
 * selected record number and learns of a tap through onSelect, while a deletion goes straight to
 * the server with the customer's code and that number. addPerson opens a dialog with three empty
 * fields and hands what was entered to saveNewPerson.
 */
import { byKey } from '../../../text/texts.ts';
import { showFormDialog } from '../../../ui/dialogs/formDialog.tsx';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { ListItem } from '../../../ui/rows/ListItem.tsx';
import { ListItemBodyText, ListItemHeaderText } from '../../../ui/rows/textBlocks.tsx';
import type { Customer } from '../../customer.ts';
import css from '../card.module.css';
import { codeOf, contactPersons, fullName } from '../record.ts';
import { deletePerson, saveNewPerson } from './saveContact.ts';

interface ContactPersonsProps {
  customer: Customer;
  /** The record number of the one whose page is open. */
  selected: number | undefined;
  /**
   * Gets the record number, the same one that comes back as `selected`.
   */
  onSelect: (anQid: number) => unknown;
}

/** The people who work at a customer's. */
export const ContactPersons = ({ customer, selected, onSelect }: ContactPersonsProps) => (
  <div className={css.people}>
    {contactPersons(customer).map((person) => {
      // The record number anQid identifies the person as key, in the selection and when deleting;
      // anNo serves just as the test id.
      const { anNo, anQid } = person;
      // The dash also stands in for the name passed to the row itself, so that is never empty.
      const name = fullName(person) || ' - ';
      return (
        <ListItem
          key={anQid}
          data-testid={String(anNo)}
          selected={anQid === selected}
          onClick={() => onSelect(anQid)}
          header={<ListItemHeaderText text={name} />}
          body={<ListItemBodyText label={byKey('function')} text={person.acFunction?.trim() || ' - '} />}
          name={name}
          onDelete={() => deletePerson(codeOf(customer), anQid)}
        />
      );
    })}
  </div>
);

/** Adds somebody who works at the customer's. */
export const addPerson = (code: string) =>
  showFormDialog(
    byKey('new_contact_person'),
    { acName: '', acSurname: '', acFunction: '' },
    ({ acName, acSurname, acFunction }, change) => (
      <>
        <TextField label={byKey('firstname')} value={acName} rules={{ max: 255 }} onChange={(acName) => change({ acName })} />
        <TextField label={byKey('lastname')} value={acSurname} rules={{ max: 255 }} onChange={(acSurname) => change({ acSurname })} />
        <TextField label={byKey('function')} value={acFunction} rules={{ max: 255 }} onChange={(acFunction) => change({ acFunction })} />
      </>
    ),
    (entered) => saveNewPerson(code, entered),
  );
