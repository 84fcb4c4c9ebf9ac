/*
 * Shows the log entries of one document as a paged list, with writer, time and message. The rows
 * are queried by the document's id alone; `about` serves as the subtitle and doesn't affect what
 * is loaded.
 */
import { TMnDocumentsChatLogQuery } from '../../files/documents.generated.ts';
import { serverRows } from '../../server/rows.ts';
import { formatDateTime } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PagedList } from '../../ui/lists/PagedList.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemHeader } from '../../ui/rows/textBlocks.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** `about` tells which document it is. */
    documentLog: PageProps<{ anQid: number; about?: string }>;
  }
}

/** The log of a document's way through approval, the newest entry first. */
export default function DocumentLogPage({ anQid, about }: PageTable['documentLog']) {
  // An entry is marked as a rejection by its text, not by a status: the message has to contain
  // "odbijeno", in upper or lower case. "Odbijeno: wrong total" is marked, while an entry without
  // a message is not. A missing first name or surname is left blank in the header.
  return (
    <PageFrame wide title={byKey('changes_list')} subtitle={about} data-testid="document-log">
      <PagedList rows={serverRows(TMnDocumentsChatLogQuery, { anDocumentQid: anQid })}>
        {({ acMessage, adTimeIns, anUser }) => (
          <ListItem
            data-testid={adTimeIns ?? undefined}
            errored={acMessage?.toLowerCase().includes('odbijeno')}
            header={<ListItemHeader text={`${anUser?.acName ?? ''} ${anUser?.acSurname ?? ''}`} end={formatDateTime(adTimeIns)} />}
            body={acMessage}
          />
        )}
      </PagedList>
    </PageFrame>
  );
}
