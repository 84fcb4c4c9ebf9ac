import { useUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { formatDateTime } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { Figures, HorizontalListItemBodyText, ListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import css from './WorkOrderCard.module.css';
import { type ListedWorkOrder, linksOf, partiesOf } from './workOrderCard.ts';

interface WorkOrderCardProps {
  workOrder: ListedWorkOrder;
  type: DocumentType | undefined;
  onClick: () => unknown;
}

/** A work order in a list: green while it is worked on, red when it has ended. */
export function WorkOrderCard({ workOrder, type, onClick }: WorkOrderCardProps) {
  const { acKey, adTimeIns, adFieldDA, acNote } = workOrder;
  const company = useUser()?.companySettings;
  const links = linksOf(workOrder, type);
  return (
    <ListItem
      data-testid={`work-order-${acKey}`}
      onClick={onClick}
      succeeded={!adFieldDA}
      errored={!!adFieldDA}
      header={<ListItemHeader text={asReadableKey(acKey, company)} end={formatDateTime(adTimeIns)} />}
      body={
        <>
          {partiesOf(workOrder).map(({ label, text }) => (
            <HorizontalListItemBodyText key={label} label={label} text={text} />
          ))}
          {!!links.length && (
            <div className={css.links}>
              <Figures>
                {links.map(({ label, text, date }) => (
                  <ListItemBodyText key={label} label={label} text={text} description={date} />
                ))}
              </Figures>
            </div>
          )}
        </>
      }
      footer={truthy(acNote) && acNote}
    />
  );
}
