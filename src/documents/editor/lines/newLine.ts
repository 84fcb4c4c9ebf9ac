import type { Article } from '../../../articles/article.ts';
import { customerRebate, ownPrice } from '../../../articles/prices.ts';
import type { Customer } from '../../../customers/customer.ts';
import type { DocumentType } from '../../../session/user.ts';
import { emptyLine, type NewLine } from '../../drafts/draftLine.ts';

/** A line as it begins, whether the article was scanned or tapped: both cost the same. */
export function newLine(article: Article, quantity: number, customer: Customer | undefined, type: DocumentType): NewLine {
  // In a shop it is what the shelf said. Elsewhere the article's own price holds until somebody enters another.
  const price = type.isRetail ? ownPrice(article, customer, type) : 0;
  return { article, entered: { ...emptyLine(article), quantity, price, rebate1: customerRebate(article, customer) } };
}
