import { useRef, useState } from 'react';
import { findByNumber } from '../../documents/findByNumber.ts';
import { type ListInput, listing, typeOf } from '../../documents/lists/listing.ts';
import { listSubtitle } from '../../documents/lists/titles.ts';
import { serverRows } from '../../server/rows.ts';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { useFilters } from '../../ui/lists/filters.ts';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { THeMoveWorkOrdersPagedQuery } from '../lists.generated.ts';
import { WorkOrderCard } from './WorkOrderCard.tsx';
import type { ListedWorkOrder } from './workOrderCard.ts';
import { workOrderFilters } from './workOrderFilters.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    workOrderList: PageProps<ListInput>;
  }
}

/** Work orders of some types, the newest first. */
export default function WorkOrderListPage({ close: _, ...input }: PageTable['workOrderList']) {
  const [list] = useState(() => listing(input, currentUser(), new Date()));
  const filters = useFilters(workOrderFilters(list));
  const search = useRef<SearchListController<ListedWorkOrder>>(null);
  const docTypes = list.types.flatMap(({ type }) => type ?? []);
  return (
    <SearchPage<ListedWorkOrder>
      ref={search}
      data-testid="work-order-list"
      title={byKey('document_list')}
      subtitle={listSubtitle(list)}
      hint={byKey('search')}
      rows={findByNumber(serverRows(THeMoveWorkOrdersPagedQuery, { docTypes, ...filters.variables }))}
      filters={filters}
    >
      {(workOrder) => (
        <WorkOrderCard
          workOrder={workOrder}
          type={typeOf(workOrder, list)}
          onClick={async () => {
            await open('workOrder', { type: typeOf(workOrder, list), acKey: workOrder.acKey ?? undefined });
            // It may have ended meanwhile, or got another note.
            await search.current?.refetch();
          }}
        />
      )}
    </SearchPage>
  );
}
