import type { Article } from '../../../articles/article.ts';
import { customerRebate, ownPrice } from '../../../articles/prices.ts';
import type { Customer } from '../../../customers/customer.ts';
import type { DocumentType } from '../../../session/user.ts';
import type { Draft } from '../../drafts/draft.ts';
import { type EditedLine, emptyLine, type NewLine } from '../../drafts/draftLine.ts';
import { beginExpected } from '../../drafts/expectedLines.ts';
import { asReturn, beginReturn } from '../../drafts/returnedLines.ts';

/** A line as it begins, whether the article was scanned or tapped: both cost the same. */
export function newLine(article: Article, quantity: number, customer: Customer | undefined, type: DocumentType): NewLine {
  // In a shop it is what the shelf said. Elsewhere the article's own price holds until somebody enters another.
  const price = type.isRetail ? ownPrice(article, customer, type) : 0;
  const line = { article, entered: { ...emptyLine(article), quantity, price, rebate1: customerRebate(article, customer) } };
  return quantity < 0 ? asReturn(line) : line;
}

/** A line of goods that come back or are expected: it costs what was agreed for them. Nothing for any other goods. */
export const agreedLine = (
  draft: Pick<Draft, 'items' | 'returnable' | 'shadowItems' | 'negateValues'>,
  line: Pick<EditedLine, 'article' | 'number'>,
  quantity: number,
  type: DocumentType,
): NewLine | undefined => beginReturn(draft, line, quantity) ?? beginExpected(draft, line, quantity, type);

/**
 * Another article in place of the old one. What was agreed for the line stays, but for a new line's first rebate; the old article's own price
 * goes with it, as does a deduction. Where goods come back or are expected, nothing stays: what goes in their place costs what it costs, and comes
 * from no line of the other document, or from its own.
 */
export function withArticle(
  { number, article: old, entered }: EditedLine,
  article: Article,
  quantity: number,
  draft: Pick<Draft, 'items' | 'returnable' | 'shadowItems' | 'negateValues' | 'customer'>,
  type: DocumentType,
): EditedLine {
  const { customer } = draft;
  const begun = newLine(article, quantity, customer, type);
  const agreed = agreedLine(draft, { article, number }, quantity, type);
  if (agreed || agreedLine(draft, { article: old, number }, quantity, type)) return { number, ...(agreed ?? begun) };
  const { entered: own, extra } = begun;
  const isOwnPrice = old && (entered.price < 0 || entered.price === newLine(old, 0, customer, type).entered.price);
  return {
    number,
    article,
    extra,
    entered: {
      ...entered,
      quantity,
      packQuantity: 0,
      price: isOwnPrice ? own.price : entered.price,
      rebate1: number === undefined ? own.rebate1 : entered.rebate1,
      pantheonAcIdent: own.pantheonAcIdent,
    },
  };
}
