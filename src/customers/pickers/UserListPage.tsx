import type { GetPantheonUsersQuery_tHeSetSubjContact } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { QueryList } from '../../ui/frames/QueryList.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { SettingsNavigationButton } from '../../ui/rows/settings.tsx';
import { GetPantheonUsersQuery } from '../users.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** All of them on one page. */
    userList: PageProps<object, GetPantheonUsersQuery_tHeSetSubjContact>;
  }
}

/** All users of the ERP, to choose one of them. */
export default function UserListPage({ close }: PageTable['userList']) {
  return (
    <PageFrame wide title={byKey('user_picker_title')}>
      <QueryList
        operation={GetPantheonUsersQuery}
        variables={{}}
        items={({ tHeSetSubjContact: users }) => withoutNulls(users)}
        keyOf={({ anNo, acUserId }) => `${acUserId} ${anNo}`}
      >
        {(user) => (
          <SettingsNavigationButton
            title={concat([user.acName?.trim(), user.acSurname?.trim(), `(${user.acUserId})`]) ?? ''}
            onClick={() => close(user)}
          />
        )}
      </QueryList>
    </PageFrame>
  );
}
