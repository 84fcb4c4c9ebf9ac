import { type PriceSettings, shownPrice } from '../../../articles/prices.ts';
import { exciseRates, withoutTaxes, withTaxes } from '../../../articles/taxes.ts';
import type { DocumentType } from '../../../session/user.ts';
import { formatNumber, fromNumber } from '../../../text/format.ts';
import { firstNonZero, roundToCents, sum } from '../../../text/round.ts';
import { byKey } from '../../../text/texts.ts';
import { toNumber } from '../../../text/typed.ts';
import { validate } from '../../../text/validator.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { EditedLine } from '../../drafts/draftLine.ts';

/** Consumers see prices with taxes. A line's own price has none; the price on the shelf has them already. */
export function priceText({ article, entered: { price } }: EditedLine, customer: Draft['customer'], type: PriceSettings): string {
  const own = type.isRetail ? price && withTaxes(price, article) : price;
  return fromNumber(firstNonZero(own, article && shownPrice(article, customer, type)), 2);
}

/** The line's price from the typed text. A price for consumers has taxes in it: they are taken off here, and nowhere else. */
export function typedPrice(text: string, { article, entered }: EditedLine, { isRetail }: Pick<DocumentType, 'isRetail'>): number {
  const price = toNumber(text);
  if (price === undefined) return entered.price;
  return isRetail ? price && withoutTaxes(price, article) : roundToCents(price);
}

/** The fault of a typed price, if it has one. If no cent were left of it, it would stand for the article's own; in shops the deposit is in it. */
export function priceProblem(
  text: string,
  { article }: Pick<EditedLine, 'article'>,
  { isRetail }: Pick<DocumentType, 'isRetail'>,
): string | undefined {
  const problem = validate({ number: 'decimal', positive: true }, text);
  const least = sum([0.01, isRetail ? exciseRates(article).perUnit : 0]);
  const price = toNumber(text);
  return problem ?? (price !== undefined && roundToCents(price) < least ? byKey('enter_at_least_x', formatNumber(least)) : undefined);
}
