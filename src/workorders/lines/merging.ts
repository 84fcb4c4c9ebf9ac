import { withoutNulls } from '../../server/withoutNulls.ts';
import { isSameText, truthy } from '../../text/strings.ts';
import type { WorkOrder } from '../editor/workOrder.ts';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';

type Merging = Pick<AnyLineKind, 'list' | 'numberOf' | 'movesToEnd'>;

export const linesOfKind = (workOrder: WorkOrder | undefined, { list }: Pick<Merging, 'list'>) => withoutNulls<AnyLine>(workOrder?.[list]);

/** The line with this number, as it is by now. */
export const lineLike = (line: AnyLine, workOrder: WorkOrder | undefined, kind: Merging) =>
  linesOfKind(workOrder, kind).find((other) => kind.numberOf(other) === kind.numberOf(line));

/** What tells a line from the next one that gets its number. Pictures have none of it. */
interface Identity {
  acIdent?: string | null;
  acWorker?: string | null;
}

/** The line that the user saw still has its article and its worker; one that was empty may have been filled in since. */
export const hasIdentityOf = (seen: AnyLine & Identity, present: AnyLine & Identity) =>
  isSameText(seen.acWorker, present.acWorker) && (!truthy(seen.acIdent) || isSameText(seen.acIdent, present.acIdent));

/** A saved line takes the place of the one with its number. */
export function withLine(workOrder: WorkOrder, saved: AnyLine, kind: Merging): WorkOrder {
  const lines = linesOfKind(workOrder, kind);
  const place = lines.findIndex((line) => kind.numberOf(line) === kind.numberOf(saved));
  const merged = place < 0 || kind.movesToEnd ? [...lines.filter((_, index) => index !== place), saved] : lines.with(place, saved);
  return { ...workOrder, [kind.list]: merged };
}

export const withoutLine = (workOrder: WorkOrder, deleted: AnyLine, kind: Merging): WorkOrder => ({
  ...workOrder,
  [kind.list]: linesOfKind(workOrder, kind).filter((line) => kind.numberOf(line) !== kind.numberOf(deleted)),
});
