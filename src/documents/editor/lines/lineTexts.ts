import type { PriceSettings } from '../../../articles/prices.ts';
import type { DocumentType } from '../../../session/user.ts';
import { formatNumber, fromNumber } from '../../../text/format.ts';
import { sum } from '../../../text/round.ts';
import { toNumber } from '../../../text/typed.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { EditedLine, EnteredLine } from '../../drafts/draftLine.ts';
import { priceText, typedPrice } from './priceField.ts';

/** The texts in the fields of a line while it is entered. */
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

type Settings = PriceSettings & Pick<DocumentType, 'quantityDecimalPlaces'>;

export function lineTexts(line: EditedLine, { customer }: Pick<Draft, 'customer'>, type: Settings): LineTexts {
  const { entered, number } = line;
  const look = { decimalDigits: type.quantityDecimalPlaces, exact: true, withoutThousands: true };
  // In a line that the document has already, nothing is a quantity too.
  const hasQuantity = number !== undefined || entered.quantity !== 0;
  return {
    quantity: hasQuantity ? formatNumber(entered.quantity, look) : '',
    packages: fromNumber(entered.packQuantity, 2),
    price: priceText(line, customer, type),
    rebate1: fromNumber(entered.rebate1, 2),
    rebate2: fromNumber(entered.rebate2, 2),
    rebate3: fromNumber(entered.rebate3, 2),
    note: entered.note ?? '',
  };
}

/** The fields after the user has typed. When quantity and packages are kept in step, typing one fills in the other. */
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

/** The line as the fields say. What nobody changed stays as it was, with all its decimals. */
export function lineOf(line: EditedLine, texts: LineTexts, before: LineTexts, type: Settings): EnteredLine {
  const { entered } = line;
  const typed = (field: keyof LineTexts, old: number, emptied = old) =>
    texts[field] === before[field] ? old : (toNumber(texts[field]) ?? emptied);
  return {
    ...entered,
    quantity: typed('quantity', entered.quantity),
    packQuantity: typed('packages', entered.packQuantity),
    price: texts.price === before.price ? entered.price : typedPrice(texts.price, line, type),
    rebate1: typed('rebate1', entered.rebate1, 0),
    rebate2: typed('rebate2', entered.rebate2, 0),
    rebate3: typed('rebate3', entered.rebate3, 0),
    note: texts.note,
  };
}
