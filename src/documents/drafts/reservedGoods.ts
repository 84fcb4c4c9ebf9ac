import { liesIn } from '../../articles/availability.ts';
import type { DocumentType } from '../../session/user.ts';
import { sum } from '../../text/round.ts';
import type { Draft } from './draft.ts';
import { articleCode, type EditedLine, sourceOf } from './draftLine.ts';
import { linesWithSameArticle, quantityOf } from './lines.ts';
import { isFrom } from './returnedLines.ts';

type Reserving = Pick<Draft, 'items' | 'reserved'>;

export interface OwnGoods {
  quantity: number;
  /** As much of it as the ERP counts as reserved. */
  reserved: number;
}

/** How much of a line's article lies in this warehouse for the document, and no other line of the document has taken. */
export function reservedFor(
  { items, reserved = [] }: Reserving,
  line: Pick<EditedLine, 'article' | 'number'>,
  warehouse: string | null | undefined,
): OwnGoods {
  const own = reserved.filter(({ article, warehouse: place }) => article === articleCode(line) && liesIn(place, warehouse));
  if (!own.length) return { quantity: 0, reserved: 0 };
  const taken = Math.max(0, quantityOf(linesWithSameArticle({ items }, line)));
  const quantity = Math.max(0, sum([...own.map((goods) => goods.quantity), -taken]));
  return { quantity, reserved: Math.min(quantity, sum(own.map((goods) => (goods.isTaken ? 0 : goods.quantity)))) };
}

/**
 * Whether a line bills goods of a delivery note. They have left the stock with it, and with their serial numbers. A saved invoice that is changed or
 * taken back tells it by having none: what it sold itself has them.
 */
export function wasDelivered(draft: Draft, line: EditedLine, { functionality }: Pick<DocumentType, 'functionality'>): boolean {
  const { items, deletedItems = [], returnable = [], reserved, updateExisting, negateValues } = draft;
  if (!sourceOf(line)) return false;
  if (updateExisting || negateValues)
    return (
      functionality === 'INVOICES' && [...items, ...deletedItems, ...returnable].some((saved) => isFrom(line, saved) && !saved.serials)
    );
  return !!reserved?.some(({ article, isTaken }) => isTaken && article === articleCode(line));
}
