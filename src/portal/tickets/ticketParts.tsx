import type { PortalTicketStatus } from '../../server/types.generated.ts';
import { formatDateAs } from '../../text/datePattern.ts';
import { readDateTime } from '../../text/dates.ts';
import { concat } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { classes } from '../../ui/classes.ts';
import { withWholeNumbers } from '../../ui/wholeNumbers.tsx';
import css from './tickets.module.css';

const statusLooks: Partial<Record<PortalTicketStatus, { label: TextKey; look?: string }>> = {
  WAITING_FOR_CUSTOMER: { label: 'portal_status_waiting_for_customer', look: css.waiting },
  RESOLVED: { label: 'portal_status_resolved', look: css.resolved },
};

export function TicketStatus({ status }: { status: PortalTicketStatus }) {
  const { label, look } = statusLooks[status] ?? { label: 'portal_status_in_progress' };
  return <span className={classes(css.status, look)}>{byKey(label)}</span>;
}

interface TicketTitleProps {
  ticket: { id: number; title: string };
  bold?: boolean;
  maxLines?: number;
  'data-testid'?: string;
}

export const TicketTitle = ({ ticket: { id, title }, bold, maxLines, ...rest }: TicketTitleProps) => (
  <div
    {...rest}
    className={classes(css.title, bold && css.bold, maxLines !== undefined && css.clamped)}
    style={{ WebkitLineClamp: maxLines }}
  >
    <b>#{id}</b> {withWholeNumbers(title.trim())}
  </div>
);

export const ticketLabel = (id: number, title: string | undefined) => concat([`#${id}`, title?.trim()]) ?? '';

/** The customer whose ticket it is. */
export const ownerOf = ({ companyName, contactName }: { companyName: string | null; contactName: string | null }) =>
  concat([companyName?.trim(), contactName?.trim()], ' · ');

export function portalDate(moment: string | null) {
  const date = readDateTime(moment);
  return date ? formatDateAs(date, 'dd.MM.yyyy. HH:mm') : '';
}
