/*
 * Draws the list cards for work orders, jobs and works that the pages of this folder share. They
 * build on `ListItem`, and `Head` gives them a common first line: a text, a date or duration at
 * the end, and a dot in the colour of the status. The cards hold no state; what a tap does is up
 * to the page that passes `onClick`.
 */
import { formatDate, formatDateTime } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import css from './cards.module.css';
import { timeSpanText } from './duration.ts';
import { type Job, type JobWork, type PastJob, type ShipOrder, type Status, statusLook } from './jobs.ts';
import { materialsText } from './materials.ts';

/**
 * A missing date shows as a dash, so the end of the header isn't left blank.
 */
export const dayText = (date: string | null | undefined) => formatDate(date) || ' - ';

const Dot = ({ status }: { status: Status | undefined }) => <i className={css.dot} style={{ background: statusLook(status).color }} />;

/**
 * The dot depends on `undefined`, not on truthiness, so a status with a falsy value would still
 * get one. `WorkCard` passes no status and has no dot.
 */
const Head = ({ text, end, status }: { text: string | null; end: string; status?: Status }) => (
  <ListItemHeader text={text} end={end}>
    {status !== undefined && <Dot status={status} />}
  </ListItemHeader>
);

interface OrderCardProps {
  order: ShipOrder;
  /**
   * Shows the time of day with both dates; left out, the card shows just the days.
   */
  withTimes?: boolean;
  onClick?: () => unknown;
}

/**
 * The end of the header is a range from `date` to `dateEnd`, where a missing end shows as a dash.
 * The customer is the first name that isn't empty, the short one before the long one.
 */
export function OrderCard({ order, withTimes, onClick }: OrderCardProps) {
  const { id, date, dateEnd, subject, project, note, status } = order;
  const text = (time: string | null) => (withTimes ? formatDateTime(time) || ' - ' : dayText(time));
  return (
    <ListItem
      data-testid={`ship-order-${id}`}
      onClick={onClick}
      header={<Head text={id} end={`${text(date)} ${byKey('genitive_to')} ${text(dateEnd)}`} status={status} />}
      body={
        <>
          <HorizontalListItemBodyText label={byKey('customer')} text={[subject?.shortName, subject?.longName].find(truthy) ?? '- '} />
          <HorizontalListItemBodyText label={byKey('vessel')} text={project?.name} />
        </>
      }
      footer={truthy(note) && note}
    />
  );
}

/** The dot tells how the whole work order stands, the colour of the job's kind how the job does. */
export const JobCard = ({ job, onClick }: { job: Job; onClick: () => unknown }) => (
  <ListItem
    data-testid={`job-${job.id}`}
    onClick={onClick}
    header={<Head text={job.workOrderId} end={dayText(job.deadlineDate)} status={job.workOrderStatus} />}
    body={
      <>
        <HorizontalListItemBodyText label={byKey('customer')} text={[job.subjectShortName, job.subjectLongName].find(truthy)} />
        <HorizontalListItemBodyText label={byKey('vessel')} text={job.projectName} />
        <HorizontalListItemBodyText label={byKey('job')} text={job.itemGroupName} labelColor={statusLook(job.status).color} />
        <HorizontalListItemBodyText
          label={byKey('open_tasks')}
          text={job.unfinishedItems ? String(job.unfinishedItems) : undefined}
          labelColor="var(--mui-palette-error-main)"
        />
      </>
    }
    footer={truthy(job.note) && job.note.trim()}
  />
);

/**
 * Here the dot shows the status of the job itself, while in `JobCard` it shows that of the work
 * order. The job's group serves as the title, because the page shows the order separately.
 */
export const PastJobCard = ({ job, onClick }: { job: PastJob; onClick?: () => unknown }) => (
  <ListItem
    data-testid={`job-${job.id}`}
    onClick={onClick}
    header={<Head text={job.itemGroupName ?? ' - '} end={dayText(job.deadlineDate)} status={job.status} />}
    footer={truthy(job.note) && job.note.trim()}
  />
);

interface WorkCardProps {
  work: JobWork;
  onClick?: () => unknown;
  /**
   * Passed on to `ListItem` together with `onClick`; a page that only shows works leaves both out.
   */
  onDelete?: () => unknown;
}

/**
 * `actions` holds just the handlers that the page gave, so a missing one isn't handed on as a
 * prop.
 */
export function WorkCard({ work, ...actions }: WorkCardProps) {
  // Trimmed first, so a cause or remedy of mere spaces counts as empty. If all three are empty,
  // the card gets no body instead of a block of bare labels.
  const [cause, remedy, materials] = [work.cause?.trim(), work.remedy?.trim(), materialsText(work)];
  return (
    <ListItem
      data-testid={`work-${work.id}`}
      {...actions}
      name={byKey('task_finished_on_day', formatDate(work.date))}
      header={<Head text={dayText(work.date)} end={timeSpanText(work.time)} />}
      body={
        (cause || remedy || materials) && (
          <div className={css.lines}>
            <HorizontalListItemBodyText label={byKey('cause')} text={cause} />
            <HorizontalListItemBodyText label={byKey('remedy')} text={remedy} />
            <HorizontalListItemBodyText label={byKey('materials')} text={materials} />
          </div>
        )
      }
      footer={truthy(work.note) && work.note.trim()}
    />
  );
}
