import AttachIcon from '@mui/icons-material/AttachFile';
import Button from '@mui/material/Button';
import { useRef, useState } from 'react';
import { handledMutation, unnoticedChange } from '../../../server/handled.ts';
import { byKey } from '../../../text/texts.ts';
import { BigMaterialButton, BigMaterialTextButton } from '../../../ui/buttons.tsx';
import { showOptionPicker } from '../../../ui/dialogs/optionPicker.tsx';
import { Form } from '../../../ui/fields/Form.tsx';
import form from '../../../ui/fields/shortForm.module.css';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { PageFrame } from '../../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../../ui/navigation.tsx';
import { refreshTickets } from '../../answers.ts';
import { PortalCreateTicketMutation } from '../../tickets.generated.ts';
import css from '../messages.module.css';
import { type LinkedContact, newestSupportTickets, type SupportTicket } from '../ticketList.ts';
import { attachmentProblem, uploadIdsOf } from './attachments.ts';
import { DraftFiles } from './DraftFiles.tsx';
import { plain, type Written } from './sendingOnce.ts';
import { UnsentGuard } from './UnsentGuard.tsx';
import { useMessage } from './useMessage.ts';

declare module '../../../ui/navigation.tsx' {
  interface PageTable {
    /** Closes with the ticket that was opened. */
    newTicket: PageProps<{ contacts: LinkedContact[] }, { id: number; title: string }>;
  }
}

/** On a phone it begins below what the user sees. */
const intoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'nearest' });

const nameOf = ({ contactId, displayName }: LinkedContact) => displayName?.trim() || `#${contactId}`;

/** The user asks support something new, for themselves or for somebody else whom support knows by their address. */
export default function NewTicketPage({ contacts, close }: PageTable['newTicket']) {
  const [subject, setSubject] = useState('');
  const [text, setText] = useState('');
  const [contact, setContact] = useState(contacts.length === 1 ? contacts[0] : undefined);
  const [wasTried, setWasTried] = useState(false);
  const known = useRef<ReadonlySet<number>>(undefined);
  const fields = useRef<HTMLFormElement>(null);
  const textField = useRef<HTMLInputElement>(null);
  const message = useMessage({
    send: async ({ subject = '', text, uploadIds }) => {
      known.current ??= new Set((await newestSupportTickets()).map(({ id }) => id));
      const variables = { subject, text, contactId: contact?.contactId, uploadIds: uploadIds.length ? uploadIds : undefined };
      const { portalCreateTicket } = await handledMutation(PortalCreateTicketMutation, variables, unnoticedChange);
      return portalCreateTicket?.ticketId;
    },
    find: async (written) => known.current && findTicket(written, known.current),
  });
  const { attachments, files, isSending, problem, setProblem } = message;
  const uploadIds = uploadIdsOf(files);
  const hasEntry = subject.trim() !== '' || text.trim() !== '' || files.length > 0;
  const needsContact = contacts.length > 1;

  const pickContact = async () => {
    const picked = await showOptionPicker(byKey('portal_new_ticket_contact'), contacts, nameOf, {
      text: byKey('portal_new_ticket_contact_hint'),
      chosen: contact,
    });
    if (picked) setContact(picked);
  };
  const send = async () => {
    const trouble = attachmentProblem(files);
    if (trouble) return setProblem(byKey(trouble));
    if (needsContact && !contact) return;
    const title = subject.trim();
    const id = await message.send({ subject: title, text: text.trim(), uploadIds });
    if (!id) return;
    void refreshTickets();
    close({ id, title });
  };
  const submit = () => {
    setWasTried(true);
    fields.current?.requestSubmit();
  };

  return (
    <PageFrame
      title={byKey('portal_new_ticket')}
      bottom={
        <BigMaterialButton
          text={byKey(isSending ? 'portal_sending' : 'portal_send')}
          onClick={isSending ? undefined : submit}
          data-testid="portal_new_ticket_send"
        />
      }
    >
      {hasEntry && <UnsentGuard isSending={isSending} unsent={() => ({ name: byKey('portal_new_ticket') })} />}
      <Form ref={fields} onSubmit={send}>
        <div className={form.form}>
          {needsContact && (
            <BigMaterialTextButton
              overline={byKey('portal_new_ticket_contact')}
              text={contact ? nameOf(contact) : byKey('portal_new_ticket_contact_hint')}
              errorText={wasTried && !contact ? byKey('portal_contact_required') : undefined}
              disabled={isSending}
              onClick={pickContact}
              data-testid="portal_new_ticket_contact"
            />
          )}
          <TextField
            label={byKey('portal_new_ticket_subject')}
            value={subject}
            onChange={setSubject}
            rules={(typed) => (typed.trim() ? undefined : byKey('portal_subject_required'))}
            maxLength={200}
            enterKeyHint="next"
            onSubmit={() => textField.current?.focus()}
            disabled={isSending}
            data-testid="portal_new_ticket_subject"
          />
          <TextField
            ref={textField}
            label={byKey('portal_new_ticket_text')}
            value={text}
            onChange={setText}
            rules={(typed) => (typed.trim() || uploadIds.length ? undefined : byKey('portal_text_required'))}
            minLines={8}
            maxLines={16}
            maxLength={20_000}
            disabled={isSending}
            data-testid="portal_new_ticket_text"
          />
          <DraftFiles attachments={attachments} canRemove={!isSending} />
          <Button startIcon={<AttachIcon />} disabled={isSending} data-testid="portal_new_ticket_attach" onClick={message.attach}>
            {byKey('portal_attach')}
          </Button>
          {problem && (
            <p key={problem} ref={intoView} className={css.error} role="alert" data-testid="portal_new_ticket_error">
              {problem}
            </p>
          )}
        </div>
      </Form>
    </PageFrame>
  );
}

/** One that wasn't there before and reads the same. */
async function findTicket({ subject = '', text }: Written, known: ReadonlySet<number>) {
  const isIt = ({ id, title, preview }: SupportTicket) =>
    !known.has(id) && plain(title) === plain(subject) && (!text || plain(text).startsWith(plain(preview).replace(/(…|\.\.\.)$/, '')));
  return (await newestSupportTickets()).find(isIt)?.id;
}
