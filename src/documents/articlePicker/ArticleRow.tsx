import WarningIcon from '@mui/icons-material/WarningAmber';
import { available, stockTitles } from '../../articles/availability.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';
import { suffix } from '../../text/strings.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { classes } from '../../ui/classes.ts';
import { ListItem, SquareListItem } from '../../ui/rows/ListItem.tsx';
import { MenuCard } from '../../ui/rows/MenuCard.tsx';
import { ListItemBodyText, ListItemHeader, ListItemHeaderText, SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { colors } from '../../ui/theme.ts';
import type { OwnGoods } from '../drafts/reservedGoods.ts';
import css from './ArticleRow.module.css';
import { exactMatches, isStockAlarming, type ListedArticle, type StockFigure, stockFigures } from './listedArticles.ts';

interface ArticleRowProps {
  listed: ListedArticle;
  type: DocumentType;
  isOnDocument?: boolean;
  /** How much of it lies there for the document. */
  reserved?: OwnGoods;
  /** It was counted in another stocktaking lately. */
  isCountedElsewhere?: boolean;
  /** It is shown beside the list. */
  selected?: boolean;
  /** The search that found it as the first of all. */
  search?: string;
  onClick: () => unknown;
}

/** An article to choose: as a row, as a tile, or as a card when it is exactly the one that was searched for. */
export function ArticleRow(props: ArticleRowProps) {
  const { listed, type, search, reserved } = props;
  const stock = showsStock(type) ? stockFigures(listed.article, type, reserved).map((figure) => shownStock(figure, type)) : [];
  const matches = search ? exactMatches(listed.article, search) : [];
  if (matches.length) return <ExactMatch {...props} stock={stock.map((shown) => ({ ...shown, isAlarming: false }))} matches={matches} />;
  return type.useSquareArticlePicker ? <Tile {...props} /> : <Row {...props} stock={stock} />;
}

/** The same in a list of what lies in a warehouse: how much of it can be had. */
export function WarehouseArticleRow({ search, ...props }: Omit<ArticleRowProps, 'isOnDocument' | 'isCountedElsewhere'>) {
  const { type } = props;
  const { article } = props.listed;
  const matches = search ? exactMatches(article, search) : [];
  const isHidden = type.articleDontShowStockAnyWhere && !(matches.length && type.forceShowAvailableOnStock);
  const free = available(article, undefined);
  const stock = {
    label: byKey('available_quantity'),
    text: suffix(quantity(free, type), article.acUm),
    isAlarming: isStockAlarming(free, { adminEmphasizeInStock: false }),
  };
  const row = { ...props, stock: isHidden ? [] : [stock] };
  return matches.length ? <ExactMatch {...row} matches={matches} /> : <Row {...row} />;
}

const showsPrice = (type: DocumentType) => !type.articleDontShowPriceAnyWhere && type.functionality !== 'WOEX';
const showsStock = (type: DocumentType) => type.forceShowAvailableOnStock || !type.articleDontShowStockAnyWhere;

/** How much there is of an article, in pieces or packages. */
interface ShownStock {
  label: string;
  text: string;
  isAlarming: boolean;
  reserved?: { label: string; text: string };
}

const shownStock = ({ available, reserved, unit }: StockFigure, type: DocumentType): ShownStock => ({
  label: suffix(byKey(stockTitles(type).available), unit),
  text: quantity(available, type),
  isAlarming: isStockAlarming(available, type),
  reserved: reserved === 0 ? undefined : { label: reservedLabel(type, unit), text: quantity(reserved, type) },
});

type StockedRowProps = ArticleRowProps & { stock: readonly ShownStock[] };

function Row({ listed, type, stock, isOnDocument = false, isCountedElsewhere = false, selected, onClick }: StockedRowProps) {
  const { article } = listed;
  const warnings = [
    isOnDocument && byKey('item_already_on_document'),
    isCountedElsewhere && byKey('item_exists_in_another_inventory_within_x_days', type.existingInventoryCheckDays),
  ].filter((warning) => warning !== false);
  return (
    <ListItem
      data-testid={`article-${article.acIdent}`}
      onClick={onClick}
      selected={selected}
      warning={warnings.length > 0}
      header={
        <ListItemHeader text={article.acName} end={article.acIdent}>
          <Contracted listed={listed} />
        </ListItemHeader>
      }
      body={
        <div className={css.figures}>
          <Figures listed={listed} type={type} />
          {stock.length > 0 && (
            <div className={css.stock}>
              {stock.map(({ label, text, isAlarming, reserved }, index) => (
                <div key={index}>
                  <ListItemBodyText textAlign="end" text={text} label={label} error={isAlarming} />
                  {reserved && <ListItemBodyText textAlign="end" {...reserved} />}
                </div>
              ))}
            </div>
          )}
        </div>
      }
      footer={
        warnings.length > 0 &&
        warnings.map((warning) => (
          <div key={warning} className={css.warning}>
            <WarningIcon fontSize="inherit" color="warning" />
            {warning}
          </div>
        ))
      }
    />
  );
}

function Tile({ listed, type, reserved, onClick }: ArticleRowProps) {
  const { article } = listed;
  const [{ available }] = stockFigures(article, { ...type, prioritisePackageQuantityEntryField: false }, reserved) as [StockFigure];
  return (
    <SquareListItem
      data-testid={`article-${article.acIdent}`}
      onClick={onClick}
      header={
        <div className={css.head}>
          <ListItemHeaderText text={article.acIdent?.trim()} />
          <Contracted listed={listed} />
        </div>
      }
      body={
        <div className={css.tile}>
          <ListItemHeaderText text={article.acName} textAlign="center" maxLines={2} />
          {showsStock(type) && (
            <ListItemBodyText text={quantity(available, type)} error={isStockAlarming(available, type)} textAlign="center" />
          )}
          <div className={css.figures}>
            <Figures listed={listed} type={type} />
          </div>
        </div>
      }
    />
  );
}

const matchTexts: Record<ReturnType<typeof exactMatches>[number], TextKey> = {
  code: 'exact_match_ident_by_code',
  name: 'exact_match_ident_by_name',
  barcode: 'exact_match_ident_by_barcode',
};

type ExactMatchProps = StockedRowProps & { matches: ReturnType<typeof exactMatches> };

function ExactMatch({ listed: { article, price, fields }, type, stock, isOnDocument, selected, matches, onClick }: ExactMatchProps) {
  return (
    <div className={css.card}>
      <MenuCard
        color={isOnDocument ? colors.orange : colors.primaryColor}
        selected={selected}
        onClick={onClick}
        data-testid={`article-${article.acIdent}`}
      >
        <ListItemHeaderText big text={article.acName} />
        <SpacedHorizontalText label={byKey('code')} value={article.acIdent?.trim()} />
        {showsPrice(type) && <SpacedHorizontalText label={byKey('price')} value={formatNumber(price)} />}
        {fields.map(({ label, text }, index) => (
          <SpacedHorizontalText key={index} label={label ?? ' - '} value={text} />
        ))}
        {stock.map(({ label, text, isAlarming, reserved }, index) => (
          <div key={index}>
            <SpacedHorizontalText label={label} value={text} error={isAlarming} />
            {reserved && <SpacedHorizontalText label={reserved.label} value={reserved.text} />}
          </div>
        ))}
        <div className={classes(css.warning, css.matches)}>
          <WarningIcon fontSize="inherit" />
          <span>
            {[...matches.map((way) => byKey(matchTexts[way])), isOnDocument && byKey('item_already_on_document')]
              .filter(Boolean)
              .join(' · ')}
          </span>
        </div>
      </MenuCard>
    </div>
  );
}

const Contracted = ({ listed }: { listed: ListedArticle }) =>
  listed.isAgreed && <div className={css.contracted}>{byKey('adverb_contracted')}</div>;

/** The price and what belongs to it. */
function Figures({ listed: { article, price, fields }, type }: { listed: ListedArticle; type: DocumentType }) {
  return (
    <>
      {showsPrice(type) && <ListItemBodyText text={formatNumber(price)} label={suffix(byKey('price'), article.acCurrency)} />}
      {fields.map(({ label, text }, index) => (
        <ListItemBodyText key={index} text={text} label={label} />
      ))}
      {(article.anExcise || article.anExciseP) !== 0 && <ListItemBodyText text={formatNumber(article.anExcise)} label="PN" />}
    </>
  );
}

const quantity = (value: number, { quantityDecimalPlaces }: DocumentType) => formatNumber(value, { decimalDigits: quantityDecimalPlaces });

const reservedLabel = (type: DocumentType, unit: string | null) => suffix(byKey(stockTitles(type).reserved), unit);
