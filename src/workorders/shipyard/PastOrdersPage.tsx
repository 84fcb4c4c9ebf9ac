/*
 * Shows a searchable list of work orders. The query gets no variables, so nothing here narrows the
 * list to one user, unlike the page of an order's jobs. A tap passes the whole order on to that
 * page, which draws its header from it.
 */
import { serverRows } from '../../server/rows.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { GetSelvardWorkOrdersQuery } from '../shipyard.generated.ts';
import { OrderCard } from './cards.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    pastShipOrders: PageProps<{ types: DocumentType[] }>;
  }
}

/** All work orders of this firm, to read. */
export default function PastOrdersPage(_: PageTable['pastShipOrders']) {
  return (
    <SearchPage
      data-testid="past-ship-orders"
      title={byKey('work_orders_overview')}
      hint={byKey('document_key')}
      rows={serverRows(GetSelvardWorkOrdersQuery, {})}
    >
      {(order) => <OrderCard order={order} onClick={() => open('pastJobs', { order })} />}
    </SearchPage>
  );
}
