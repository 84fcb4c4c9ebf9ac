import { useState } from 'react';
import { DocumentList } from '../documents/lists/DocumentList.tsx';
import type { ListInput } from '../documents/lists/listing.ts';
import type { PageTable } from '../ui/navigation.tsx';
import { moves } from './moves.ts';
import { partyMoves } from './partyHistory.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    /** Lists of documents answer a key when they were opened to choose one. */
    moveList: PageProps<ListInput, string>;
  }
}

export default function MoveListPage(props: PageTable['moveList']) {
  const { party } = props;
  const [history] = useState(() => party && partyMoves(party));
  if (party && history) return <DocumentList kind={history} title={party.title} subtitle={party.docType} {...props} />;
  return <DocumentList kind={moves} {...props} />;
}
