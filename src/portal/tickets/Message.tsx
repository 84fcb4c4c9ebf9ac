import PersonIcon from '@mui/icons-material/Person';
import SupportAgentIcon from '@mui/icons-material/SupportAgent';
import LinearProgress from '@mui/material/LinearProgress';
import { skipToken, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { answerKey } from '../../server/handled.ts';
import type { PortalTicketQuery_portalTicket_messages as TicketMessage } from '../../server/types.generated.ts';
import { askForScreen } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { classes } from '../../ui/classes.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { PortalMessageOriginalQuery } from '../tickets.generated.ts';
import { MessageFile } from './MessageFile.tsx';
import { MessageText } from './MessageText.tsx';
import css from './messages.module.css';
import { portalDate } from './ticketParts.tsx';

/** A message of a ticket: the user's own on the right, support's on the left. */
export function Message({ ticketId, message }: { ticketId: number; message: TicketMessage }) {
  const { id, direction, authorDisplayName, sentOn, safeHtml, plainText } = message;
  const [isOriginal, showOriginal] = useState(false);
  const original = useOriginal(ticketId, id, isOriginal);
  const isMine = direction === 'INBOUND';
  const files = withoutNulls(message.attachments);
  return (
    <div className={classes(css.message, isMine && css.mine)} data-testid={`portal_message_${id}_${isMine ? 'inbound' : 'outbound'}`}>
      <ListItem
        header={
          <div className={css.author}>
            {isMine ? <PersonIcon fontSize="small" /> : <SupportAgentIcon fontSize="small" color="action" />}
            <b>{authorDisplayName?.trim() || byKey(isMine ? 'portal_you' : 'portal_support')}</b>
            <time>{portalDate(sentOn)}</time>
          </div>
        }
        body={
          <>
            {isOriginal && original.data ? (
              <div data-testid={`portal_message_${id}_original_body`}>
                <MessageText html={original.data.safeHtml} text={original.data.plainText} />
              </div>
            ) : (
              <MessageText html={safeHtml} text={plainText} />
            )}
            {isOriginal && original.isFetching && <LinearProgress aria-label={byKey('loading')} />}
            {isOriginal && original.isError && <p className={css.error}>{byKey('portal_original_failed')}</p>}
            <button
              type="button"
              className={css.original}
              data-testid={`portal_message_${id}_original`}
              onClick={() => showOriginal(!isOriginal)}
            >
              {byKey(isOriginal ? 'portal_hide_original' : 'portal_show_original')}
            </button>
            {files.length > 0 && (
              <div className={css.files}>
                {files.map((file) => (
                  <MessageFile key={file.id} ticketId={ticketId} file={file} />
                ))}
              </div>
            )}
          </>
        }
      />
    </div>
  );
}

/** The whole e-mail, with signature and quotes. It never changes; after a failure, showing it again asks again. */
function useOriginal(ticketId: number, messageId: number, isAsked: boolean) {
  const variables = { ticketId, messageId };
  const ask = async () => {
    const { portalMessageOriginal } = await askForScreen(PortalMessageOriginalQuery, variables);
    if (!portalMessageOriginal) throw new Error('No original');
    return portalMessageOriginal;
  };
  return useQuery({
    queryKey: answerKey(PortalMessageOriginalQuery, variables),
    queryFn: isAsked ? ask : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
  });
}
