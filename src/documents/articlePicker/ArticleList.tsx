import QrCodeIcon from '@mui/icons-material/QrCodeScanner';
import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import type { Article } from '../../articles/article.ts';
import { type Customer, payingSubject } from '../../customers/customer.ts';
import { scanBarcode } from '../../scanning/camera/camera.ts';
import type { ScannedCode } from '../../scanning/codes/symbologies.ts';
import { useUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { startOfCompanyDay } from '../../text/companyDays.ts';
import { suffix } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { useFilters } from '../../ui/lists/filters.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { useSorting } from '../../ui/lists/sorting.ts';
import { stayingHere } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { isSameArticle } from '../drafts/draftLine.ts';
import { reservedFor } from '../drafts/reservedGoods.ts';
import { ArticleRow } from './ArticleRow.tsx';
import { articleForPayer, checkStock, withAnyStock } from './articleByCode.ts';
import { articleFilters, sortFields, typeVariables } from './articleFilters.ts';
import type { Category } from './CategoryList.tsx';
import type { KnownLines } from './lineByCode.ts';
import { buyerOf, listedArticles } from './listedArticles.ts';
import { refuseLookUp } from './refuseLookUp.ts';

export interface ArticleListProps {
  /** The type of the document that the article is for. */
  type: DocumentType;
  /** The customer of the document. Articles cost what was agreed with the one who pays for them. */
  customer?: Customer;
  /** The code of a customer of whom no more is known. */
  subject?: string;
  /** The code of the warehouse whose stock is shown; without it, that of the document type. */
  warehouse?: string;
  /** The document: articles that it has already are marked. */
  draft?: KnownLines;
  /** The codes of articles that were counted in other stocktakings lately. */
  countedElsewhere?: readonly string[];
  /** Under the page's bar: onto what the article goes. */
  strip?: ReactNode;
  autoFocus?: boolean;
  /** The quantity is known where sold-out goods come back. */
  onPick: (article: Article, quantity?: number) => unknown;
  /** Takes what the camera has read. Without it there is no button for the camera. */
  onScan?: (code: ScannedCode) => unknown;
}

interface Props extends ArticleListProps {
  category?: Category;
}

/** The articles that a document can take, with their prices and stock. */
export function ArticleList({ type, warehouse, draft, countedElsewhere, category, strip, autoFocus, onPick, onScan, ...whose }: Props) {
  const buyer = buyerOf(whose);
  const company = useUser()?.companySettings;
  const payer = payingSubject(buyer) || undefined;
  const ofDocument = warehouse ?? type.warehouseName ?? '';
  // Goods that come back needn't be in stock, and those that lie there for the document aren't free.
  const takesBack = !!draft?.returnable?.length;
  const listsSoldOut = type.articleSearchShowOnlyInStock && !!draft?.reserved?.length && !takesBack;
  const reserving = listsSoldOut ? { ...type, articleSearchShowOnlyInStock: false } : type;
  const offering = takesBack ? withAnyStock(type) : reserving;
  const filters = useFilters(
    articleFilters(offering, {
      subject: payer,
      warehouse: ofDocument,
    }),
  );
  const order = useSorting(sortFields, { descending: true });
  const variables = {
    ...typeVariables(offering),
    ...filters.variables,
    ...order.variables,
    acClassif: category?.acClassif ?? '',
    dateNow: startOfCompanyDay(),
  };
  /** Somebody may have looked at the prices of others, or at another warehouse. A line begins with the payer's prices, and the stock of its own one. */
  const pick = async (article: Article) => {
    const isForDocument = filters.values.acSubject === payer && filters.values.acWarehouse === ofDocument;
    const place = { type, company, warehouse: ofDocument, customer: buyer, draft };
    const isHere = stayingHere();
    const ask = async () => {
      const priced = (!isForDocument && (await articleForPayer(article, place).catch(() => undefined))) || article;
      if (listsSoldOut) await checkStock(priced, place);
      return priced;
    };
    const refuse = (failure: unknown) => {
      if (isHere()) refuseLookUp(undefined, failure, { ...place, isHere }, (picked) => onPick(picked.article, picked.quantity));
    };
    const priced = isForDocument && !listsSoldOut ? article : await withOverlay(ask).catch(refuse);
    if (priced && isHere()) await onPick(priced);
  };
  const scan = async () => {
    const code = await scanBarcode();
    if (code) onScan?.(code);
  };
  return (
    <SearchPage
      data-testid="article-picker"
      title={byKey('picking_article')}
      subtitle={filters.values.acWarehouse}
      strip={strip}
      hint={byKey('article_name_or_code')}
      info={category?.acClassif ? categoryText(category) : undefined}
      autoFocus={autoFocus}
      restoresSearch={type.highlightArticlePickerTextOnNextOpen ? 'selected' : true}
      tiles={type.useSquareArticlePicker === true}
      rows={listedArticles(variables, type, buyer, company)}
      filters={filters}
      order={order}
      actions={
        onScan && (
          <IconButton color="inherit" aria-label={byKey('scanning')} data-testid="scan_button" onClick={scan}>
            <QrCodeIcon />
          </IconButton>
        )
      }
    >
      {(listed, index, search) => (
        <ArticleRow
          listed={listed}
          type={type}
          reserved={draft && reservedFor(draft, listed, filters.values.acWarehouse)}
          isOnDocument={draft?.items.some((line) => isSameArticle(line, listed)) ?? false}
          isCountedElsewhere={countedElsewhere?.includes(listed.article.acIdent ?? '') ?? false}
          search={index === 0 ? search : undefined}
          onClick={() => pick(listed.article)}
        />
      )}
    </SearchPage>
  );
}

const categoryText = ({ acClassif, acName }: Category) => `${byKey('classification')}: ${suffix(acClassif ?? '', acName && `(${acName})`)}`;
