import { scannedQuantity } from '../../articles/scannedQuantity.ts';
import type { Barcode } from '../../scanning/codes/barcode.ts';
import { writeLocalDateTime } from '../../text/dates.ts';

/** A scan that reached the app; without a barcode it said nothing. */
export interface ReceivedScan {
  barcode?: Barcode;
  source: 'Keyboard' | 'Camera';
  at: Date;
}

export const symbologyOf = ({ barcode }: ReceivedScan) => `UniversalBarcodeSymbology.${barcode?.symbology ?? 'UNDEFINED'}`;

/** All scans as the support reads them, in the order in which they came. */
export const scansAsJson = (scans: readonly ReceivedScan[]): string =>
  JSON.stringify(
    scans.map((scan) => ({
      dateTime: `${writeLocalDateTime(scan.at).slice(0, 19).replace('T', ' ')}.${String(scan.at.getMilliseconds()).padStart(3, '0')}`,
      source: `BarcodeSource.${scan.source}`,
      type: symbologyOf(scan),
      data: partsOf(scan.barcode),
    })),
  );

function partsOf(barcode: Barcode | undefined) {
  const { quantity, known } = barcode
    ? scannedQuantity([barcode], {}, undefined, { prioritisePackageQuantityEntryField: false })
    : { quantity: null, known: false };
  return {
    endQuantity: known ? quantity : null,
    gtin: barcode?.gtin ?? null,
    lot: barcode?.batch ?? null,
    originalBarcode: barcode?.scannedText ?? null,
    quantityEach: barcode?.qty ?? null,
    quantityInKg: barcode?.kg ?? null,
    type: barcode?.type ? `BarcodeType.${barcode.type}` : null,
    unitsContained: barcode?.units ?? null,
  };
}
