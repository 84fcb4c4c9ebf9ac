import LinearProgress from '@mui/material/LinearProgress';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useRef, useState } from 'react';
import { failureText } from '../../server/failure.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { showSnackBar } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { PortalMeQuery } from '../account.generated.ts';
import { refreshTickets } from '../answers.ts';
import { PortalTicketQuery } from '../tickets.generated.ts';
import { Message } from './Message.tsx';
import messages from './messages.module.css';
import { linkedContacts, markRead } from './ticketList.ts';
import { ownerOf, portalDate, TicketStatus, TicketTitle, ticketLabel } from './ticketParts.tsx';
import css from './tickets.module.css';
import { type BegunReply, ReplyComposer } from './writing/ReplyComposer.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    ticket: PageProps<{ id: number; title?: string; reply?: BegunReply }>;
  }
}

/** A ticket: the messages of the user and of support about one thing. */
export default function TicketPage({ id, title, reply }: PageTable['ticket']) {
  const client = useQueryClient();
  const { data, error, isFetching, refetch } = useAnswer(PortalTicketQuery, { id });
  const { data: me, refetch: askForMe } = useAnswer(PortalMeQuery, {});
  const [isRefused, setIsRefused] = useState(false);
  const [hasEntry, setHasEntry] = useState(false);
  const scroller = useRef<HTMLDivElement>(null);
  const thread = data?.portalTicket;
  const ticket = thread?.ticket;
  const shown = withoutNulls(thread?.messages);
  const canWrite = !isRefused && (!me || linkedContacts(me.portalMe).length > 0);
  const isLoaded = !!thread;
  useEffect(() => {
    if (isLoaded) markRead(client, id);
  }, [isLoaded, client, id]);

  const refresh = async () => {
    setIsRefused(false);
    const [{ error: failure }] = await Promise.all([refetch(), askForMe()]);
    if (failure && thread) showSnackBar(failureText(failure), { danger: true });
  };
  const sent = async () => {
    setIsRefused(false);
    await refreshTickets();
    requestAnimationFrame(() => scroller.current?.scrollTo({ top: scroller.current.scrollHeight, behavior: 'smooth' }));
  };

  return (
    <PageFrame
      wide
      title={ticketLabel(id, ticket?.title ?? title)}
      bottomBar={
        thread && (
          <>
            {!canWrite && (
              <p className={messages.notice} data-testid="portal_write_disabled">
                {byKey('portal_write_no_sender')}
              </p>
            )}
            {(canWrite || hasEntry) && (
              <ReplyComposer
                ticketId={id}
                begun={reply}
                known={shown}
                onSent={sent}
                onNoSender={() => setIsRefused(true)}
                onEntry={setHasEntry}
              />
            )}
          </>
        )
      }
    >
      {!thread && isFetching && <LinearProgress aria-label={byKey('loading')} />}
      {!thread && !isFetching && <ErrorBox text={byKey(error ? 'portal_load_failed' : 'portal_ticket_not_found')} onRetry={refresh} />}
      {thread && (
        <PullToRefresh ref={scroller} onRefresh={refresh}>
          <div className={css.list} data-testid="portal_thread_list">
            {ticket && (
              <ListItem
                data-testid="portal_thread_header"
                header={
                  <div className={css.line}>
                    <TicketStatus status={ticket.status} />
                    <time>{portalDate(ticket.createdOn)}</time>
                  </div>
                }
                body={<TicketTitle ticket={ticket} />}
                footer={ownerOf(ticket)}
              />
            )}
            {!shown.length && <PaneHint text={byKey('portal_no_messages')} />}
            {shown.map((message) => (
              <Message key={message.id} ticketId={id} message={message} />
            ))}
          </div>
        </PullToRefresh>
      )}
    </PageFrame>
  );
}
