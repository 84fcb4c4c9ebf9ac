import { useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { SearchField } from '../../ui/fields/SearchField.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { QueryList } from '../../ui/frames/QueryList.tsx';
import { SettingsTitle, SettingsTitleAndSubtitleButton } from '../../ui/rows/settings.tsx';
import { AllAppUsersQuery } from './acting.generated.ts';
import { mimicUser } from './acting.ts';
import { usersByCompany } from './appUsers.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** Administrators go on as somebody else. */
    mimicUser: PageProps;
  }
}

/** An administrator chooses whom to go on as. */
export default function MimicUserPage() {
  const [text, setText] = useState('');
  return (
    <PageFrame wide title={byKey('users')}>
      <div style={{ padding: 8 }}>
        <SearchField hint={byKey('search')} onChange={setText} data-testid="search_field" />
      </div>
      <QueryList
        operation={AllAppUsersQuery}
        variables={{ search: '' }}
        items={({ users }) => usersByCompany(users, text)}
        keyOf={({ company }) => company}
      >
        {({ company, users }) => (
          <>
            <SettingsTitle title={company} />
            {users.map(({ id, userName, fullName }) => (
              <SettingsTitleAndSubtitleButton key={id} title={userName ?? ' - '} subtitle={fullName ?? ''} onClick={() => mimicUser(id)} />
            ))}
          </>
        )}
      </QueryList>
    </PageFrame>
  );
}
