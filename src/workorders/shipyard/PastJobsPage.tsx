/*
 * Shows the card of one work order above a searchable list of jobs, fetched by the user's id and
 * the order's id. A tap on a job opens its works and passes the order along, since that page shows
 * it again.
 */
import { serverRows } from '../../server/rows.ts';
import { useUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { GetSelvardWorkOrderAllItemsQuery } from '../shipyard.generated.ts';
import { OrderCard, PastJobCard } from './cards.tsx';
import type { ShipOrder } from './jobs.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /**
     * The whole order, not just its id: the header card is drawn from it without another query.
     */
    pastJobs: PageProps<{ order: ShipOrder }>;
  }
}

/** The technician's jobs of one work order, to read. */
export default function PastJobsPage({ order }: PageTable['pastJobs']) {
  const user = useUser();
  return (
    <SearchPage
      data-testid="past-jobs"
      title={byKey('work_order_works')}
      subtitle={order.id}
      hint={byKey('work_order_works_search_hint')}
      header={<OrderCard order={order} />}
      rows={serverRows(GetSelvardWorkOrderAllItemsQuery, { userId: user?.id ?? '', workOrderId: order.id ?? '' })}
    >
      {(job) => <PastJobCard job={job} onClick={() => open('pastWorks', { order, job })} />}
    </SearchPage>
  );
}
