import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';

interface CatalogueArticle {
  acIdent: string | null;
  acName: string | null;
  acNote: string | null;
}

interface CatalogueRowProps<Article> {
  article: Article;
  onClick: (article: Article) => void;
}

/** A service, a device or a kind of work, as the user chooses it. */
export const CatalogueRow = <Article extends CatalogueArticle>({ article, onClick }: CatalogueRowProps<Article>) => (
  <ListItem
    data-testid={article.acIdent?.trim()}
    onClick={() => onClick(article)}
    header={<ListItemHeaderText text={article.acName} />}
    body={<HorizontalListItemBodyText label={byKey('code')} text={article.acIdent} />}
    footer={truthy(article.acNote) && article.acNote}
  />
);
