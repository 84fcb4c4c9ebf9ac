import { DocumentList } from '../documents/lists/DocumentList.tsx';
import type { ListInput } from '../documents/lists/listing.ts';
import type { PageTable } from '../ui/navigation.tsx';
import { woexDocuments } from './woexDocuments.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    woexList: PageProps<ListInput, string>;
  }
}

export default function WoexListPage(props: PageTable['woexList']) {
  return <DocumentList kind={woexDocuments} {...props} />;
}
