import { useDocumentScans } from '../../app/incoming.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { GroupItems } from './GroupedMenu.tsx';
import type { MenuGroup } from './groups.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    menuGroup: PageProps<MenuGroup>;
  }
}

export default function GroupPage({ group, items }: PageTable['menuGroup']) {
  useDocumentScans();
  return (
    <PageFrame wide title={byKey(`MainMenuGroupType.${group}`)} data-testid="main-menu-group-overview-page">
      <GroupItems items={items} />
    </PageFrame>
  );
}
