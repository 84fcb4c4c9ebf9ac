import { useDocumentScans } from '../../app/incoming.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import type { FlowGroup } from './entries.ts';
import { FlowEntries } from './FlowMenu.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    flowGroup: PageProps<FlowGroup>;
  }
}

export default function FlowGroupPage({ group, entries }: PageTable['flowGroup']) {
  useDocumentScans();
  return (
    <PageFrame wide title={byKey(`MainMenuGroupType.${group}`)} data-testid="home_page_safe_area_subgroup">
      <FlowEntries entries={entries} />
    </PageFrame>
  );
}
