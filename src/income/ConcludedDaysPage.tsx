import { findByNumber } from '../documents/findByNumber.ts';
import { serverRows } from '../server/rows.ts';
import { useUser } from '../session/session.ts';
import type { DocumentType } from '../session/user.ts';
import { asReadableKey } from '../text/documentKey.ts';
import { formatDate, formatNumber } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { SearchPage } from '../ui/lists/SearchPage.tsx';
import { open, type PageTable } from '../ui/navigation.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeader } from '../ui/rows/textBlocks.tsx';
import { VOPCashRegsPagedQuery } from './cashRegisters.generated.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    /** The days that the user has concluded, the newest first. */
    concludedDays: PageProps<{ type: DocumentType }>;
  }
}

export default function ConcludedDaysPage({ type }: PageTable['concludedDays']) {
  const user = useUser();
  const subject = user?.pantheonUser?.pantheonAcWorker ?? '';
  return (
    <SearchPage
      data-testid="concluded-days"
      title={byKey('concluded_overview')}
      hint={byKey('search')}
      rows={findByNumber(serverRows(VOPCashRegsPagedQuery, { acDocType: type.type ?? '', subject }))}
    >
      {(day) => (
        <ListItem
          data-testid={`concluded-day-${day.ackey}`}
          onClick={() => open('concludedDay', { type, day })}
          header={<ListItemHeader text={asReadableKey(day.ackey, user?.companySettings)} end={formatDate(day.addate)} />}
          body={
            <>
              <HorizontalListItemBodyText label={byKey('user')} text={day.acSubject} />
              <HorizontalListItemBodyText label={byKey('paid')} text={formatNumber(day.anPaid)} />
            </>
          }
        />
      )}
    </SearchPage>
  );
}
