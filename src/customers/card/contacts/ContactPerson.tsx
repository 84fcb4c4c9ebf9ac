/*
 * Shows one contact person, or a form for their name and function while an edit is given. The edit
 * belongs to the parent: fields start from edit.start and write into edit.store, and on sending,
 * the save function goes to onFinish, which runs it. The ways to reach the person stay below in
 * both states and are saved on their own, not with the form. ContactPersonGone takes the place of
 * the page when the person is no longer found.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { byKey } from '../../../text/texts.ts';
import { Form } from '../../../ui/fields/Form.tsx';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { PageFrame } from '../../../ui/frames/PageFrame.tsx';
import { PaneHint } from '../../../ui/frames/PaneHint.tsx';
import { SettingsTitleAndSubtitle } from '../../../ui/rows/settings.tsx';
import type { Contact } from '../../customer.ts';
import css from '../card.module.css';
import { EditableFrame } from '../editing/EditableFrame.tsx';
import type { Edit } from '../editing/edit.ts';
import { fullName } from '../record.ts';
import { SectionTitle } from '../SectionTitle.tsx';
import { ContactAddresses } from './ContactAddresses.tsx';
import { addAddress } from './enterAddress.tsx';
import { isPersonChanged, type PersonData } from './personData.ts';
import { savePerson } from './saveContact.ts';

interface ContactPersonProps {
  /** The customer's code. */
  code: string;
  person: Contact;
  /**
   * Undefined while the person is merely shown; its presence is what switches the page to the
   * form.
   */
  edit: Edit<PersonData> | undefined;
  onEdit: () => unknown;
  onCancel: () => unknown;
  /** Runs what saves the changes. */
  onFinish: (save: () => Promise<boolean>) => Promise<unknown>;
}

/** Somebody who works at a customer's, and how to reach them. */
export function ContactPerson({ code, person, edit, onEdit, onCancel, onFinish }: ContactPersonProps) {
  // Lets the frame's save button send the form, which is drawn only during an edit, hence the
  // optional call.
  const form = useRef<HTMLFormElement>(null);
  // Follows the browser's own check of the whole form, renewed on input, and is handed to the
  // frame.
  const [isValid, setIsValid] = useState(true);
  // Answers true when there is nothing left to do: no edit, or nothing changed. Otherwise it
  // answers what savePerson does.
  const save = async () => {
    if (!edit) return true;
    // Read at the moment of saving, because this component doesn't subscribe to the store and
    // knows nothing of what is typed.
    const entered = edit.store.getState();
    return !isPersonChanged(edit.start, entered) || savePerson(code, person.anQid, edit.start, entered);
  };
  return (
    <EditableFrame
      wide
      name="contact_person"
      data-testid="contact_person"
      title={fullName(person)}
      subtitle={byKey('contact_person_overview')}
      isEditing={!!edit}
      isValid={isValid}
      onEdit={onEdit}
      onCancel={onCancel}
      onSave={() => form.current?.requestSubmit()}
    >
      {edit ? (
        <div className={css.form}>
          <Form ref={form} onInput={(changed) => setIsValid(changed.checkValidity())} onSend={() => onFinish(save)}>
            {(['acName', 'acSurname', 'acFunction'] as const).map((field) => (
              <TextField
                key={field}
                label={byKey(labels[field])}
                value={edit.start[field]}
                rules={{ max: 255 }}
                onChange={(text) => edit.store.setState({ [field]: text })}
              />
            ))}
          </Form>
        </div>
      ) : (
        <div className={css.grid}>
          <SettingsTitleAndSubtitle title={fullName(person) || ' - '} subtitle={byKey('name_and_surname')} />
          <SettingsTitleAndSubtitle title={person.acFunction?.trim() || ' - '} subtitle={byKey('function')} />
        </div>
      )}
      <SectionTitle title={byKey('contacts')} addName="add_contact" onAdd={() => addAddress(code, person)} />
      <ContactAddresses code={code} contact={person} />
    </EditableFrame>
  );
}

/** Stands in the place of a person whom somebody has deleted. `onShow` drops what was being changed of them. */
export function ContactPersonGone({ onShow }: { onShow: () => void }) {
  // Always calls the latest onShow without making it a dependency, so a new function from the
  // parent doesn't run the effect again.
  const show = useEffectEvent(onShow);
  // Runs after mounting, not while rendering, because it changes the state of the parent.
  useEffect(() => show(), []);
  return (
    <PageFrame title={byKey('contact_person_overview')} data-testid="contact_person_gone">
      <PaneHint text={byKey('contact_is_gone')} />
    </PageFrame>
  );
}

/**
 * Text keys by field. `as const` keeps them literal, as byKey needs them. Standing below the
 * component does no harm, as they are first read when it renders.
 */
const labels = { acName: 'firstname', acSurname: 'lastname', acFunction: 'function' } as const;
