import { formatNumberAs } from '../text/format.ts';

/** A quantity with the decimals that the company wants to see, and with more where it has more. */
export const quantityText = (quantity: number, decimals = 0) =>
  formatNumberAs(quantity, decimals > 0 ? `0.${'0'.repeat(decimals).padEnd(3, '#')}` : '0.###');
