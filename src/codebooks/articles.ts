import { type RawBuilder, sql } from 'kysely';
import { otherForms } from '../scanning/codes/barcode.ts';
import type {
  THeSetItemPagedQuery as ArticlePage,
  THeSetItemPagedQueryVariables as ArticleVariables,
  THeSetItemExtItemSubjByBarcodeParametrizedQuery as ArticleWithCode,
  THeSetItemCategPagedQuery as CategoryPage,
  THeSetItemCategPagedQueryVariables as CategoryVariables,
  THeSetItemExtItemSubjByBarcodeParametrizedQueryVariables as CodeVariables,
  THeStockSerialNosPagedParametrizedQuery as SerialPage,
  THeStockSerialNosPagedParametrizedQueryVariables as SerialVariables,
} from '../server/types.generated.ts';
import type { DocumentType } from '../session/user.ts';
import type { Db } from '../storage/queries.ts';
import { withoutDiacritics } from '../storage/tables/definitions.ts';
import { codesIn, removeDiacritics } from '../text/strings.ts';
import { articleRecords, isValidAt } from './articleRecords.ts';
import { byIndex, contains, offsetOf, pageLength, pageOf, serverRecord } from './records.ts';

/** Articles by a part of their code or name, or by their barcode, as far as a document of this type can have them, in the order of their names. */
export async function articlePage(db: Db, variables: ArticleVariables, type: DocumentType): Promise<ArticlePage> {
  const named = contains(removeDiacritics(variables.search ?? ''), ['article.acNameSanitized', 'article.acIdentSanitized']);
  // A scanner can write into the search field too.
  const scanned = await withCode(db, variables.search ?? '');
  const conditions = [
    scanned ? sql<boolean>`(${named} or article.ac_ident = ${scanned.acIdent})` : named,
    ...inClass(variables),
    ...inFields(variables, type),
    ...offered(variables),
    ...underContract(variables),
  ];
  const articles = await db
    .selectFrom(byIndex('pantheonTHeSetItem', 'article', 'articleSearch'))
    .selectAll('article')
    .where('article.acActive', '=', 'T')
    .where('article.acIdent', '<>', '')
    .where(({ and }) => and(conditions))
    .orderBy(sql`ac_name_sanitized collate nocase`)
    .orderBy('article.acIdentSanitized')
    .limit(pageLength(variables))
    .offset(offsetOf(variables))
    .execute();
  return { tHeSetItemPagedParametrizedDto: pageOf(await articleRecords(db, articles, variables), variables) };
}

type Condition = RawBuilder<boolean>;

const inClass = (variables: Pick<ArticleVariables, 'acClassif' | 'acSetOfItem'>): Condition[] =>
  (['acClassif', 'acSetOfItem'] as const).flatMap((column) => {
    const value = variables[column]?.trim();
    return value ? sql<boolean>`${sql.ref(`article.${column}`)} = ${value}` : [];
  });

/** A document type can want something of an article's ten free texts and ten free numbers. */
const inFields = ({ acFieldsAContains }: ArticleVariables, type: DocumentType): Condition[] =>
  (['A', 'B', 'C', 'D', 'E', 'F', 'G', 'H', 'I', 'J'] as const).flatMap((letter) => {
    const text = (letter === 'A' ? acFieldsAContains : type[`articleSearchShowOnlyWhereAcFields${letter}Is`])?.trim();
    const number = type[`articleSearchShowOnlyWhereAnFieldn${letter}Is`];
    const own = letter.toLowerCase();
    const textColumn = sql.ref(letter === 'A' ? 'article.acFieldsA' : `article.acFieldS${own}`);
    return [
      text ? sql<boolean>`instr(${textColumn}, ${text}) > 0` : [],
      number == null ? [] : sql<boolean>`${sql.ref(`article.anFieldN${own}`)} = ${number}`,
    ].flat();
  });

/** What the document type offers: some classes only, and some sets, such as services, whatever lies in the warehouse. */
function offered(variables: ArticleVariables): Condition[] {
  const classes = codesIn(variables.articleSearchShowOnlyWhereAcClassifIsIn, /[,;]/);
  const always = codesIn(variables.alwaysShowTheseAcSetOfItem, /[,;]/);
  const isAlwaysShown = always.length ? sql`article.ac_set_of_item in (${sql.join(always)})` : sql`false`;
  return [
    ...(classes.length ? [sql<boolean>`article.ac_classif in (${sql.join(classes)})`] : []),
    ...inStock(variables).map((condition) => sql<boolean>`(${condition} or ${isAlwaysShown})`),
  ];
}

/** Only articles whose price was agreed with this customer, by themselves or with their class. */
function underContract({ onlyWithCustomerContractPrices: customer, dateNow }: ArticleVariables): Condition[] {
  if (!customer?.trim()) return [];
  const agreed = sql`ac_subject = ${customer.trim()} and ${isValidAt(dateNow)}`;
  return [
    sql`(article.ac_ident in (select ac_ident from pantheon_t_he_set_subj_price_item where ${agreed})
      or exists (select 1 from pantheon_t_he_set_subj_price_categ as price
        where ${agreed} and price.ac_classif in (article.ac_classif, article.ac_classif2)))`,
  ];
}

/** An article belongs to a warehouse as soon as it has a row of stock there, even an empty one. */
function inStock({ acWarehouse, ignoreWarehouse, showOnlyInStock }: ArticleVariables): Condition[] {
  if (ignoreWarehouse && !showOnlyInStock) return [];
  const here = acWarehouse && !ignoreWarehouse ? sql`and ac_warehouse = ${acWarehouse.trim()}` : sql``;
  const free = showOnlyInStock ? sql`and an_stock > coalesce(an_reserved, 0)` : sql``;
  return [sql`exists (select 1 from pantheon_t_he_stock where ac_ident = article.ac_ident ${here} ${free})`];
}

/** The article that a scanned code stands for. */
export async function articleWithCode(db: Db, { barcode, ...terms }: CodeVariables): Promise<ArticleWithCode> {
  const found = await withCode(db, barcode);
  const [article] = found ? await articleRecords(db, [found], terms) : [];
  return { singleTHeSetItemParametrized: article ?? null };
}

/** The article with this code, before one with another form of it. Codes of packages and of suppliers go before the article's own. */
async function withCode(db: Db, text: string) {
  const code = text.trim().toUpperCase();
  if (!code) return;
  const sold = db.selectFrom('pantheonTHeSetItem as article').selectAll('article').where('article.acActive', '=', 'T').limit(1);
  const byPackage = sold.innerJoin('pantheonTHeSetItemExtItemSubj as code', 'code.acIdent', 'article.acIdent');
  for (const forms of [[code], otherForms(code)]) {
    const isCode = (column: string) => sql<boolean>`upper(${sql.ref(column)}) in (${sql.join(forms)})`;
    const found =
      (await byPackage.where(isCode('code.acCode')).executeTakeFirst()) ?? (await sold.where(isCode('article.acCode')).executeTakeFirst());
    if (found) return found;
  }
}

/** The categories of which there are articles. */
export async function categoryPage(db: Db, variables: CategoryVariables): Promise<CategoryPage> {
  const fields = variables.acFieldsAContains.trim();
  const sold = db
    .selectFrom('pantheonTHeSetItem as article')
    .select('article.acClassif')
    .where('article.acActive', '=', 'T')
    .where(({ and }) => and(inClass({ acSetOfItem: variables.acSetOfItem })))
    .where(({ and }) => and(fields ? [sql<boolean>`instr(article.ac_fields_a, ${fields}) > 0`] : []));
  const categories = await db
    .selectFrom('pantheonTHeSetItemCateg')
    .select(['acClassif', 'acName'])
    .where('acClassif', 'in', sold)
    .where(contains(removeDiacritics(variables.search ?? ''), ['acClassif', sql.raw(withoutDiacritics('ac_name'))]))
    .orderBy('acClassif')
    .limit(pageLength(variables))
    .offset(offsetOf(variables))
    .execute();
  const records = categories.map((category) => ({ ...category, tHeSetItemAcClassifNavigations: [] }));
  return { tHeSetItemCategPagedParametrized: pageOf(records, variables) };
}

/** The serial numbers that a warehouse has of an article. */
export async function serialPage(db: Db, variables: SerialVariables): Promise<SerialPage> {
  const { acIdent, acWarehouse, search, usedSerials } = variables;
  const used = [usedSerials ?? []].flat().flatMap((serial) => serial?.trim() || []);
  const serials = await db
    .selectFrom('pantheonTHeStockSerialNo')
    .selectAll()
    .where('acWarehouse', '=', acWarehouse?.trim() ?? '')
    .where('acIdent', '=', acIdent?.trim() ?? '')
    .where(contains(search, ['acSerialNo']))
    .where('acSerialNo', 'not in', used)
    .orderBy('acSerialNo')
    .orderBy('adDateDue')
    .limit(pageLength(variables))
    .offset(offsetOf(variables))
    .execute();
  const records = serials.map((serial) => serverRecord('pantheonTHeStockSerialNo', serial));
  return { tHeStockSerialNosPagedParametrized: pageOf(records, variables) };
}
