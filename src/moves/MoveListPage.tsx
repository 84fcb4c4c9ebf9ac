import { useState } from 'react';
import type { PageTable } from '../app/pages.ts';
import { DocumentList } from '../documents/lists/DocumentList.tsx';
import { moves } from './moves.ts';
import { partyMoves } from './partyHistory.ts';

export default function MoveListPage(props: PageTable['moveList']) {
  const { party } = props;
  const [history] = useState(() => party && partyMoves(party));
  if (party && history) return <DocumentList kind={history} title={party.title} subtitle={party.docType} {...props} />;
  return <DocumentList kind={moves} {...props} />;
}
