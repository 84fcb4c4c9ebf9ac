import { liesIn } from '../../articles/availability.ts';
import { sum } from '../../text/round.ts';
import type { Draft } from './draft.ts';
import { articleCode, type EditedLine } from './draftLine.ts';
import { linesWithSameArticle, quantityOf } from './lines.ts';

type Reserving = Pick<Draft, 'items' | 'reserved'>;

/** How much of a line's article lies in this warehouse for the orders that the document is made of, and no other line of the document has taken. */
export function reservedFor(
  { items, reserved = [] }: Reserving,
  line: Pick<EditedLine, 'article' | 'number'>,
  warehouse: string | null | undefined,
) {
  const own = reserved.filter(({ article, warehouse: place }) => article === articleCode(line) && liesIn(place, warehouse));
  if (!own.length) return 0;
  const taken = Math.max(0, quantityOf(linesWithSameArticle({ items }, line)));
  return Math.max(0, sum([...own.map(({ quantity }) => quantity), -taken]));
}
