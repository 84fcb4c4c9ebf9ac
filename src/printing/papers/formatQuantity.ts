import type { DocumentType } from '../../session/user.ts';
import { formatNumber } from '../../text/format.ts';

/** A quantity with as many decimals as the document's type wants. */
export const formatQuantity = (quantity: number | null, { quantityDecimalPlaces }: DocumentType) =>
  formatNumber(quantity ?? 0, { decimalDigits: quantityDecimalPlaces });
