import type { Article } from '../../articles/article.ts';
import { THeSetItemPagedQuery } from '../../articles/articles.generated.ts';
import { available, reserved } from '../../articles/availability.ts';
import { agreedTerms, type Buyer, shownPrice } from '../../articles/prices.ts';
import { codebookRows } from '../../codebooks/codebookQuery.ts';
import type { Rows } from '../../server/rows.ts';
import type { THeSetItemPagedQueryVariables } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { type Company, fieldsAt, fieldTexts } from '../arbitraryFields/fields.ts';
import type { OwnGoods } from '../drafts/reservedGoods.ts';

/** An article as it is offered for a document. */
export interface ListedArticle {
  article: Article;
  price: number;
  /** The price was agreed with the customer, or with their payer. */
  isAgreed: boolean;
  /** The texts of the company's own fields for it. */
  fields: { label: string | null; text: string }[];
}

/** The customer whose prices are shown, also when only their code is known. */
export const buyerOf = ({ customer, subject }: { customer?: Buyer; subject?: string }): Buyer | undefined =>
  subject ? { acSubject: subject, acPayer: null, acPayerNavigation: null, acPriceRate: null, anRebate: 0 } : customer;

/** The articles that are found, with what they cost this customer. */
export function listedArticles(
  variables: THeSetItemPagedQueryVariables,
  type: DocumentType,
  buyer: Buyer | undefined,
  company: Company,
): Rows<ListedArticle> {
  const ownFields = fieldsAt(type, 'ARTICLE_PICKER_ITEM_LIST_ITEM_AFTER_PRICE');
  const listed = ({ key: [operation, asked, ...place], load, elsewhere }: Rows<Article>): Rows<ListedArticle> => ({
    key: [operation, asked, buyer?.acSubject, ...place],
    elsewhere: elsewhere && { ...elsewhere, rows: listed(elsewhere.rows) },
    async load(page) {
      const { rows: articles, end } = await load(page);
      const prices = articles.map((article) => shownPrice(article, buyer, type));
      const records = articles.map((article, index) => ({ item: [null, article], itemPrice: prices[index] }));
      const texts = await Promise.all(ownFields.map((field) => fieldTexts(field, records, company, '- ')));
      return {
        end,
        rows: articles.map((article, index) => ({
          article,
          price: prices[index] ?? 0,
          isAgreed: agreedTerms(article, buyer) !== undefined,
          fields: ownFields.map(({ name }, field) => ({ label: name, text: texts[field]?.[index] ?? '' })),
        })),
      };
    },
  });
  return listed(codebookRows(THeSetItemPagedQuery, variables, type));
}

export interface StockFigure {
  available: number;
  reserved: number;
  unit: string | null;
}

/** The stock of an article in pieces and, where it has packages, in packages too. The unit that is entered first stands first. `own` is there for us. */
export function stockFigures(
  article: Pick<Article, 'tHeStock' | 'anUmtoUm2' | 'acUm' | 'acUm2'>,
  type: Pick<DocumentType, 'functionality' | 'prioritisePackageQuantityEntryField'>,
  own: OwnGoods = { quantity: 0, reserved: 0 },
): StockFigure[] {
  const pieces = { available: available(article, type, own.quantity), reserved: reserved(article, own.reserved), unit: article.acUm };
  const { anUmtoUm2: size } = article;
  if (!size || size === 1) return [pieces];
  const packages = { available: pieces.available / size, reserved: pieces.reserved / size, unit: article.acUm2 };
  return type.prioritisePackageQuantityEntryField ? [packages, pieces] : [pieces, packages];
}

/** Some documents warn of articles that are out of stock, others of those that aren't. */
export const isStockAlarming = (quantity: number, { adminEmphasizeInStock }: Pick<DocumentType, 'adminEmphasizeInStock'>) =>
  adminEmphasizeInStock ? quantity >= 0.001 : quantity <= 0.001;

/** The article's own texts that are exactly what was searched for. */
export function exactMatches(
  { acIdent, acName, tHeSetItemExtItemSubj: codes }: Pick<Article, 'acIdent' | 'acName' | 'tHeSetItemExtItemSubj'>,
  search: string,
): ('code' | 'name' | 'barcode')[] {
  const isExact = (text: string | null | undefined) => !!text?.trim() && text.trim().toLowerCase() === search.toLowerCase();
  const matches = { code: isExact(acIdent), name: isExact(acName), barcode: codes?.some((entry) => isExact(entry?.acCode)) };
  return (['code', 'name', 'barcode'] as const).filter((way) => matches[way]);
}
