import { type Selectable, sql } from 'kysely';
import type { Article } from '../articles/article.ts';
import type { Db } from '../storage/queries.ts';
import type { Schema } from '../storage/schema.ts';
import { inSeconds } from '../storage/seconds.ts';
import { distinctTexts, recordsWith, serverRecord } from './records.ts';

type ArticleRow = Selectable<Schema['pantheonTHeSetItem']>;

/** Which stock and whose prices the articles come with. */
interface Terms {
  acWarehouse?: string | null;
  minStock?: number | null;
  subject?: string | null;
  dateNow?: string | null;
}

/** Articles with everything that the server sends with them. */
export async function articleRecords(db: Db, articles: readonly ArticleRow[], terms: Terms): Promise<Article[]> {
  if (!articles.length) return [];
  const stocked = await stock(db, articles, terms);
  const priced = await prices(db, articles, terms);
  const taxed = await taxes(db, articles);
  const numbered = await serialTypes(db, articles);
  return articles.map((article) => ({
    ...serverRecord('pantheonTHeSetItem', article),
    anQtyInCodeDecPlace: article.anQtyInCodeDecPlace ?? 0,
    acTechProcedure: null,
    ...stocked(article),
    ...priced(article),
    ...taxed(article),
    ...numbered(article),
  }));
}

/** The records that belong to an article. */
const its = <Row extends { acIdent: string | null }>({ acIdent }: ArticleRow, records: readonly Row[]) =>
  records.filter((record) => record.acIdent === acIdent);

async function stock(db: Db, articles: readonly ArticleRow[], { acWarehouse, minStock }: Terms) {
  const acIdent = distinctTexts(articles, 'acIdent');
  const enough = minStock == null ? undefined : sql`and an_stock >= ${minStock}`;
  const rows = await recordsWith(db, 'pantheonTHeStock', { acIdent, acWarehouse }, enough);
  const serials = acWarehouse ? await recordsWith(db, 'pantheonTHeStockSerialNo', { acWarehouse, acIdent }) : [];
  const codes = await recordsWith(db, 'pantheonTHeSetItemExtItemSubj', { acIdent });
  return (article: ArticleRow) => ({
    tHeStock: its(article, rows),
    tHeStockSerialNos: its(article, serials),
    tHeSetItemExtItemSubj: its(article, codes),
  });
}

/** The customer's prices for the article and for its classes, and everybody's price in this warehouse. */
async function prices(db: Db, articles: readonly ArticleRow[], { acWarehouse, subject, dateNow }: Terms) {
  const acIdent = distinctTexts(articles, 'acIdent');
  const acClassif = [...distinctTexts(articles, 'acClassif'), ...distinctTexts(articles, 'acClassif2')];
  const categories = await recordsWith(db, 'pantheonTHeSetItemCateg', { acClassif });
  const ofWarehouse = acWarehouse ? await recordsWith(db, 'pantheonTHeSetItemPriceForWrh', { acIdent, acWarehouse }) : [];

  // If several prices hold today, the one that started last counts.
  const valid = sql`and ${isValidAt(dateNow)} order by ad_date_start desc`;
  const acSubject = subject?.trim();
  const ofCustomer = acSubject ? await recordsWith(db, 'pantheonTHeSetSubjPriceItem', { acSubject, acIdent }, valid) : [];
  const ofClasses = acSubject ? await recordsWith(db, 'pantheonTHeSetSubjPriceCateg', { acSubject, acClassif }, valid) : [];

  return (article: ArticleRow) => {
    const agreed = its(article, ofCustomer);
    const contract = (classification: string | null) =>
      contractPrice(
        agreed[0],
        ofClasses.find(({ acClassif }) => acClassif === classification),
      );
    return {
      tHeSetSubjPriceItem: agreed.map((price) => ({ ...price, adDateStart: price.adDateStart ?? '' })),
      tHeSetItemPriceForWrh: its(article, ofWarehouse),
      acClassifNavigation: categories.find(({ acClassif }) => acClassif === article.acClassif) ?? null,
      acClassifForPriceNavigation: null,
      pHE_SearchContrctPriceAcClassif: contract(article.acClassif),
      pHE_SearchContrctPriceAcClassif2: contract(article.acClassif2),
    };
  };
}

/** Whether an agreed price holds at this time. */
export function isValidAt(time: string | null | undefined) {
  const now = time ? inSeconds(time) : 0;
  return sql`ad_date_start <= ${now} and (ad_date_end is null or ad_date_end >= ${now})`;
}

interface Agreed {
  anPrice: number;
  anRebate: number;
}

/** The ERP writes 0 for a price or a rebate that wasn't agreed for the article; then that of its class counts. */
function contractPrice(own: Agreed | undefined, ofClass: Agreed | undefined) {
  if (!own && !ofClass) return null;
  return {
    cRetResult: '',
    nRetRabat: own?.anRebate || ofClass?.anRebate || null,
    nRetRabat2: 0,
    nRetRabat3: 0,
    nRetCena: own?.anPrice || ofClass?.anPrice || null,
    nRetCenaMP: 0,
  };
}

async function taxes(db: Db, articles: readonly ArticleRow[]) {
  const rates = await recordsWith(db, 'pantheonTHeSetTax', { acVatcode: distinctTexts(articles, 'acVatcode') });
  const texts = await recordsWith(db, 'pantheonTHeSetDocText', { acStatement: distinctTexts(rates, 'acStatement') });
  const tariffs = await recordsWith(db, 'pantheonTHeSetCustTariff', { acCustTariff: distinctTexts(articles, 'acCustTariff') });
  const duties = await recordsWith(db, 'pantheonTHeSetDuty', { acSetOfTax: distinctTexts(tariffs, 'acSetOfTax') });
  return (article: ArticleRow) => {
    const rate = rates.find(({ acVatcode }) => acVatcode === article.acVatcode);
    const tariff = tariffs.find(({ acCustTariff }) => acCustTariff === article.acCustTariff);
    return {
      acVatCodeNavigation: rate
        ? { ...rate, acStatementNavigation: texts.find(({ acStatement }) => acStatement === rate.acStatement) ?? null }
        : null,
      acCustTariffNavigation: tariff
        ? { ...tariff, acSetOfTaxNavigation: duties.find(({ acSetOfTax }) => acSetOfTax === tariff.acSetOfTax) ?? null }
        : null,
    };
  };
}

/** How the serial numbers of the articles are made. */
async function serialTypes(db: Db, articles: readonly ArticleRow[]) {
  const acColumn = distinctTexts(articles, 'acColumn');
  const types = await recordsWith(db, 'pantheonTHeSetItemSnt', { acColumn });
  const parts = await recordsWith(db, 'pantheonTHeSetItemSntSerialNo', { acColumn }, sql`order by an_no`);
  const items = await recordsWith(db, 'pantheonTHeSetItemSntitem', { acColumn });
  const definitions = types.map((type) => ({
    ...type,
    tHeSetItemSntserialNos: parts
      .filter((part) => part.acColumn === type.acColumn)
      .map(({ gs1Mapping, ...part }) => ({ ...part, gS1Mapping: gs1Mapping, acRequireEnter: null })),
    tHeSetItemSntitems: items.filter((item) => item.acColumn === type.acColumn),
  }));
  return (article: ArticleRow) => ({ acColumnNavigation: definitions.find((type) => type.acColumn === article.acColumn) ?? null });
}
