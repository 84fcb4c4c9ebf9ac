import DetailsIcon from '@mui/icons-material/AssignmentOutlined';
import AttachmentIcon from '@mui/icons-material/Attachment';
import TaskIcon from '@mui/icons-material/Check';
import CircleIcon from '@mui/icons-material/Circle';
import WorksIcon from '@mui/icons-material/FormatListBulleted';
import Divider from '@mui/material/Divider';
import { type ReactElement, useState } from 'react';
import { SavedFileTile } from '../../files/SavedFileTile.tsx';
import { loaded } from '../../server/loaded.ts';
import { useAnswer } from '../../server/useAnswer.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { truthy } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { QueryList } from '../../ui/frames/QueryList.tsx';
import { TabBar } from '../../ui/frames/TabBar.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { SettingsCheckbox } from '../../ui/rows/settings.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import {
  GetSelvardUserWorkOrderItemWorksQuery,
  GetSelvardWorkOrderItemItemsQuery,
  GetSelvardWorkOrderItemStatusQuery,
  SelvardWorkOrderItemSavedFilesQuery,
} from '../shipyard.generated.ts';
import { dayText, WorkCard } from './cards.tsx';
import { addWorks, changeWork, deleteWork } from './enterWorks.ts';
import { type Job, statusLook } from './jobs.ts';
import { toggleStatus, toggleTask } from './ticking.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    job: PageProps<{ job: Job }>;
  }
}

const tabs = ['works', 'tasks', 'attachments', 'details'] as const satisfies readonly TextKey[];
type JobTab = (typeof tabs)[number];

const icons: Record<JobTab, ReactElement> = {
  works: <WorksIcon />,
  tasks: <TaskIcon />,
  attachments: <AttachmentIcon />,
  details: <DetailsIcon />,
};

const contents: Record<JobTab, (props: { job: Job }) => ReactElement> = {
  works: Works,
  tasks: Tasks,
  attachments: Attachments,
  details: Details,
};

/** One job: what was done on it, what is still to be ticked off, and whether it is done. */
export default function JobPage({ job }: PageTable['job']) {
  const [tab, setTab] = useState<JobTab>('works');
  const { data } = useAnswer(GetSelvardWorkOrderItemStatusQuery, { id: job.id });
  const status = data?.selvardWorkOrderItemStatus ?? job.status;
  const Content = contents[tab];
  const { color, name } = statusLook(status);
  return (
    <PageFrame
      wide={tab === 'tasks'}
      data-testid="job-page"
      title={byKey('job')}
      subtitle={job.itemGroupName}
      actions={
        <ActionButtons
          actions={[
            {
              id: 'toggle_job_status',
              label: `${byKey('toggle_job_status')}${name ? `: ${byKey(name)}` : ''}`,
              icon: <CircleIcon style={{ color }} />,
              run: () => loaded(() => toggleStatus({ id: job.id, status })),
              'data-testid': 'job-status',
            },
          ]}
        />
      }
      bottomBar={
        <TabBar
          tabs={tabs.map((id) => ({
            label: byKey(id),
            icon: icons[id],
            selected: id === tab,
            onClick: () => setTab(id),
            'data-testid': `${id}-tab`,
          }))}
          add={{ tooltip: byKey('add_specification'), 'data-testid': 'add-work', onClick: () => addWorks(job) }}
        />
      }
    >
      <Content job={job} />
    </PageFrame>
  );
}

function Works({ job }: { job: Job }) {
  return (
    <QueryList
      operation={GetSelvardUserWorkOrderItemWorksQuery}
      variables={{ itemId: job.id }}
      items={({ selvardWorkOrderItemWorks: works }) => withoutNulls(works)}
      keyOf={({ id }) => id}
    >
      {(work) => <WorkCard work={work} onClick={() => changeWork(job, work)} onDelete={() => deleteWork(work)} />}
    </QueryList>
  );
}

function Tasks({ job }: { job: Job }) {
  return (
    <QueryList
      operation={GetSelvardWorkOrderItemItemsQuery}
      variables={{ workOrderItemId: job.id }}
      items={({ selvardWorkOrderItemItems: tasks }) => withoutNulls(tasks)}
      keyOf={({ id }) => id}
    >
      {(task) => (
        <SettingsCheckbox
          data-testid={`task-${task.id}`}
          title={task.item?.name ?? ' - '}
          value={task.finished}
          info={task.note?.trim() || undefined}
          onChange={() => toggleTask(job, task)}
        />
      )}
    </QueryList>
  );
}

function Attachments({ job }: { job: Job }) {
  return (
    <QueryList
      operation={SelvardWorkOrderItemSavedFilesQuery}
      variables={{ workOrderId: job.workOrderId ?? '' }}
      items={({ selvardWorkOrderSavedFiles: files }) => withoutNulls(files)}
      keyOf={({ id }) => id}
    >
      {(file) => <SavedFileTile file={file} />}
    </QueryList>
  );
}

function Details({ job }: { job: Job }) {
  const { color, name } = statusLook(job.workOrderStatus);
  return (
    <>
      <SpacedHorizontalText label={byKey('work_order')} value={job.workOrderId} />
      <SpacedHorizontalText label={byKey('work_order_status')} value={name ? byKey(name) : ' - '} valueColor={name && color} />
      <SpacedHorizontalText label={byKey('work_order_end_date')} value={dayText(job.workOrderDateEnd)} />
      <SpacedHorizontalText label={byKey('vessel')} value={job.projectName} />
      <SpacedHorizontalText label={byKey('customer')} value={[job.subjectLongName, job.subjectShortName].find(truthy)} />
      <Divider />
      <SpacedHorizontalText label={byKey('job')} value={job.itemGroupName} />
      <SpacedHorizontalText label={byKey('work_end_date')} value={dayText(job.deadlineDate)} />
      <Divider />
      <p>{job.note}</p>
    </>
  );
}
