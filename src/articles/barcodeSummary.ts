import type { Barcode } from '../scanning/codes/barcode.ts';
import { asTyped } from '../text/typed.ts';
import { scannedQuantity } from './scannedQuantity.ts';

/** The content of a scan, a line for each thing, for people who test their labels. */
export function barcodeSummary(barcode: Barcode): string {
  const { quantity, known } = scannedQuantity([barcode], {}, undefined, { prioritisePackageQuantityEntryField: false });
  const told = {
    GTIN: barcode.scannedText,
    Lot: barcode.batch,
    KG: barcode.kg,
    Units: barcode.units,
    QTY: barcode.qty,
    'End QTY': known ? quantity : undefined,
  };
  return Object.entries(told)
    .flatMap(([name, value]) => (value === undefined ? [] : `${name}: ${typeof value === 'number' ? asTyped(value) : value}`))
    .join('\n');
}
