import type { DocumentType } from '../session/user.ts';
import { sum } from '../text/round.ts';
import { isSameText, truthy } from '../text/strings.ts';

interface Stocked {
  tHeStock: readonly ({ anStock: number; anReserved: number } | null)[] | null;
}

/** Stocktaking counts everything on the shelf, also what is promised to somebody. */
const availableIncludesReserved = (type: Pick<DocumentType, 'functionality'> | undefined) => type?.functionality === 'INVENTORY';

/** What people read before what a document can have of an article, and before what is reserved of it. */
export const stockTitles = (type: Pick<DocumentType, 'functionality'>) =>
  availableIncludesReserved(type)
    ? ({ available: 'in_stock', reserved: 'of_that_reserved_quantity' } as const)
    : ({ available: 'available', reserved: 'reserved_quantity' } as const);

/** What a document can have of an article. `own`: what is kept for that very document. */
export function available(article: Stocked | undefined, type: Pick<DocumentType, 'functionality'> | undefined, own = 0): number {
  const stock = sum(article?.tHeStock?.map((row) => row?.anStock ?? 0) ?? []);
  return availableIncludesReserved(type) ? stock : sum([stock, -reserved(article), own]);
}

/** What is reserved for others. */
export const reserved = (article: Stocked | undefined, own = 0): number =>
  Math.max(0, sum([...(article?.tHeStock?.map((row) => row?.anReserved ?? 0) ?? []), -own]));

/** Whether goods that are kept for a document lie in its warehouse, as far as anybody knows where they do. */
export const liesIn = (place: string | null | undefined, warehouse: string | null | undefined): boolean =>
  !truthy(place) || !truthy(warehouse) || isSameText(place, warehouse);
