import type { DocumentType } from '../session/user.ts';
import { formatNumber } from '../text/format.ts';

/**
 * A quantity with the decimals that the document's type wants, and with more where it has more: 1,234 kg are paid, and not 1,23. So it reads on screens
 * and papers.
 */
export const formatQuantity = (
  quantity: number | null | undefined,
  { quantityDecimalPlaces }: Pick<DocumentType, 'quantityDecimalPlaces'>,
  unit?: string | null,
) => formatNumber(quantity ?? 0, { decimalDigits: quantityDecimalPlaces, exact: true, suffix: unit });

/** The same as a field holds it for changing: it goes back as it came. */
export const quantityForField = (quantity: number | undefined, { quantityDecimalPlaces }: Pick<DocumentType, 'quantityDecimalPlaces'>) =>
  quantity ? formatNumber(quantity, { decimalDigits: quantityDecimalPlaces, exact: true, withoutThousands: true }) : '';
