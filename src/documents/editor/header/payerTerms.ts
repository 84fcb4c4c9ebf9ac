import type { Article } from '../../../articles/article.ts';
import { withoutAgreements, withPricesOf, withStockOf } from '../../../articles/prices.ts';
import { type Customer, payingSubject, type Warehouse } from '../../../customers/customer.ts';
import { withMovedSerials } from '../../../serialNumbers/serialsInDraft.ts';
import type { DocumentType } from '../../../session/user.ts';
import { isSameText } from '../../../text/strings.ts';
import type { Draft } from '../../drafts/draft.ts';
import { articleCode, type DraftLine, type NewLine } from '../../drafts/draftLine.ts';
import { hasFixedTerms, withOffer } from '../../prices/offeredTerms.ts';
import { termsFor } from '../lines/newLine.ts';

/**
 * The draft for another customer, with the prices that they get as far as the device knows them. Those that were agreed with its new payer are
 * still to be asked for.
 */
export function withCustomerAndTerms(draft: Draft, customer: Customer, type: DocumentType): Draft {
  const { customer: before, items } = draft;
  const isSamePayer = payingSubject(customer) === payingSubject(before);
  // Another branch may have other terms, though the same company pays.
  const isSame = isSamePayer && isSameText(customer.acSubject, before?.acSubject);
  const isMoved = type.functionality === 'TRANSFER' && !isSameText(customer.acSubject, before?.acSubject);
  const priced = (isMoved ? items.map((line) => inAnotherWarehouse(line, type)) : items).map((line) => {
    const article = line.article && (isSamePayer ? line.article : withoutAgreements(line.article));
    return withTerms(line, article, type, customer, before);
  });
  const lacksPayerPrices = draft.lacksPayerPrices || (!isSame && items.length > 0) || undefined;
  return { ...draft, customer, items: priced, lacksPayerPrices };
}

/** The draft for another warehouse. What that has of the articles is still to be asked for. */
export function withWarehouse(draft: Draft, chosen: Warehouse, type: DocumentType): Draft {
  // A new object, so that what is missing is asked for again when the same one is chosen once more.
  const changed = { ...draft, warehouse: { ...chosen } };
  const isSame = chosen.acSubject?.trim() === draft.warehouse?.acSubject?.trim();
  // A transfer takes its goods from the customer.
  if (isSame || type.functionality === 'TRANSFER') return changed;
  const move = <T extends NewLine>(line: T) => inAnotherWarehouse(line, type);
  const moved = { ...changed, items: draft.items.map(move), shadowItems: draft.shadowItems?.map(move) };
  return { ...moved, lacksPayerPrices: unsettledLines(moved).length > 0 || undefined };
}

/** The line without what the last warehouse has of it. */
const inAnotherWarehouse = <T extends NewLine>(line: T, type: DocumentType): T =>
  withMovedSerials({ ...line, article: line.article && { ...line.article, tHeStock: null } }, type);

/**
 * The lines of which something is to be asked for. What was delivered keeps its terms: there, as for lines that are only expected, the stock is enough.
 */
export const unsettledLines = ({ items, shadowItems = [] }: Draft) => [
  ...items.filter((line) => !hasFixedTerms(line) || !line.article?.tHeStock),
  ...shadowItems.filter(({ article }) => !article?.tHeStock),
];

const withStock = (line: DraftLine, news: Article | undefined): DraftLine =>
  line.article && news && !line.article.tHeStock ? { ...line, article: withStockOf(line.article, news) } : line;

/** The draft with the prices and the stock that were asked for, by the code of their article. */
export function withPayerPrices(draft: Draft, found: ReadonlyMap<string | undefined, Article>, type: DocumentType): Draft {
  const priced = draft.items.map((line) => {
    const news = found.get(articleCode(line));
    if (!line.article || !news || hasFixedTerms(line)) return withStock(line, news);
    return withTerms(line, withPricesOf(line.article, news), type, draft.customer);
  });
  return { ...draft, items: priced, shadowItems: draft.shadowItems?.map((line) => withStock(line, found.get(articleCode(line)))) };
}

/** The line on the terms of another customer. Goods that were delivered keep their terms, and so does whatever the user has entered. */
function withTerms<T extends NewLine>(
  line: T,
  article: Article | undefined,
  type: DocumentType,
  customer: Customer | undefined,
  before = customer,
): T {
  if (!article || !line.article || hasFixedTerms(line)) return line;
  const now = termsFor(line, article, customer, type);
  return { ...withOffer(line, now.terms, termsFor(line, line.article, before, type).terms), article: now.article };
}
