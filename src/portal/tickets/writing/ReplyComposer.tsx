import AttachIcon from '@mui/icons-material/AttachFile';
import SendIcon from '@mui/icons-material/Send';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import { useEffect, useState } from 'react';
import { handledMutation, unnoticedChange } from '../../../server/handled.ts';
import { askForScreen } from '../../../server/useAnswer.ts';
import { byKey } from '../../../text/texts.ts';
import { TextField } from '../../../ui/fields/TextField.tsx';
import { open } from '../../../ui/navigation.tsx';
import { PortalReplyMutation, PortalTicketQuery } from '../../tickets.generated.ts';
import css from '../messages.module.css';
import { attachmentProblem, uploadIdsOf } from './attachments.ts';
import { DraftFiles } from './DraftFiles.tsx';
import { isWithoutSender, plain, type Written } from './sendingOnce.ts';
import { UnsentGuard } from './UnsentGuard.tsx';
import { useMessage } from './useMessage.ts';

/** An answer that was begun before its user had to sign in anew. */
export interface BegunReply {
  text: string;
  files: readonly File[];
}

interface ReplyComposerProps {
  ticketId: number;
  begun?: BegunReply;
  /** The messages on the screen. */
  known: readonly { id: number }[];
  onSent: () => unknown;
  /** Support knows nobody for whom the user writes. */
  onNoSender: () => unknown;
  /** Whether something stands here that would be lost. */
  onEntry: (hasEntry: boolean) => void;
}

/** The field for the user's answer, with up to five files. */
export function ReplyComposer({ ticketId, begun, known, onSent, onNoSender, onEntry }: ReplyComposerProps) {
  const [text, setText] = useState(begun?.text ?? '');
  const seen = new Set(known.map(({ id }) => id));
  const message = useMessage(
    {
      send: ({ text, uploadIds }) =>
        handledMutation(PortalReplyMutation, { ticketId, text, uploadIds: uploadIds.length ? uploadIds : undefined }, unnoticedChange),
      find: (written) => findReply(ticketId, written, seen),
    },
    begun?.files,
  );
  const { attachments, files, isSending, problem } = message;
  const uploadIds = uploadIdsOf(files);
  const canSend = !isSending && !attachmentProblem(files) && (text.trim() !== '' || uploadIds.length > 0);
  const hasEntry = text.trim() !== '' || files.length > 0;

  useEffect(() => onEntry(hasEntry), [hasEntry, onEntry]);

  const unsent = () => {
    const reply = { text, files: files.map(({ file }) => file) };
    return { name: byKey('portal_reply_to', `#${ticketId}`), openAgain: () => open('ticket', { id: ticketId, reply }) };
  };

  const send = async () => {
    const sent = await message.send({ text: text.trim(), uploadIds }, (failure) => isWithoutSender(failure) && onNoSender());
    if (!sent) return;
    setText('');
    await onSent();
  };

  return (
    <div className={css.composer}>
      {hasEntry && <UnsentGuard isSending={isSending} unsent={unsent} />}
      <DraftFiles attachments={attachments} canRemove={!isSending} />
      {problem && (
        <p className={css.error} role="alert" data-testid="portal_composer_error">
          {problem}
        </p>
      )}
      <div>
        <IconButton aria-label={byKey('portal_attach')} data-testid="portal_composer_attach" disabled={isSending} onClick={message.attach}>
          <AttachIcon />
        </IconButton>
        <TextField
          hint={byKey('portal_reply_hint')}
          value={text}
          onChange={setText}
          maxLines={6}
          maxLength={20_000}
          disabled={isSending}
          reserveErrorTextSpace={false}
          data-testid="portal_composer_text"
        />
        {isSending ? (
          <CircularProgress size={24} style={{ margin: 12 }} aria-label={byKey('portal_sending')} />
        ) : (
          <IconButton
            className={css.send}
            aria-label={byKey('portal_send')}
            data-testid="portal_composer_send"
            disabled={!canSend}
            onClick={send}
          >
            <SendIcon />
          </IconButton>
        )}
      </div>
    </div>
  );
}

/** A message of the user's that wasn't there before and reads the same. */
async function findReply(ticketId: number, { text, uploadIds }: Written, seen: ReadonlySet<number>) {
  const { portalTicket } = await askForScreen(PortalTicketQuery, { id: ticketId });
  const found = portalTicket?.messages?.find(
    (message) =>
      message?.direction === 'INBOUND' &&
      !seen.has(message.id) &&
      plain(message.plainText) === plain(text) &&
      (message.attachments?.length ?? 0) === uploadIds.length,
  );
  return found && { portalReply: { ticketId, messageId: found.id } };
}
