import type { Article } from '../../articles/article.ts';
import { THeSetItemExtItemSubjByBarcodeParametrizedQuery, THeSetItemPagedQuery } from '../../articles/articles.generated.ts';
import { available } from '../../articles/availability.ts';
import { hasAgreements } from '../../articles/prices.ts';
import { codebookQuery, offlineOrGraphql, typeOnDevice } from '../../codebooks/codebookQuery.ts';
import { type Paying, payingSubject } from '../../customers/customer.ts';
import { isSameCode, otherForms } from '../../scanning/codes/barcode.ts';
import { byItself, unnoticed } from '../../server/handled.ts';
import { findRow, serverRows } from '../../server/rows.ts';
import type { THeSetItemPagedQueryVariables } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { CompanySettings, DocumentType } from '../../session/user.ts';
import { memory } from '../../storage/small/memory.ts';
import { startOfCompanyDay } from '../../text/companyDays.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showSnackBar } from '../../ui/dialogs/messages.tsx';
import { conditions, startValues } from '../../ui/lists/filters.ts';
import { open } from '../../ui/navigation.tsx';
import { withPackageQuantities } from '../arbitraryFields/lineValues.ts';
import { showsTotals } from '../documentTypes.ts';
import { articleCode, type DraftLine, isSameArticle, sourceOf } from '../drafts/draftLine.ts';
import { reservedFor } from '../drafts/reservedGoods.ts';
import { agreedLine, newLineIn } from '../editor/lines/newLine.ts';
import { copiedTermsOf, hasFixedTerms } from '../prices/offeredTerms.ts';
import { articleFilters, typeVariables } from './articleFilters.ts';
import { type KnownLines, knownLine, lineWithCode } from './lineByCode.ts';

export interface CodeSearch {
  type: DocumentType;
  company: CompanySettings | null | undefined;
  /** The warehouse's code. */
  warehouse: string;
  /** The customer of the document. The server is asked for the prices of the one who pays for them. */
  customer?: Paying;
  /** The document: articles that it has already, or takes back, needn't be asked for. */
  draft?: KnownLines;
}

/** Goods that may be coming back: a document that takes only what is in stock can't sell them. */
export class SoldOut extends Error {
  readonly article: Article;

  constructor(article: Article) {
    super(byKey('article_x_is_not_in_stock', article.acName?.trim() || article.acIdent));
    this.article = article;
  }
}

/**
 * The article that a scanned code stands for, active or not; nothing when nobody knows the code. A look-up that fails throws, also when the
 * document takes only what is in stock, and the article is sold out.
 */
export async function articleByCode(code: string, lookUp: CodeSearch): Promise<Article | undefined> {
  const { type } = lookUp;
  const inStock = await articleFor(code, lookUp);
  const article = inStock ?? (isForStockOnly(type) ? await articleFor(code, { ...lookUp, type: withAnyStock(type) }) : undefined);
  if (!article) return;
  // Where other warehouses count too, none of them has it.
  if (!inStock) await checkStock(article, { ...lookUp, type: { ...type, showAllItemsIgnoringWarehouse: false } });
  return withScannedPackage(article, code, type);
}

/**
 * Throws when a document that takes only what is in stock can't have this article: it is sold out, none of it is kept for the document, and the
 * picker doesn't offer it whatever the stock, as it does services.
 */
export async function checkStock(article: Article, { type, warehouse, customer, draft = { items: [] } }: CodeSearch) {
  if (available(article, undefined) > 0 || reservedFor(draft, { article }, warehouse).quantity) return;
  if (knownLine(draft, type, (line) => isSameArticle(line, { article }))) return;
  // Only where the picker can know more is it asked: an article with a short code stands on one of many pages, or on none.
  const isOfferedSet = type.alwaysShowTheseAcSetOfItem?.toLowerCase().includes((article.acSetOfItem ?? '').trim().toLowerCase());
  if (!isOfferedSet && !type.showAllItemsIgnoringWarehouse) throw new SoldOut(article);
  const filters = articleFilters(type, { subject: payingSubject(customer) || undefined, warehouse });
  const variables = { ...typeVariables(type), ...conditions(filters, startValues(filters)), dateNow: startOfCompanyDay() };
  if (!(await findArticle(article, variables, await typeOnDevice(type)))) throw new SoldOut(article);
}

const isForStockOnly = (type: DocumentType) => type.articleSearchShowOnlyInStock || !type.showAllItemsIgnoringWarehouse;

/** Finds articles wherever they lie, and those that are sold out. */
export const withAnyStock = (type: DocumentType): DocumentType => ({
  ...type,
  articleSearchShowOnlyInStock: false,
  showAllItemsIgnoringWarehouse: true,
});

/** The ERP may write the code in another form than the label. Most are found as they were scanned. */
async function articleFor(code: string, lookUp: CodeSearch) {
  const article = await articleWith(code, lookUp);
  if (article) return article;
  const others = [...otherForms(code), withoutQuantity(code, lookUp)].filter(truthy);
  const found = await Promise.all(others.map((other) => articleWith(other, lookUp)));
  return found.find((other) => other);
}

/** The company's own codes can begin with the article and go on with its quantity. */
function withoutQuantity(code: string, { company }: CodeSearch) {
  const length = company?.pantheonAnQtyInCodeLen;
  return length && length > 0 && code.length > length ? code.slice(0, length) : undefined;
}

/** The article with the prices agreed with the payer. Nothing when it isn't offered any more. A look-up that fails throws. */
export async function articleForPayer(wanted: Article, { type, warehouse, customer }: Pick<CodeSearch, 'type' | 'warehouse' | 'customer'>) {
  // It is on the document: nothing that the picker leaves out matters any more.
  const everything = { ignoreWarehouse: true, showOnlyInStock: false, minStock: -1e11 };
  const variables = { ...everything, acWarehouse: warehouse, subject: payingSubject(customer), dateNow: startOfCompanyDay() };
  const [found] = await offlineOrGraphql(type, async (type) => withoutNulls([(await findArticle(wanted, variables, type)) ?? null]));
  return found;
}

async function findArticle(wanted: Article, variables: THeSetItemPagedQueryVariables, type: DocumentType | undefined) {
  const rows = serverRows(THeSetItemPagedQuery, variables, (operation, page) => codebookQuery(operation, page, type, byItself));
  // By its barcode it is found at once. Its code can be part of a hundred barcodes.
  for (const search of [wanted.acCode?.trim(), articleCode({ article: wanted })].filter(truthy)) {
    const article = await findRow(rows, search, (row) => isSameArticle({ article: row }, { article: wanted }));
    if (article) return article;
  }
}

async function articleWith(code: string, lookUp: CodeSearch) {
  const line = lookUp.draft && lineWithCode(lookUp.draft, code, lookUp.type);
  const known = line?.article;
  if (!known) return ask(code, lookUp);
  if (!showsTotals(lookUp.type) || (hasAgreements(known) && !isSoldAnew(line, lookUp))) return known;
  const own = known.tHeSetItemExtItemSubj?.find((entry) => entry && isSameCode(entry.acCode, code));
  // It is on the document: whether any is left in stock doesn't matter any more.
  const anyStock = { ...lookUp, type: withAnyStock(lookUp.type) };
  return (await ask(own?.acCode?.trim() ?? code, anyStock).catch(() => undefined)) ?? known;
}

/** One more piece of copied goods can become a line of its own. What it costs doesn't follow from their price, which stands in place of the article's own. */
const isSoldAnew = (line: DraftLine, { draft = { items: [] }, type }: CodeSearch) =>
  (copiedTermsOf(line)?.isFixed ?? hasFixedTerms(line)) &&
  (!type.appendToItemIfExists || (line.article && sourceOf(newLineIn(draft, line.article, 1, type)))) &&
  !agreedLine(draft, { article: line.article }, 1, type);

async function ask(barcode: string, { type, warehouse, customer }: CodeSearch): Promise<Article | undefined> {
  const { singleTHeSetItemParametrized: article } = await codebookQuery(
    THeSetItemExtItemSubjByBarcodeParametrizedQuery,
    {
      barcode,
      acWarehouse: warehouse,
      subject: payingSubject(customer),
      dateNow: startOfCompanyDay(),
      ignoreWarehouse: type.showAllItemsIgnoringWarehouse,
      showOnlyInStock: type.articleSearchShowOnlyInStock,
    },
    (await lacksArticles(type)) ? undefined : type,
    { ...unnoticed, sharesAnswer: true },
  );
  return article ?? undefined;
}

/** Before the first download the device knows no code at all. The user hears once why it takes longer, and the server is asked. */
async function lacksArticles(type: DocumentType): Promise<boolean> {
  if (!type.recommendToMakeCodebooksOffline || (await typeOnDevice(type))) return false;
  const settings = { label: byKey('settings'), run: () => void open('offlineCodebooks') };
  if (!memory.get('articlesAreMissing')) showSnackBar(byKey('document_type_offline_but_not_ready'), { action: settings, duration: 15_000 });
  memory.set('articlesAreMissing', true);
  return true;
}

/** A carton's own code may say better than the article how many pieces are in it, and a script of the company better still. */
async function withScannedPackage(article: Article, code: string, type: DocumentType): Promise<Article> {
  const scanned = article.tHeSetItemExtItemSubj?.findLast((entry) => entry?.packageQuantity && isSameCode(entry.acCode, code));
  if (!scanned?.packageQuantity) return article;
  if (type.ifBarcodeHasPackageQuantityUseItInsteadOfAnUmtoUm2 && scanned.packageQuantity !== 1)
    return { ...article, anUmtoUm2: scanned.packageQuantity };
  const [known = article] = await withPackageQuantities([article], type);
  if (known === article) return article;
  const entries = known.tHeSetItemExtItemSubj?.map((entry) =>
    entry === scanned ? { ...scanned, packageQuantity: known.anUmtoUm2 } : entry,
  );
  return { ...known, tHeSetItemExtItemSubj: entries ?? null };
}
