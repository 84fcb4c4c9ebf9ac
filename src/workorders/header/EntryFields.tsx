import ContactsIcon from '@mui/icons-material/ArrowDropDown';
import IconButton from '@mui/material/IconButton';
import { handledQuery } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { useUser } from '../../session/session.ts';
import { concat, truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showInfo, showToast } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { DateField } from '../../ui/fields/DateField.tsx';
import { TextField, type TextFieldProps } from '../../ui/fields/TextField.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { type OpenWorkOrder, useWorkOrder } from '../editor/openWorkOrder.ts';
import { canOnlyEditSpec } from '../editor/rights.ts';
import type { WorkOrderState } from '../editor/workOrder.ts';
import { WorkOrderBearerContactsQuery } from '../lookups.generated.ts';
import { type DayName, fieldLabels, type HeaderEntries, type TextName } from './fields.ts';
import css from './HeaderTab.module.css';
import { dayForField, headerEntries, withEntered } from './header.ts';

export const enterHeader = (workOrder: OpenWorkOrder, entries: Partial<HeaderEntries>) =>
  workOrder.change((state) => withEntered(state, entries));

/** Whether the user may only look at the header. */
export function useIsLocked(workOrder: OpenWorkOrder): boolean {
  const user = useUser();
  return useWorkOrder(workOrder, ({ loadedWorkOrder }) => canOnlyEditSpec(loadedWorkOrder?.workMove, { type: workOrder.type, user }));
}

interface EntryFieldProps extends Omit<TextFieldProps, 'label'> {
  workOrder: OpenWorkOrder;
  name: TextName;
}

/** A field of the header, where the document type has it. */
export function EntryField({ workOrder, name, ...field }: EntryFieldProps) {
  const value = useWorkOrder(workOrder, (state) => headerEntries(state)[name]);
  const isLocked = useIsLocked(workOrder);
  const label = fieldLabels[name](workOrder.type);
  if (!label) return null;
  return (
    <TextField
      {...field}
      label={label}
      value={value}
      disabled={isLocked}
      onChange={(text) => enterHeader(workOrder, { [name]: text })}
      data-testid={name}
    />
  );
}

interface DatedFieldProps {
  workOrder: OpenWorkOrder;
  name: 'acDoc1' | 'acDoc2' | 'acFieldSF';
  date: DayName;
  rules?: TextFieldProps['rules'];
}

/** A number, or another text, and a day. */
export function DatedField({ workOrder, name, date, rules }: DatedFieldProps) {
  const day = useWorkOrder(workOrder, (state) => dayForField(headerEntries(state)[date]));
  const isLocked = useIsLocked(workOrder);
  const choose = (chosen: string) => {
    // The server takes no empty date for one that it has.
    const { loadedWorkOrder } = workOrder.now();
    const saved = headerEntries({ loadedWorkOrder, edited: {} })[date];
    if (!chosen && saved) showToast(byKey('saved_date_stays'));
    enterHeader(workOrder, { [date]: chosen ? `${chosen}T00:00:00.000` : saved });
  };
  if (!fieldLabels[name](workOrder.type)) return null;
  return (
    <div className={css.dated} inert={isLocked}>
      <EntryField workOrder={workOrder} name={name} rules={rules} />
      <DateField label={byKey('date')} value={day} min="1900-01-01" onChange={choose} data-testid={`${name}-date`} />
    </div>
  );
}

/** The contacts are those of the recipient. */
const contactsOwner = ({ selectedCustomer, loadedWorkOrder }: WorkOrderState) =>
  [selectedCustomer?.acSubject, loadedWorkOrder?.workMove?.acIssuer].find(truthy)?.trim();

async function chooseContact(workOrder: OpenWorkOrder, name: 'contact' | 'signatory') {
  const buyer = contactsOwner(workOrder.now());
  if (!buyer) return;
  const isHere = stayingHere();
  const contacts = withoutNulls((await handledQuery(WorkOrderBearerContactsQuery, { buyer })).tHeSetSubjContact);
  if (!isHere()) return;
  if (!contacts.length) return showInfo(byKey('no_contacts_found_for', buyer));

  const nameOf = ({ acName, acSurname }: (typeof contacts)[number]) => concat([acName?.trim(), acSurname?.trim()]);
  const contact = await showOptionPicker(byKey('select_contact'), contacts, (option) => nameOf(option) ?? ' - ', {
    mapToSubtitle: ({ acFunction }) => acFunction,
  });
  const text = contact && [nameOf(contact), contact.acFunction?.trim()].find(truthy);
  if (text) enterHeader(workOrder, { [name]: text });
}

interface ContactFieldProps {
  workOrder: OpenWorkOrder;
  name: 'contact' | 'signatory';
  /** The field of the ERP that has this person's e-mail address. */
  email: 'acContactPrsnEmail' | 'acContactPrsn3Email';
}

/** A person: typed, or one of the customer's contacts. */
export function ContactField({ workOrder, name, email }: ContactFieldProps) {
  const hasContacts = useWorkOrder(workOrder, (state) => !!contactsOwner(state));
  const address = useWorkOrder(workOrder, ({ loadedWorkOrder }) => loadedWorkOrder?.workMove?.[email]?.trim());
  const isLocked = useIsLocked(workOrder);
  return (
    <div>
      <EntryField
        workOrder={workOrder}
        name={name}
        end={
          hasContacts && (
            <IconButton
              tabIndex={-1}
              aria-label={byKey('select_contact')}
              disabled={isLocked}
              onClick={() => chooseContact(workOrder, name)}
            >
              <ContactsIcon />
            </IconButton>
          )
        }
      />
      {address && <small className={css.email}>{address}</small>}
    </div>
  );
}
