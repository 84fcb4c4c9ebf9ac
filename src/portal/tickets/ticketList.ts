import { type InfiniteData, type QueryClient, useInfiniteQuery } from '@tanstack/react-query';
import type { PortalTicketsQuery as Page, PortalMeQuery, PortalTicketStatusFilter } from '../../server/types.generated.ts';
import { askForScreen } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { PortalTicketsQuery } from '../tickets.generated.ts';

const pageSize = 30;

const itemsOf = (page: Page) => withoutNulls(page.portalTickets?.items);

export type SupportTicket = ReturnType<typeof itemsOf>[number];

/** The tickets of one kind, as far as they were asked for. */
export function useTickets(status: PortalTicketStatusFilter) {
  const { data, ...query } = useInfiniteQuery({
    queryKey: [PortalTicketsQuery.name, status],
    queryFn: ({ pageParam: skip }) => askForScreen(PortalTicketsQuery, { status, skip, take: pageSize }),
    initialPageParam: 0,
    getNextPageParam: (last, pages) => {
      const loaded = pages.flatMap(itemsOf).length;
      return itemsOf(last).length && loaded < (last.portalTickets?.total ?? 0) ? loaded : undefined;
    },
  });
  // A new one at the top moves others to the next page, which brings them again.
  const tickets = data && [...new Map(data.pages.flatMap(itemsOf).map((ticket) => [ticket.id, ticket])).values()];
  return { ...query, tickets };
}

/** The newest of all, past what is known. */
export const newestSupportTickets = async () => itemsOf(await askForScreen(PortalTicketsQuery, { status: 'ALL', skip: 0, take: pageSize }));

/** The user has seen what was new in it. */
export const markRead = (client: QueryClient, id: number) =>
  client.setQueriesData<InfiniteData<Page>>({ queryKey: [PortalTicketsQuery.name] }, (list) => {
    if (!list?.pages.some((page) => itemsOf(page).some((ticket) => ticket.id === id && ticket.unread))) return list;
    const read = (page: Page): Page => ({
      portalTickets: page.portalTickets && {
        ...page.portalTickets,
        items: itemsOf(page).map((ticket) => (ticket.id === id ? { ...ticket, unread: false } : ticket)),
      },
    });
    return { ...list, pages: list.pages.map(read) };
  });

/** The contacts for whom an account may write. */
export const linkedContacts = (account: PortalMeQuery['portalMe'] | undefined) => withoutNulls(account?.linkedContacts);

export type LinkedContact = ReturnType<typeof linkedContacts>[number];
