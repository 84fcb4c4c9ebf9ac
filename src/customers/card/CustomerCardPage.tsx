/*
 * Shows a customer in a master pane, with a person or a map in the detail pane beside it.
 * useCustomer turns the chosen record into the best one known so far; changing the customer or
 * adding a contact first awaits demandWhole and stops when that gives nothing. useEdits holds the
 * changes, those of the customer apart from those of a person, and the card swaps its rows for
 * forms while a customer edit exists. Choosing a detail goes through show, which has to end the
 * running edits first.
 */
import MoreIcon from '@mui/icons-material/MoreVert';
import LinearProgress from '@mui/material/LinearProgress';
import { useRef, useState } from 'react';
import type { Place } from '../../device/place/geocoder.ts';
import { showOpenItems } from '../../pdf/showOpenItems.ts';
import { failureText } from '../../server/failure.ts';
import type { DocumentType } from '../../session/user.ts';
import { startOfDay } from '../../text/dates.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, ActionButtons, showActions } from '../../ui/actions.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { MasterDetail } from '../../ui/frames/MasterDetail.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { SettingsNavigationButton, SettingsTitle } from '../../ui/rows/settings.tsx';
import type { Customer } from '../customer.ts';
import { Address, LocationPreview } from './Address.tsx';
import { BasicData } from './BasicData.tsx';
import css from './card.module.css';
import { ContactAddresses } from './contacts/ContactAddresses.tsx';
import { ContactPerson, ContactPersonGone } from './contacts/ContactPerson.tsx';
import { addPerson, ContactPersons } from './contacts/ContactPersons.tsx';
import { addAddress } from './contacts/enterAddress.tsx';
import { personData } from './contacts/personData.ts';
import { AddressForm } from './editing/AddressForm.tsx';
import { BasicDataForm } from './editing/BasicDataForm.tsx';
import { dataOf, isCustomerChanged } from './editing/customerData.ts';
import { EditableFrame } from './editing/EditableFrame.tsx';
import { beginEdit } from './editing/edit.ts';
import { saveCustomer } from './editing/saveCustomer.ts';
import { useEdits } from './editing/useEdits.ts';
import { CustomerMap } from './map/CustomerMap.tsx';
import { isManaged, openArchive, openDocuments } from './openDocuments.ts';
import { codeOf, companyContact, contactOf } from './record.ts';
import { SectionTitle } from './SectionTitle.tsx';
import { retryFailed, useCustomer } from './useCustomer.ts';

/**
 * Merges this page into the shared table of pages, which is where the component below takes the
 * type of its props from.
 */
declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** All about a customer or supplier. The document type says which documents of theirs there are. */
    customerCard: PageProps<{ customer: Customer; type: DocumentType }>;
  }
}

/** The detail beside the card: somebody who works there, by record number, or a place. */
type Detail = { person: number } | { place: Place; guessedFrom?: string };

/** All about a customer: data, debts, people and place, to see and to change. */
export default function CustomerCardPage({ customer: chosen, type }: PageTable['customerCard']) {
  // The record handed to the page is just the start; what is drawn below comes from `customer`,
  // which may still be partial while isWhole is false.
  const { customer, isWhole, error, isFetching, demandWhole } = useCustomer(chosen);
  const edits = useEdits();
  // The save button belongs to the frame and reaches the form through this ref. Unlike submit(),
  // requestSubmit() runs the form's validation and fires its submit event.
  const form = useRef<HTMLFormElement>(null);
  const [isValid, setIsValid] = useState(true);
  // Taken from the record with which the page was opened, so it doesn't depend on what the server
  // answers later.
  const code = codeOf(chosen);
  const company = companyContact(customer);

  // An edit starts from the whole record, since a partial one would put gaps into the form as if
  // they were the customer's data.
  const edit = async () => {
    const whole = await demandWhole();
    if (!whole) return;
    // A form that was cancelled while invalid would otherwise leave false behind for the new one.
    setIsValid(true);
    await edits.begin({ customer: beginEdit(dataOf(whole)) });
  };
  const save = async () => {
    if (!edits.customer) return;
    // `start` is the data as it was when the edit began, the store holds what has been entered
    // since. Both go to saveCustomer, which gets the old and the new state together.
    const { start, store } = edits.customer;
    const isChanged = isCustomerChanged(start, store.getState());
    // Unchanged data answers true without a request, so finishing looks the same as after a
    // successful save. Otherwise the answer of saveCustomer decides.
    await edits.finish(async () => !isChanged || saveCustomer(code, start, store.getState()));
  };
  const addContact = async () => {
    const whole = await demandWhole();
    // Looked up anew in the whole record: the `company` of the last render may be missing merely
    // because the customer was still partly known.
    const company = whole && companyContact(whole);
    if (company) await addAddress(code, company);
    else if (whole) await showError(byKey('no_company_contact'));
  };
  // Asks for a name only when the whole customer could be had; `void` drops the answer of the
  // dialog.
  const addContactPerson = async () => void ((await demandWhole()) && (await addPerson(code)));

  // The new detail is selected only if edits.stop() answers true; otherwise the pane stays as it
  // is. This covers an edit of the customer too, unlike mayLeave below.
  const show = async (detail: Detail, select: (detail: Detail) => void) => void ((await edits.stop()) && select(detail));

  // What the two lists of open items need to know of the customer.
  const owing = { acSubject: code, acName2: customer.acName2, type };
  // The last two differ in the date alone: the third passes the start of today as well. It is
  // worked out on the tap, so a card left open past midnight uses the new day.
  const menu: Action[] = [
    { id: 'Dokumenti', run: () => openDocuments(type, customer) },
    { id: 'IOS', run: () => showOpenItems(owing) },
    { id: 'IOS_only_due', run: () => showOpenItems(owing, startOfDay(new Date())) },
  ];
  const more: Action = { id: 'more_actions', icon: <MoreIcon />, run: () => showActions(code, menu), 'data-testid': 'customer_menu' };

  return (
    <MasterDetail<Detail>
      side="wide"
      // Changes of the customer wait in the card; only those of a contact are in the way.
      mayLeave={async () => !edits.person || edits.stop()}
      master={(select, selected) => (
        <EditableFrame
          wide
          name="customer_overview"
          data-testid="customer_card"
          title={code || ' - '}
          subtitle={byKey('subject')}
          isEditing={!!edits.customer}
          isValid={isValid}
          onEdit={edit}
          onCancel={edits.stop}
          onSave={() => form.current?.requestSubmit()}
          actions={<ActionButtons actions={[more]} />}
          strip={<div className={css.strip}>{isFetching && !isWhole && <LinearProgress aria-label={byKey('loading')} />}</div>}
        >
          {error && !isFetching && (
            <ErrorBox text={failureText(error)} details={[[byKey('customer_partly_known')]]} onRetry={retryFailed} />
          )}
          {edits.customer ? (
            <BasicDataForm ref={form} edit={edits.customer} type={type} onValidity={setIsValid} onSend={save} />
          ) : (
            <BasicData customer={customer} type={type} />
          )}
          {isManaged(type) && code && (
            <SettingsNavigationButton
              title={byKey('topFiles')}
              value={code}
              note={byKey('subject')}
              onClick={() => openArchive(type, customer)}
            />
          )}
          <SectionTitle title={byKey('contacts')} addName="add_contact" onAdd={addContact} />
          {company && <ContactAddresses code={code} contact={company} />}
          <SectionTitle title={byKey('contact_persons')} addName="add_contact_person" onAdd={addContactPerson} />
          <ContactPersons
            customer={customer}
            selected={selected && 'person' in selected ? selected.person : undefined}
            onSelect={(person) => show({ person }, select)}
          />
          <SettingsTitle title={byKey('address_and_location')} />
          {edits.customer ? (
            <AddressForm edit={edits.customer} />
          ) : (
            <Address customer={customer} isWhole={isWhole} onShow={(place, guessedFrom) => show({ place, guessedFrom }, select)} />
          )}
          <LocationPreview customer={customer} onShow={(place) => show({ place }, select)} />
        </EditableFrame>
      )}
      detail={(selected, _isTablet, update) => {
        // The key 'place' tells the two shapes of Detail apart. Once the place is saved, the
        // detail is replaced by one without guessedFrom, because it is no longer a guess.
        if (selected && 'place' in selected)
          return (
            <CustomerMap
              {...selected}
              code={code}
              canSave={!!type.allowSavingGeodecodedLocation && !!code}
              onSaved={() => update({ place: selected.place })}
            />
          );
        if (!selected) return <PaneHint text={byKey('choose_person_or_map')} />;
        // The detail keeps just the record number and finds the person in the current customer at
        // each render, so fresh data shows at once. Somebody deleted meanwhile is not found.
        const person = contactOf(customer, selected.person);
        if (!person) return <ContactPersonGone onShow={edits.forgetPerson} />;
        // The key makes a new component for each person, so the form and its validity don't pass
        // from one to the next.
        return (
          <ContactPerson
            key={person.anQid}
            code={code}
            person={person}
            edit={edits.person}
            onEdit={() => edits.begin({ person: beginEdit(personData(person)) })}
            onCancel={edits.stop}
            onFinish={edits.finish}
          />
        );
      }}
    />
  );
}
