import type { PageTable } from '../app/pages.ts';
import { DocumentList } from '../documents/lists/DocumentList.tsx';
import { moves } from './moves.ts';

export default function MoveListPage(props: PageTable['moveList']) {
  return <DocumentList kind={moves} {...props} />;
}
