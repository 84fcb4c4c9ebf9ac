import { ListItem } from '../../ui/rows/ListItem.tsx';
import { type OpenDocument, useDraft } from './openDocument.ts';

export function ItemsTab({ document }: { document: OpenDocument; small?: boolean }) {
  const items = useDraft(document, (draft) => draft.items);
  return items.map(({ number, article }) => <ListItem key={number} header={article?.acName} />);
}
