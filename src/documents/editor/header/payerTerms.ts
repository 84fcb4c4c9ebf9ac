import type { Article } from '../../../articles/article.ts';
import { withoutAgreements, withPricesOf } from '../../../articles/prices.ts';
import { type Customer, payingSubject } from '../../../customers/customer.ts';
import type { DocumentType } from '../../../session/user.ts';
import type { Draft } from '../../drafts/draft.ts';
import { articleCode, type NewLine } from '../../drafts/draftLine.ts';
import { hasFixedTerms, withOffer } from '../../prices/offeredTerms.ts';
import { newLine } from '../lines/newLine.ts';

/**
 * The draft for another customer, with the prices that they get as far as the device knows them. Those that were agreed with its new payer are
 * still to be asked for.
 */
export function withCustomerAndTerms(draft: Draft, customer: Customer, type: DocumentType): Draft {
  const { customer: before, items } = draft;
  const isSamePayer = payingSubject(customer) === payingSubject(before);
  const priced = items.map((line) => {
    const article = line.article && (isSamePayer ? line.article : withoutAgreements(line.article));
    return withTerms(line, article, type, customer, before);
  });
  const lacksPayerPrices = draft.lacksPayerPrices || (!isSamePayer && items.length > 0) || undefined;
  return { ...draft, customer, items: priced, lacksPayerPrices };
}

/** The draft with the prices that were asked for, by the code of their article. */
export function withPayerPrices(draft: Draft, found: ReadonlyMap<string | undefined, Article>, type: DocumentType): Draft {
  const priced = draft.items.map((line) => {
    const prices = found.get(articleCode(line));
    return line.article && prices ? withTerms(line, withPricesOf(line.article, prices), type, draft.customer) : line;
  });
  return { ...draft, items: priced };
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
  const [last, now] = [newLine(line.article, 0, before, type).entered, newLine(article, 0, customer, type).entered];
  return { ...withOffer(line, now, last), article };
}
