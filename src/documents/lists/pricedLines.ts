import type { Article } from '../../articles/article.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType } from '../../session/user.ts';
import { formatMoney, formatNumber } from '../../text/format.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import type { FieldPlace } from '../arbitraryFields/fields.ts';
import { sumTitle } from '../documentTypes.ts';
import { formatQuantity } from '../formatQuantity.ts';
import { rebateWords } from '../prices/rebateWords.ts';
import { lineTotal, unitPrice, unitPriceBeforeRebate } from '../prices/savedLines.ts';
import type { SavedLine, SheetFigure } from './kind.ts';
import type { Listing } from './listing.ts';
import { ownCells, type StoredSerial, shownSerials } from './parts.ts';

// Parts that all documents with prices show alike: goods moves and orders.

interface Priced {
  anValue: number;
  anDiscount: number;
  anForPay: number;
  acCurrency: string | null;
}

/** The document's value before and after its rebate, which a shop calls a discount. */
export function valueFigures({ anValue, anDiscount, acCurrency }: Priced, type: Pick<DocumentType, 'isRetail'>): SheetFigure[] {
  const figure = (label: TextKey, amount: number) => ({ label: byKey(label), value: formatMoney(amount, acCurrency) });
  const { rebate, after } = rebateWords(type);
  const reduced = [figure(rebate, anDiscount), figure(after, anValue - anDiscount)];
  return [figure('total', anValue), ...(anDiscount ? reduced : [])];
}

export const sumFigure = ({ anForPay, acCurrency }: Priced, type: DocumentType): SheetFigure => ({
  label: `${byKey(sumTitle(type))} (${acCurrency ?? ''})`,
  value: formatMoney(anForPay, acCurrency),
  isBold: true,
});

interface ListedLine {
  anNo: number;
  acName: string | null;
  acIdent: string | null;
  acUm: string | null;
  acNote: string | null;
  anQty: number;
  anPrice: number;
  anRebate: number;
  anPvforPay: number | null;
  anPvvat: number | null;
  anPvexcise: number | null;
  acIdentNavigation: Pick<Article, 'acSerialNo' | 'acColumnNavigation'> | null;
  tHeMoveItemSerialNo?: readonly (StoredSerial | null)[] | null;
}

/** The settings by which all lines of a document are shown. */
export interface LinesLook {
  type: Pick<DocumentType, 'isRetail' | 'quantityDecimalPlaces'>;
  currency: string | null;
  hidesPrices: boolean;
  /** Some line has one: then each shows its own. */
  hasExcise: boolean;
  hasRebate: boolean;
}

/** The places of the company's own fields with a line: instead of all figures, or after the price. */
interface OwnPlaces {
  replacement: FieldPlace;
  afterPrice: FieldPlace;
}

export async function pricedLines(
  lines: readonly (ListedLine | null)[] | null,
  { settings, to, types, user }: Listing,
  places: OwnPlaces,
  look: Pick<LinesLook, 'type' | 'currency'> & { hasRebate: (lines: readonly ListedLine[]) => boolean },
): Promise<SavedLine[]> {
  const priced = withoutNulls(lines);
  const owner = to ?? (types.length === 1 ? types[0] : undefined);
  const records = priced.map((line) => ({ item: line, price: unitPrice(line, look.type) }));
  const [replacements, afterPrice] = await Promise.all(
    [places.replacement, places.afterPrice].map((place) => ownCells(records, owner, place, user?.companySettings)),
  );
  const common: LinesLook = {
    ...look,
    hidesPrices: !!settings.articleDontShowPriceAnyWhere,
    hasExcise: priced.some(({ anPvexcise }) => !!anPvexcise),
    hasRebate: look.hasRebate(priced),
  };
  return priced.map((line, index) => ({
    anNo: line.anNo,
    name: line.acName,
    code: line.acIdent,
    note: line.acNote,
    serials: shownSerials(line.tHeMoveItemSerialNo, line.acIdentNavigation),
    ...(replacements?.[index]?.length ? { cells: replacements[index] } : lineFigures(line, common, afterPrice?.[index])),
  }));
}

/** The quantity and prices of a line. Consumers see prices with tax and before the rebate, companies without tax. */
export function lineFigures(line: ListedLine, look: LinesLook, ownFields: SavedLine['cells'] = []): Pick<SavedLine, 'cells' | 'total'> {
  const { type, currency, hidesPrices, hasExcise, hasRebate } = look;
  const quantity = {
    label: line.acUm?.trim() || byKey('quantity'),
    value: formatQuantity(line.anQty, type),
  };
  if (hidesPrices) return { cells: [...ownFields, quantity] };
  const amount = (value: number | undefined) => (value === undefined ? '–' : formatNumber(value));
  const excise = line.anQty ? (line.anPvexcise ?? 0) / line.anQty : undefined;
  const rebate = { label: `${byKey(rebateWords(type).rebate)} %`, value: amount(line.anRebate), isFaded: !line.anRebate };
  return {
    cells: [
      { label: currency ?? '', value: amount(type.isRetail ? unitPriceBeforeRebate(line) : line.anPrice) },
      ...ownFields,
      ...(hasExcise ? [{ label: 'PN', value: amount(excise), isFaded: !excise }] : []),
      ...(hasRebate ? [rebate] : []),
      quantity,
    ],
    total: { label: `${byKey(type.isRetail ? 'total' : 'base_for_vat')} ${currency ?? ''}`, value: amount(lineTotal(line, type)) },
  };
}
