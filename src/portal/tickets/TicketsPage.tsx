import AccountIcon from '@mui/icons-material/AccountCircleOutlined';
import AddCommentIcon from '@mui/icons-material/AddCommentOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import ToggleButton from '@mui/material/ToggleButton';
import { useEffect, useState } from 'react';
import { useAppLinks } from '../../device/installed/appLinks.ts';
import { listenToPushes } from '../../notifications/pushes.ts';
import { registerDevice } from '../../notifications/pushToken.ts';
import { failureText } from '../../server/failure.ts';
import type { PortalEmailStatus } from '../../server/types.generated.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { takeAuthLink } from '../../session/account/connectedAccounts.tsx';
import { refreshTokenIfAging } from '../../session/session.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { BigMaterialButton, VamoFloatingActionButton } from '../../ui/buttons.tsx';
import { classes } from '../../ui/classes.ts';
import { showSnackBar } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { PortalMeQuery } from '../account.generated.ts';
import { linkedContacts, type SupportTicket, useTickets } from './ticketList.ts';
import { ownerOf, portalDate, TicketStatus, TicketTitle } from './ticketParts.tsx';
import css from './tickets.module.css';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** In the `ticketOnlyShell` it is all that the user has of the app. */
    tickets: PageProps<{ ticketOnlyShell?: boolean }>;
  }
}

const filters = { OPEN: 'open', CLOSED: 'closed', ALL: 'all' } as const;
type Filter = keyof typeof filters;

/** The user's tickets, and how far each is. */
export default function TicketsPage({ ticketOnlyShell }: PageTable['tickets']) {
  const [filter, setFilter] = useState<Filter>('OPEN');
  const { tickets, error, isFetching, hasNextPage, fetchNextPage, refetch } = useTickets(filter);
  const { data: me, refetch: askForMe } = useAnswer(PortalMeQuery, {});
  const contacts = linkedContacts(me?.portalMe);
  const unread = tickets?.filter((ticket) => ticket.unread).length;
  useEffect(() => void registerDevice(), []);

  const refresh = async () => {
    const [{ error: failure }] = await Promise.all([refetch(), askForMe()]);
    if (failure && tickets?.length) showSnackBar(failureText(failure), { danger: true });
  };
  const loadMore = async () => {
    const { error: failure } = await fetchNextPage();
    if (failure) showSnackBar(failureText(failure), { danger: true });
  };
  const write = async () => {
    const created = await open('newTicket', { contacts });
    if (created) await open('ticket', created);
    await refresh();
  };
  const setEmail = async () => {
    await open('accountEmail');
    await refresh();
  };

  return (
    <PageFrame
      wide
      title={byKey('my_tickets')}
      subtitle={unread ? byKey('portal_unread_count', unread) : undefined}
      actions={
        ticketOnlyShell && (
          <IconButton
            color="inherit"
            aria-label={byKey('portal_profile')}
            data-testid="portal_profile_button"
            onClick={() => open('portalProfile')}
          >
            <AccountIcon />
          </IconButton>
        )
      }
      strip={
        <div className={css.filter} role="group" aria-label={byKey('filter')}>
          {(Object.keys(filters) as Filter[]).map((value) => (
            <ToggleButton
              key={value}
              value={value}
              color="primary"
              selected={value === filter}
              data-testid={`portal_filter_${filters[value]}`}
              onClick={() => setFilter(value)}
            >
              {byKey(`portal_filter_${filters[value]}`)}
            </ToggleButton>
          ))}
        </div>
      }
    >
      {ticketOnlyShell && <Shell />}
      <PullToRefresh onRefresh={refresh}>
        {tickets?.length ? (
          <div className={classes(css.list, contacts.length > 0 && css.withButton)} data-testid="portal_tickets_list">
            {tickets.map((ticket) => (
              <TicketTile key={ticket.id} ticket={ticket} />
            ))}
            {hasNextPage &&
              (isFetching ? (
                <LinearProgress aria-label={byKey('loading')} />
              ) : (
                <Button fullWidth onClick={loadMore}>
                  {byKey('portal_load_more')}
                </Button>
              ))}
          </div>
        ) : isFetching ? (
          <LinearProgress aria-label={byKey('loading')} />
        ) : (
          <NoTickets failed={!!error} emailStatus={me?.portalMe?.emailStatus} retry={refresh} setEmail={setEmail} />
        )}
      </PullToRefresh>
      {contacts.length > 0 && (
        <VamoFloatingActionButton
          icon={<AddCommentIcon />}
          label={byKey('portal_new_ticket')}
          tooltip={byKey('portal_new_ticket')}
          data-testid="portal_new_ticket_button"
          onClick={write}
        />
      )}
    </PageFrame>
  );
}

/** Steps that the home page takes for all other users. */
function Shell() {
  useAppLinks((link) => takeAuthLink(link));
  useEffect(() => {
    listenToPushes();
    const keepToken = () => void (document.hidden || refreshTokenIfAging());
    keepToken();
    document.addEventListener('visibilitychange', keepToken);
    return () => document.removeEventListener('visibilitychange', keepToken);
  }, []);
  return null;
}

const TicketTile = ({ ticket }: { ticket: SupportTicket }) => (
  <ListItem
    data-testid={`portal_ticket_${ticket.id}`}
    selected={ticket.unread}
    onClick={() => open('ticket', { id: ticket.id, title: ticket.title })}
    header={
      <div className={css.line}>
        <TicketStatus status={ticket.status} />
        <time>
          {ticket.unread && (
            <span role="img" aria-label={byKey('portal_unread')} className={css.unread} data-testid={`portal_ticket_${ticket.id}_unread`} />
          )}
          {portalDate(ticket.lastActivityOn ?? ticket.createdOn)}
        </time>
      </div>
    }
    body={
      <>
        <TicketTitle ticket={ticket} bold={ticket.unread} maxLines={2} data-testid={`portal_ticket_${ticket.id}_title`} />
        {ticket.preview?.trim() && <p className={css.preview}>{ticket.preview.trim()}</p>}
      </>
    }
    footer={ownerOf(ticket)}
  />
);

const emailTroubles: Partial<Record<PortalEmailStatus, TextKey>> = {
  UNCONFIRMED: 'portal_email_unconfirmed',
  SHARED: 'portal_email_shared',
  MISSING: 'portal_email_missing',
};

interface NoTicketsProps {
  failed: boolean;
  emailStatus: PortalEmailStatus | undefined;
  retry: () => unknown;
  setEmail: () => unknown;
}

/** Support knows people by their e-mail address. */
function NoTickets({ failed, emailStatus, retry, setEmail }: NoTicketsProps) {
  if (failed) {
    return (
      <div data-testid="portal_tickets_error">
        <ErrorBox text={byKey('portal_load_failed')} onRetry={retry} />
      </div>
    );
  }
  const trouble = emailStatus && emailTroubles[emailStatus];
  if (!trouble) {
    return (
      <div data-testid="portal_tickets_empty">
        <ErrorBox warning text={byKey('portal_no_tickets')} subtitle={byKey('portal_no_tickets_hint')} />
      </div>
    );
  }
  return (
    <div data-testid="portal_tickets_email_required">
      <ErrorBox
        warning
        text={byKey('portal_email_required')}
        subtitle={byKey(trouble)}
        button={<BigMaterialButton text={byKey('portal_set_email')} data-testid="portal_set_email_button" onClick={setEmail} />}
      />
    </div>
  );
}
