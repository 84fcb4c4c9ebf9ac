import type { Article } from '../../../articles/article.ts';
import { customerRebate, shownPrice } from '../../../articles/prices.ts';
import { withoutTaxes } from '../../../articles/taxes.ts';
import type { Customer } from '../../../customers/customer.ts';
import type { DocumentType } from '../../../session/user.ts';
import { emptyLine, type NewLine } from '../../drafts/draftLine.ts';

/** A line as it begins, whether the article was scanned or tapped: both cost the same. */
export function newLine(article: Article, quantity: number, customer: Customer | undefined, type: DocumentType): NewLine {
  // A line's price has no taxes, the price on the shelf does. Elsewhere the article's own price holds until somebody enters another.
  const price = type.isRetail ? withoutTaxes(shownPrice(article, customer, type), article) : 0;
  return { article, entered: { ...emptyLine(article), quantity, price, rebate1: customerRebate(article, customer) } };
}
