import type { PageTable } from '../app/pages.ts';
import { DocumentList } from '../documents/lists/DocumentList.tsx';
import { woexDocuments } from './woexDocuments.ts';

export default function WoexListPage(props: PageTable['woexList']) {
  return <DocumentList kind={woexDocuments} {...props} />;
}
