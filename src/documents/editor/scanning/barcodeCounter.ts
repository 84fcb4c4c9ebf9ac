import type { Draft } from '../../drafts/draft.ts';

/** How many barcodes were scanned for the document, matching or not. */
export function barcodeCounter({ additionalFields }: Pick<Draft, 'additionalFields'>): number {
  const counted = additionalFields?.barcodeCounter;
  return typeof counted === 'number' ? counted : 0;
}

export const withCountedBarcode = (draft: Draft): Draft => ({
  ...draft,
  additionalFields: { ...draft.additionalFields, barcodeCounter: barcodeCounter(draft) + 1 },
});
