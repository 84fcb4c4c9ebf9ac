import { TMnDocumentsChatLogQuery } from '../../files/documents.generated.ts';
import { serverRows } from '../../server/rows.ts';
import { formatDateTime } from '../../text/format.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PagedList } from '../../ui/lists/PagedList.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    documentLog: PageProps<{ anQid: number; title: string }>;
  }
}

/** Who said what of a document on its way through approval, the last word first. */
export default function DocumentLogPage({ anQid, title }: PageTable['documentLog']) {
  return (
    <PageFrame wide title={title} data-testid="document-log">
      <PagedList rows={serverRows(TMnDocumentsChatLogQuery, { anDocumentQid: anQid })}>
        {({ acMessage, adTimeIns, anUser }) => (
          <ListItem
            data-testid={adTimeIns ?? undefined}
            errored={acMessage?.toLowerCase().includes('odbijeno')}
            header={
              <SpacedHorizontalText
                label={`${anUser?.acName ?? ''} ${anUser?.acSurname ?? ''}`}
                value={formatDateTime(adTimeIns)}
                bold="left"
              />
            }
            body={acMessage}
          />
        )}
      </PagedList>
    </PageFrame>
  );
}
