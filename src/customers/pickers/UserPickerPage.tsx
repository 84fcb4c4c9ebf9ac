import { serverRows } from '../../server/rows.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeader } from '../../ui/rows/textBlocks.tsx';
import type { ErpUser } from '../customer.ts';
import { GetTPaUsersQuery } from '../users.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    userPicker: PageProps<object, ErpUser>;
  }
}

const rows = serverRows(GetTPaUsersQuery, {});

/** Finds one of the ERP's users by code or by company. */
export default function UserPickerPage({ close }: PageTable['userPicker']) {
  return (
    <SearchPage title={byKey('searching_users')} hint={byKey('subject_or_code')} rows={rows}>
      {(user) => (
        <ListItem
          data-testid={user.acUserId ?? user.acSubject ?? ''}
          onClick={() => close(user)}
          header={<ListItemHeader text={user.acUserId ?? '- '} end={String(user.anUserId)} />}
          body={
            <>
              <HorizontalListItemBodyText label={byKey('subject')} text={user.acSubject} />
              <HorizontalListItemBodyText label={byKey('first_and_last_name')} text={concat([user.acName, user.acSurname])} />
            </>
          }
        />
      )}
    </SearchPage>
  );
}
