import type { Article } from '../../../articles/article.ts';
import { customerRebate, ownPrice } from '../../../articles/prices.ts';
import type { Customer } from '../../../customers/customer.ts';
import type { DocumentType } from '../../../session/user.ts';
import { withFixedPrice } from '../../copying/copiedLines.ts';
import type { Draft } from '../../drafts/draft.ts';
import { type EditedLine, emptyLine, type NewLine } from '../../drafts/draftLine.ts';
import { beginExpected, isExpected } from '../../drafts/expectedLines.ts';
import { asReturn, beginReturn, comesBack } from '../../drafts/returnedLines.ts';
import { hasFixedTerms, withFixedTerms } from '../../prices/offeredTerms.ts';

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
  line: Partial<EditedLine>,
  quantity: number,
  type: DocumentType,
): NewLine | undefined => beginReturn(draft, line, quantity) ?? beginExpected(draft, line, quantity, type);

/**
 * Another article in place of the old one. What was agreed for the line stays, but for a new line's first rebate; the old article's own price
 * goes with it, as does a deduction. In place of an expected article everything stays: whoever ordered that one gets this one for it. Where goods come
 * back or are expected themselves, nothing does: they cost what was agreed for them, or what they cost.
 */
export function withArticle(
  line: EditedLine,
  article: Article,
  quantity: number,
  draft: Pick<Draft, 'items' | 'returnable' | 'shadowItems' | 'negateValues' | 'customer'>,
  type: DocumentType,
): EditedLine {
  const { number, article: old, entered } = line;
  const { customer } = draft;
  const begun = newLine(article, quantity, customer, type);
  const agreed = agreedLine(draft, { ...line, article }, quantity, type);
  if (agreed || quantity < 0 || comesBack(draft, line)) return { number, ...(agreed ?? begun) };
  const { entered: own, extra } = begun;
  const kept = { ...entered, quantity, packQuantity: 0, pantheonAcIdent: own.pantheonAcIdent };
  if (isExpected(draft, line)) {
    const substitute = { number, article, extra, entered: kept };
    return hasFixedTerms(line) ? withFixedTerms({ ...substitute, article: withFixedPrice(article, entered.price) }) : substitute;
  }
  const isOwnPrice = old && (entered.price < 0 || entered.price === newLine(old, 0, customer, type).entered.price);
  const price = isOwnPrice ? own.price : entered.price;
  return { number, article, extra, entered: { ...kept, price, rebate1: number === undefined ? own.rebate1 : entered.rebate1 } };
}
