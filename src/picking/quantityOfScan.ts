import { scannedQuantity } from '../articles/scannedQuantity.ts';
import { type Barcode, isSameCode } from '../scanning/codes/barcode.ts';
import type { CompanySettings } from '../session/user.ts';
import { roundToSensible } from '../text/round.ts';
import type { PickingLine } from './pickingDraft.ts';

export type CodeSettings = Pick<CompanySettings, 'pantheonAnQtyInCodeLen' | 'pantheonAcQtyInCodeCont'> | null | undefined;

/** How much of the article was scanned; nothing when the code belongs to another one. */
export function quantityOfScan(barcode: Barcode, line: PickingLine, company: CodeSettings): number | undefined {
  const { hasQuantityInCode, decimalPlacesInCode: decimals, barcodes } = line;
  const { articleNumber, elements } = barcode;
  const scanned = articleNumber ?? barcode.gtin;
  const length = company?.pantheonAnQtyInCodeLen ?? 0;
  const isLong = hasQuantityInCode && !elements && length > 0 && scanned.length >= length + decimals;
  const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
  const fits = isLong
    ? (code: string) => code.length >= length && isSame(code.slice(0, length), scanned.slice(0, length))
    : (code: string) => isSame(code, scanned) || isSameCode(code, scanned);
  if (!barcodes.some((code) => code && fits(code))) return;
  // Drafts of earlier versions don't know the article.
  const article = line.article ?? { acQtyInCode: hasQuantityInCode ? 'T' : 'F', anQtyInCodeDecPlace: decimals };
  return roundToSensible(scannedQuantity([barcode], article, company, { prioritisePackageQuantityEntryField: false }).quantity);
}
