import { type Customer, hasPayer, payingSubject } from '../customers/customer.ts';
import type { DocumentType } from '../session/user.ts';
import { firstNonZero } from '../text/round.ts';
import { truthy } from '../text/strings.ts';
import type { Article } from './article.ts';
import { type Taxed, withoutTaxes, withTaxes } from './taxes.ts';

export type PriceSettings = Pick<DocumentType, 'isRetail' | 'adminForceAcPriceRate' | 'adminDefaultAcPriceRate'>;

type Prices = Pick<Article, 'anRtPrice' | 'anWsprice' | 'anWsprice2' | 'anSalePrice'>;
/** Only asked for where a new line is priced. */
type Agreed = Pick<
  Article,
  'tHeSetSubjPriceItem' | 'tHeSetItemPriceForWrh' | 'pHE_SearchContrctPriceAcClassif' | 'pHE_SearchContrctPriceAcClassif2'
>;
type Priced = Prices & Partial<Agreed>;

type Terms = Pick<Customer, 'acPriceRate' | 'anRebate'>;
export type Buyer = Terms & Pick<Customer, 'acSubject' | 'acPayer'> & { acPayerNavigation: Terms | null };

/** The price of one unit for a customer, before rebates and taxes; 0 when nobody set one. */
export function netPrice(article: Priced, customer: Buyer | undefined, type: PriceSettings | undefined): number {
  const rate = type?.adminForceAcPriceRate?.trim() || priceRate(customer);
  const defaultRate = type?.adminDefaultAcPriceRate;
  return firstNonZero(
    agreedTerms(article, customer)?.anPrice,
    article.tHeSetItemPriceForWrh?.[0]?.anRtprice,
    priceAtRate(article, rate ?? defaultRate),
    article.pHE_SearchContrctPriceAcClassif?.nRetCena,
    article.pHE_SearchContrctPriceAcClassif2?.nRetCena,
    // A rate that was left blank still lets the contract price go first.
    truthy(rate) ? 0 : priceAtRate(article, defaultRate),
  );
}

/** The price, without taxes, of a line for which nobody entered one. In shops it is the price on the shelf without its taxes. */
export function ownPrice(article: Priced & Taxed, customer: Buyer | undefined, type: PriceSettings | undefined): number {
  const onShelf = type?.isRetail && shelfPrice(article, customer);
  return onShelf ? Math.max(0, withoutTaxes(onShelf, article)) : netPrice(article, customer, type);
}

/** The price that people see: where the document type sells to consumers, with taxes. */
export function shownPrice(article: Priced & Taxed, customer: Buyer | undefined, type: PriceSettings | undefined): number {
  const onShelf = type?.isRetail && shelfPrice(article, customer);
  if (onShelf) return onShelf;
  const net = netPrice(article, customer, type);
  return type?.isRetail && net ? withTaxes(net, article) : net;
}

/** Taxes included; what was agreed with the customer goes first. */
const shelfPrice = (article: Priced, customer: Buyer | undefined) =>
  firstNonZero(agreedTerms(article, customer)?.anSalePrice, article.tHeSetItemPriceForWrh?.[0]?.anSalePrice, article.anSalePrice);

/** The rebate in percent with which a new line starts. What was agreed for a class of articles goes before the customer's general one. */
export const customerRebate = (article: Partial<Agreed>, customer: Buyer | undefined): number =>
  firstNonZero(
    article.pHE_SearchContrctPriceAcClassif?.nRetRabat,
    article.pHE_SearchContrctPriceAcClassif2?.nRetRabat,
    customer?.acPayerNavigation?.anRebate,
    customer?.anRebate,
    agreedTerms(article, customer)?.anRebate,
  );

/**
 * The terms that were agreed for the article with the payer, else with the customer. An article that was asked for without a customer, or for
 * another one, brings terms of others.
 */
export function agreedTerms({ tHeSetSubjPriceItem: terms }: Partial<Agreed>, customer: Buyer | undefined) {
  const agreedWith = (code: string | null | undefined) =>
    truthy(code) ? terms?.find((row) => row?.acSubject?.trim() === code.trim()) : undefined;
  return agreedWith(payingSubject(customer)) ?? agreedWith(customer?.acSubject);
}

/** The article without agreed prices, for when the payer changes: they were agreed with the last one. */
export const withoutAgreements = (article: Article): Article => ({
  ...article,
  tHeSetSubjPriceItem: null,
  pHE_SearchContrctPriceAcClassif: null,
  pHE_SearchContrctPriceAcClassif2: null,
});

/** An article of another document says nothing of what was agreed with this one's payer. */
export const hasAgreements = ({ tHeSetSubjPriceItem }: Partial<Agreed>) => !!tHeSetSubjPriceItem;

/** The article with the stock of a record that was asked for another warehouse. */
export const withStockOf = (article: Article, { tHeStock, tHeStockSerialNos }: Article): Article => ({
  ...article,
  tHeStock,
  tHeStockSerialNos,
});

/**
 * The article with prices and stock of a record that was asked for another customer. The rest of it stays: a scanned carton knows its own
 * quantity, and a line that was copied its own name.
 */
export const withPricesOf = (article: Article, priced: Article): Article => ({
  ...withStockOf(article, priced),
  anRtPrice: priced.anRtPrice,
  anWsprice: priced.anWsprice,
  anWsprice2: priced.anWsprice2,
  anSalePrice: priced.anSalePrice,
  tHeSetSubjPriceItem: priced.tHeSetSubjPriceItem,
  tHeSetItemPriceForWrh: priced.tHeSetItemPriceForWrh,
  pHE_SearchContrctPriceAcClassif: priced.pHE_SearchContrctPriceAcClassif,
  pHE_SearchContrctPriceAcClassif2: priced.pHE_SearchContrctPriceAcClassif2,
});

/** Which of the article's three prices counts is agreed with the payer. */
const priceRate = (customer: Buyer | undefined) => (hasPayer(customer) ? customer?.acPayerNavigation : customer)?.acPriceRate;

function priceAtRate(article: Prices, rate: string | null | undefined) {
  if (rate === '1') return article.anRtPrice;
  if (rate === '2') return article.anWsprice;
  if (rate === '3') return article.anWsprice2;
}
