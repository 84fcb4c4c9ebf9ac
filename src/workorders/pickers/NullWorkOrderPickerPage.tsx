import { findByNumber } from '../../documents/findByNumber.ts';
import { serverRows } from '../../server/rows.ts';
import { useUser } from '../../session/session.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { formatDate } from '../../text/format.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import type { NullWorkOrder } from '../editor/workOrder.ts';
import { NullWorkOrdersPagedQuery } from '../lists.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    nullWorkOrderPicker: PageProps<object, NullWorkOrder>;
  }
}

/** The user chooses the one of their work orders that the new one continues. */
export default function NullWorkOrderPickerPage({ close }: PageTable['nullWorkOrderPicker']) {
  const user = useUser();
  const anClerk = user?.pantheonUser?.pantheonAnUserId;
  const title = byKey('null_work_order_picking');
  if (!anClerk) {
    return (
      <PageFrame title={title}>
        <ErrorBox text={byKey('only_with_an_erp_user')} warning />
      </PageFrame>
    );
  }
  return (
    <SearchPage title={title} hint={byKey('document_key')} rows={findByNumber(serverRows(NullWorkOrdersPagedQuery, { anClerk }))}>
      {(workOrder) => (
        <ListItem
          data-testid={`null-work-order-${workOrder.acKey}`}
          onClick={() => close(workOrder)}
          header={<ListItemHeader text={asReadableKey(workOrder.acKey, user.companySettings)} end={formatDate(workOrder.adTimeIns)} />}
          body={
            <>
              <HorizontalListItemBodyText label={byKey('bearer')} text={workOrder.acFieldSA} />
              <HorizontalListItemBodyText label={byKey('customer')} text={workOrder.acIssuer} />
            </>
          }
          footer={truthy(workOrder.acNote) && workOrder.acNote}
        />
      )}
    </SearchPage>
  );
}
