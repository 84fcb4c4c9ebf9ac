import ContactsIcon from '@mui/icons-material/ArrowDropDown';
import IconButton from '@mui/material/IconButton';
import { codebookQuery, typeOnDevice } from '../../../codebooks/codebookQuery.ts';
import { THeSetSubjContactForSubjectQuery } from '../../../customers/contacts.generated.ts';
import { contactName, contactsOwner } from '../../../customers/customer.ts';
import { contactEmail } from '../../../customers/email.ts';
import { toldByCaller } from '../../../server/handled.ts';
import { loadedHere } from '../../../server/loaded.ts';
import { withoutNulls } from '../../../server/withoutNulls.ts';
import { byKey } from '../../../text/texts.ts';
import { confirm, showInfo } from '../../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { type OpenDocument, useDraft } from '../openDocument.ts';
import type { HeaderProps } from './header.ts';

async function chooseContact(document: OpenDocument) {
  const acSubject = contactsOwner(document.now().customer);
  if (!acSubject) return;
  const answer = await loadedHere(async () =>
    codebookQuery(THeSetSubjContactForSubjectQuery, { acSubject }, await typeOnDevice(document.type), toldByCaller),
  );
  if (!answer) return;
  const contacts = withoutNulls(answer.tHeSetSubjContact);
  if (!contacts.length) return showInfo(byKey('no_contacts_found_for', acSubject));

  const contact = await showOptionPicker(byKey('select_contact'), contacts, (option) => contactName(option) ?? ' - ');
  if (!contact) return;
  const name = contactName(contact);
  if (name) document.change({ contact: name, contactOf: acSubject });

  const [email, typed] = [contactEmail(contact), document.now().contactEmail?.trim()];
  if (!document.type.showContactEmailEntry || !email || email === typed) return;
  if (typed && !(await confirm(byKey('contact_email_differs_from_currently_entered_change', email, typed)))) return;
  document.change({ contactEmail: email });
}

export function ContactField({ document }: HeaderProps) {
  const contact = useDraft(document, (draft) => draft.contact ?? '');
  const hasCustomer = useDraft(document, (draft) => !!contactsOwner(draft.customer));
  return (
    <TextField
      label={byKey('contact')}
      value={contact}
      maxLines={4}
      onChange={(text) => document.change({ contact: text, contactOf: undefined })}
      end={
        hasCustomer && (
          <IconButton tabIndex={-1} aria-label={byKey('select_contact')} onClick={() => chooseContact(document)}>
            <ContactsIcon />
          </IconButton>
        )
      }
      data-testid="contact-field"
    />
  );
}

export function ContactEmailField({ document }: HeaderProps) {
  const email = useDraft(document, (draft) => draft.contactEmail ?? '');
  return (
    <TextField
      label={byKey('contactEmail')}
      value={email}
      rules={{ email: true }}
      autoComplete="email"
      spellCheck={false}
      onChange={(contactEmail) => document.change({ contactEmail })}
      data-testid="contact-email-field"
    />
  );
}
