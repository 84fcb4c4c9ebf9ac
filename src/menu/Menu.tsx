import { useEffect } from 'react';
import type { User } from '../session/user.ts';
import { ClassicMenu } from './classic/ClassicMenu.tsx';
import { recount } from './counts.ts';
import { FlowMenu } from './flow/FlowMenu.tsx';
import { GroupedMenu } from './grouped/GroupedMenu.tsx';

/** The main menu in the form that the user's settings choose. */
export function Menu({ user }: { user: User }) {
  // Users who refresh their data want new numbers too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new record of the user is a refresh.
  useEffect(() => void recount(), [user]);
  return <div data-testid="home_page_safe_area">{formFor(user)}</div>;
}

function formFor(user: User) {
  if (!user.mobileSettings?.useOnlyShortcuts) return <ClassicMenu user={user} />;
  return user.useNewDocumentFlow ? <FlowMenu user={user} /> : <GroupedMenu user={user} />;
}
