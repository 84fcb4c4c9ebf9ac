/*
 * Shows a searchable list of jobs, fetched by the id of the signed-in user, with a card for each
 * job. A tap opens the job's page; afterwards the list is fetched again through the controller
 * held in `list`.
 */
import { useRef } from 'react';
import { serverRows } from '../../server/rows.ts';
import { useUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { open, type PageTable } from '../../ui/navigation.tsx';
import { GetSelvardUserWorkOrderItemsQuery } from '../shipyard.generated.ts';
import { JobCard } from './cards.tsx';
import type { Job } from './jobs.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    openJobs: PageProps<{ type: DocumentType }>;
  }
}

/** The jobs that the technician still has to do, by deadline. */
export default function OpenJobsPage(_: PageTable['openJobs']) {
  const user = useUser();
  const list = useRef<SearchListController<Job>>(null);
  return (
    <SearchPage<Job>
      ref={list}
      data-testid="open-jobs"
      title={byKey('open_works')}
      hint={byKey('work_order_works_search_hint')}
      rows={serverRows(GetSelvardUserWorkOrderItemsQuery, { userId: user?.id ?? '' })}
    >
      {(job) => (
        <JobCard
          job={job}
          onClick={async () => {
            await open('job', { job });
            // Waits for the promise of `open`, so that the list can show what was changed on the
            // job meanwhile. If the list is gone by then, the ref is null and nothing is fetched.
            await list.current?.refetch();
          }}
        />
      )}
    </SearchPage>
  );
}
