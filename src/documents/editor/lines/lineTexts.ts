import type { PriceSettings } from '../../../articles/prices.ts';
import type { DocumentType } from '../../../session/user.ts';
import { formatNumber, fromNumber } from '../../../text/format.ts';
import { sum } from '../../../text/round.ts';
import { toNumber } from '../../../text/typed.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { EditedLine, EnteredLine } from '../../drafts/draftLine.ts';
import { priceText, typedPrice } from './priceField.ts';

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

type Settings = PriceSettings & Pick<DocumentType, 'quantityDecimalPlaces'>;

/** How many pieces a package has; 0 for what isn't sold in packages. */
export function packageSize({ article }: EditedLine): number {
  const size = article?.anUmtoUm2 ?? 0;
  return size === 1 ? 0 : size;
}

export function lineTexts(line: EditedLine, { customer }: Pick<Draft, 'customer'>, type: Settings): LineTexts {
  const { entered } = line;
  return {
    quantity: fromNumber(entered.quantity, type.quantityDecimalPlaces),
    packages: fromNumber(entered.packQuantity, 2),
    price: priceText(line, customer, type),
    rebate1: fromNumber(entered.rebate1, 2),
    rebate2: fromNumber(entered.rebate2, 2),
    rebate3: fromNumber(entered.rebate3, 2),
    note: entered.note ?? '',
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

/** The line as the fields say. What nobody changed stays as it was, with all its decimals. */
export function lineOf(line: EditedLine, texts: LineTexts, before: LineTexts, type: Settings): EnteredLine {
  const { entered } = line;
  const number = (field: keyof LineTexts, old: number) => (texts[field] === before[field] ? old : (toNumber(texts[field]) ?? 0));
  return {
    ...entered,
    quantity: toNumber(texts.quantity) ?? entered.quantity,
    packQuantity: toNumber(texts.packages) ?? entered.packQuantity,
    price: texts.price === before.price ? entered.price : typedPrice(texts.price, line, type),
    rebate1: number('rebate1', entered.rebate1),
    rebate2: number('rebate2', entered.rebate2),
    rebate3: number('rebate3', entered.rebate3),
    note: texts.note,
  };
}
