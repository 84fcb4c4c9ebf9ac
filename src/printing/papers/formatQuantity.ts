import type { DocumentType } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';

/** A quantity with the decimals that the document's type wants, and with more where it has more: 1,234 kg are paid, and not 1,23. */
export const formatQuantity = (quantity: number | null, { quantityDecimalPlaces }: DocumentType) =>
  formatNumber(quantity ?? 0, { decimalDigits: quantityDecimalPlaces, exact: true });
