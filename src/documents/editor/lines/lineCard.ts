import { available } from '../../../articles/availability.ts';
import type { Customer } from '../../../customers/customer.ts';
import type { DocumentType } from '../../../session/user.ts';
import { formatNumber } from '../../../text/format.ts';
import { suffix } from '../../../text/strings.ts';
import { byKey } from '../../../text/texts.ts';
import { toNumber } from '../../../text/typed.ts';
import { type ArbitraryField, type FieldPlace, fieldsAt } from '../../arbitraryFields/fields.ts';
import type { DraftLine } from '../../drafts/draftLine.ts';
import { quantityOf } from '../../drafts/lines.ts';
import { isActiveArticle, linkableShadows } from '../../drafts/shadowLines.ts';
import { cardAmounts } from '../../prices/cardAmounts.ts';
import { rebateWords } from '../../prices/rebateWords.ts';
import type { CardLines } from '../lineView.ts';

/** The values that a card needs beside its own lines. */
export interface CardContext {
  type: DocumentType;
  customer: Customer | undefined;
  currency: string;
  /** Some line of the document has one: then each card has the place for it. */
  hasRebate: boolean;
  hasExcise: boolean;
}

/** A value with its label. */
export interface CardCell {
  id: string;
  label: string;
  value: string;
  /** How much is expected of it. */
  expected?: string;
  isTooMuch?: boolean;
  isDanger?: boolean;
  isFaded?: boolean;
  isTotal?: boolean;
  /** The value that people look at first. */
  isMain?: boolean;
}

/** How a line stands against what its source documents expect. */
function progress(lines: CardLines, shadows: readonly DraftLine[]) {
  const quantity = quantityOf(lines);
  const expected = shadows.length ? quantityOf(shadows) : undefined;
  const isReached = expected !== undefined && expected <= quantity;
  return { quantity, expected, isReached, isShort: expected !== undefined && !isReached };
}

type CardColor = 'errored' | 'succeeded' | 'warning' | undefined;

export function cardColor(lines: CardLines, shadows: readonly DraftLine[], isCountedElsewhere: boolean): CardColor {
  const { quantity, isReached, isShort } = progress(lines, shadows);
  if (lines[0].number < 0) return 'errored';
  if (isCountedElsewhere || (isShort && quantity > 0)) return 'warning';
  if (isReached) return 'succeeded';
  return isShort || !isActiveArticle(lines[0]) ? 'errored' : undefined;
}

const withoutPrices = ({ articleDontShowPriceAnyWhere, functionality }: DocumentType) =>
  articleDontShowPriceAnyWhere || functionality === 'WOEX';

/** The figures of a card, in their order. A company can put fields of its own in their place. `reserved`: how much lies there for the document. */
export function cardCells(lines: CardLines, shadows: readonly DraftLine[], context: CardContext, reserved = 0): CardCell[] {
  const { type } = context;
  const own = (place: FieldPlace) => fieldsAt(type, place).map((field) => ownCell(lines[0], field));
  const replacements = own('NEW_DOCUMENT_ITEM_REPLACEMENT');
  if (replacements.length) return replacements;
  const isPriceChange = type.functionality === 'PRICE_CHANGE_RECORDS';
  const prices = priceCells(lines, context);
  return [
    ...(withoutPrices(type) ? [] : [...prices.unit, ...own('NEW_DOCUMENT_ITEM_LIST_AFTER_PRICE'), ...prices.reductions]),
    ...(isPriceChange ? [] : [...quantityCells(lines, shadows, type), ...own('NEW_DOCUMENT_ITEM_LIST_AFTER_QUANTITY')]),
    ...(isPriceChange ? [] : packageSizeCell(lines, shadows, type)),
    ...(type.forceShowAvailableOnStock || isPriceChange ? [availableCell(lines[0], type, reserved)] : []),
    ...(withoutPrices(type) || isPriceChange ? [] : prices.total),
  ];
}

function ownCell({ extra }: DraftLine, { id, name }: ArbitraryField): CardCell {
  return { id: `own-${id}`, label: name ?? '', value: String(extra?.[id] ?? '') };
}

function priceCells(lines: CardLines, { type, customer, currency, hasRebate, hasExcise }: CardContext) {
  const { price, rebate, excise, total } = cardAmounts(lines, customer, type);
  const amount = (value: number | undefined) => (value === undefined ? '–' : formatNumber(value));
  const reductions: CardCell[] = [];
  if (hasExcise) reductions.push({ id: 'excise', label: 'PN', value: amount(excise), isFaded: !excise });
  if (hasRebate) reductions.push({ id: 'rebate', label: `${byKey(rebateWords(type).rebate)} %`, value: amount(rebate), isFaded: !rebate });
  const unit: CardCell[] = [{ id: 'price', label: currency, value: amount(price), isMain: type.functionality === 'PRICE_CHANGE_RECORDS' }];
  const totalLabel = `${byKey(type.isRetail ? 'total' : 'base_for_vat')} ${currency}`;
  return { unit, reductions, total: [{ id: 'total', label: totalLabel, value: formatNumber(total), isTotal: true }] };
}

function quantityCells(lines: CardLines, shadows: readonly DraftLine[], type: DocumentType): CardCell[] {
  const { quantity, expected } = progress(lines, shadows);
  const article = lines[0].article;
  const size = article?.anUmtoUm2 ?? 0;
  const cell = (id: string, unit: string | undefined, otherwise: string, divisor: number): CardCell => {
    const write = (value: number) => formatNumber(value / divisor, { decimalDigits: type.quantityDecimalPlaces, exact: divisor === 1 });
    return {
      id,
      label: unit || otherwise,
      value: write(quantity),
      expected: expected === undefined || type.hideLeftOverQuantityOnPicking ? undefined : write(expected),
      isTooMuch: !!expected && quantity > expected,
      isMain: true,
    };
  };
  const pieces = cell('quantity', article?.acUm?.trim(), byKey('quantity'), 1);
  if (!article?.acUm2?.trim() || size <= 0 || size === 1) return [pieces];
  const packages = cell('package-quantity', article.acUm2.trim(), byKey('quantity_in_package'), size);
  return type.prioritisePackageQuantityEntryField ? [packages, pieces] : [pieces, packages];
}

/** The pieces in a package, when a script of the company computes them. */
function packageSizeCell(lines: CardLines, shadows: readonly DraftLine[], type: DocumentType): CardCell[] {
  const [field] = fieldsAt(type, 'NEW_DOCUMENT_ITEM_PACKAGE_QUANTITY');
  const size = field && toNumber(String(lines[0].extra?.[field.id] ?? ''));
  if (!size) return [];
  const expecting = lines[0].number < 0 ? linkableShadows({ shadowItems: lines }) : shadows;
  const [had, expected] = [quantityOf(lines), quantityOf(expecting)].map((value) =>
    formatNumber(value / size, { decimalDigits: type.quantityDecimalPlaces }),
  );
  return [{ id: 'package-size', label: byKey('quantity_in_package'), value: `${had} / ${expected}` }];
}

function availableCell({ article }: DraftLine, type: DocumentType, reserved: number): CardCell {
  const quantity = available(article, type, reserved);
  const isAvailable = quantity > 0.001;
  return {
    id: 'available',
    label: byKey('available'),
    value: suffix(formatNumber(quantity, { decimalDigits: type.quantityDecimalPlaces }), article?.acUm?.trim()),
    isDanger: type.adminEmphasizeInStock ? isAvailable : !isAvailable,
  };
}
