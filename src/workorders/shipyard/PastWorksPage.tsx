/*
 * Shows a work order and one of its jobs as cards, and below them the works done on that job.
 * Order and job come in ready from the page before; the works are fetched by the job's id, and
 * nulls among them are dropped.
 */
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { QueryList } from '../../ui/frames/QueryList.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { GetSelvardUserWorkOrderItemWorksQuery } from '../shipyard.generated.ts';
import { OrderCard, PastJobCard, WorkCard } from './cards.tsx';
import type { PastJob, ShipOrder } from './jobs.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    pastWorks: PageProps<{ order: ShipOrder; job: PastJob }>;
  }
}

/** The works that were done on a job, to read. */
export default function PastWorksPage({ order, job }: PageTable['pastWorks']) {
  // The cards get no `onClick` or `onDelete`, so nothing here opens or changes a work.
  return (
    <PageFrame title={byKey('done_works')} subtitle={order.id} data-testid="past-works">
      <OrderCard order={order} withTimes />
      <PastJobCard job={job} />
      <QueryList
        scrollsWithPage
        operation={GetSelvardUserWorkOrderItemWorksQuery}
        variables={{ itemId: job.id }}
        items={({ selvardWorkOrderItemWorks: works }) => withoutNulls(works)}
        keyOf={({ id }) => id}
      >
        {(work) => <WorkCard work={work} />}
      </QueryList>
    </PageFrame>
  );
}
