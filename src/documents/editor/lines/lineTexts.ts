import { shownPrice } from '../../../articles/prices.ts';
import { exciseRates, withoutTaxes, withTaxes } from '../../../articles/taxes.ts';
import type { DocumentType } from '../../../session/user.ts';
import { formatNumber, fromNumber } from '../../../text/format.ts';
import { firstNonZero, roundToCents, sum } from '../../../text/round.ts';
import { byKey } from '../../../text/texts.ts';
import { toNumber } from '../../../text/typed.ts';
import { validate } from '../../../text/validator.ts';
import type { Draft } from '../../drafts/draft.ts';
import { articleCode, type EnteredLine } from '../../drafts/draftLine.ts';
import { linesWithSameArticle, quantityOf } from '../../drafts/lines.ts';
import { shadowsByArticle } from '../../drafts/shadowLines.ts';
import type { EditedLine } from './linePage.ts';
import { newLine } from './newLine.ts';

/** What stands in the fields of a line while it is entered. */
export interface LineTexts {
  quantity: string;
  /** How many packages that is. */
  packages: string;
  price: string;
  rebate1: string;
  rebate2: string;
  rebate3: string;
  note: string;
}

type Settings = Pick<DocumentType, 'isRetail' | 'quantityDecimalPlaces' | 'adminForceAcPriceRate' | 'adminDefaultAcPriceRate'>;

/** How many pieces a package has; 0 for what isn't sold in packages. */
export function packageSize({ article }: EditedLine): number {
  const size = article?.anUmtoUm2 ?? 0;
  return size === 1 ? 0 : size;
}

const typedQuantity = (quantity: number, { quantityDecimalPlaces }: Pick<Settings, 'quantityDecimalPlaces'>) =>
  fromNumber(quantity, quantityDecimalPlaces);

/** How much of the article the source documents expect, and how much of it other lines have already. */
export function expectation(draft: Draft, line: EditedLine) {
  const expected = quantityOf(shadowsByArticle(draft).get(articleCode(line)) ?? []);
  const entered = quantityOf(linesWithSameArticle(draft, line));
  return { expected, entered, left: sum([expected, -entered]) };
}

/** With what a line begins when nobody has said how much of it there is. */
export function startQuantity(line: EditedLine, draft: Draft, type: DocumentType): number {
  const left = type.transferLeftOverQuantityAfterShadowCopyIntoQuantityField ? Math.max(0, expectation(draft, line).left) : 0;
  return firstNonZero(line.entered.quantity, left, type.defaultQuantity);
}

export function lineTexts(line: EditedLine, { customer }: Pick<Draft, 'customer'>, type: Settings): LineTexts {
  const { entered } = line;
  return {
    quantity: typedQuantity(entered.quantity, type),
    packages: fromNumber(entered.packQuantity, 2),
    price: priceText(line, customer, type),
    rebate1: fromNumber(entered.rebate1, 2),
    rebate2: fromNumber(entered.rebate2, 2),
    rebate3: fromNumber(entered.rebate3, 2),
    note: entered.note ?? '',
  };
}

/** Consumers see prices with taxes. A line's own price has none; the price on the shelf has them already. */
function priceText({ article, entered: { price } }: EditedLine, customer: Draft['customer'], type: Settings): string {
  const own = type.isRetail ? price && withTaxes(price, article) : price;
  return fromNumber(firstNonZero(own, article && shownPrice(article, customer, type)), 2);
}

/**
 * Another article in place of the old one. What was agreed for the line stays, but for a new line's first rebate; the old article's own price
 * goes with it.
 */
export function withArticle(
  { number, article: old, entered }: EditedLine,
  article: NonNullable<EditedLine['article']>,
  quantity: number,
  customer: Draft['customer'],
  type: DocumentType,
): EditedLine {
  const own = newLine(article, quantity, customer, type).entered;
  const isOwnPrice = old && entered.price === newLine(old, 0, customer, type).entered.price;
  return {
    number,
    article,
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

/** The fields after the user has typed. Where quantity and packages are kept in step, the one that he types in fills the other. */
export function withTyped(
  texts: LineTexts,
  typed: Partial<LineTexts>,
  size: number,
  { quantityDecimalPlaces }: Pick<Settings, 'quantityDecimalPlaces'>,
): LineTexts {
  const changed = { ...texts, ...typed };
  if (!size) return changed;
  const quantity = typed.quantity === undefined ? undefined : toNumber(typed.quantity);
  if (quantity !== undefined) return { ...changed, packages: asTyped(quantity / size, 2) };
  const packages = typed.packages === undefined ? undefined : toNumber(typed.packages);
  return packages === undefined ? changed : { ...changed, quantity: asTyped(packages * size, quantityDecimalPlaces) };
}

const asTyped = (value: number, decimalDigits: number | null) => formatNumber(value, { decimalDigits, withoutThousands: true });

/** More or less of the line's article, by a button or a scan. */
export const moreOf = (texts: LineTexts, more: number, { quantityDecimalPlaces }: Pick<Settings, 'quantityDecimalPlaces'>): string =>
  asTyped(sum([toNumber(texts.quantity) ?? 0, more]), quantityDecimalPlaces);

/** What is wrong with a price that was typed. If no cent were left of it, it would stand for the article's own; in shops the deposit is in it. */
export function priceProblem(text: string, { article }: EditedLine, { isRetail }: Pick<Settings, 'isRetail'>): string | undefined {
  const problem = validate({ number: 'decimal', positive: true }, text);
  const least = sum([0.01, isRetail ? exciseRates(article).perUnit : 0]);
  const price = toNumber(text);
  return problem ?? (price !== undefined && roundToCents(price) < least ? byKey('enter_at_least_x', formatNumber(least)) : undefined);
}

/** The line as the fields say. What nobody changed stays as it was, with all its decimals. */
export function lineOf(line: EditedLine, texts: LineTexts, before: LineTexts, type: Settings): EnteredLine {
  const { article, entered } = line;
  const number = (field: keyof LineTexts, old: number) => (texts[field] === before[field] ? old : (toNumber(texts[field]) ?? 0));
  const typedPrice = texts.price === before.price ? undefined : toNumber(texts.price);
  const price = typedPrice && type.isRetail ? withoutTaxes(typedPrice, article) : typedPrice;
  return {
    ...entered,
    quantity: toNumber(texts.quantity) ?? entered.quantity,
    packQuantity: toNumber(texts.packages) ?? entered.packQuantity,
    price: price === undefined ? entered.price : type.isRetail ? price : roundToCents(price),
    rebate1: number('rebate1', entered.rebate1),
    rebate2: number('rebate2', entered.rebate2),
    rebate3: number('rebate3', entered.rebate3),
    note: texts.note,
  };
}
