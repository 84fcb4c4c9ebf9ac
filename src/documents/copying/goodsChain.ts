import { groupBy } from '../../text/records/groupBy.ts';
import { roundToSensible } from '../../text/round.ts';
import type { LineId } from '../drafts/draftLine.ts';
import type { Doing } from '../functionalities.ts';

// Goods are delivered, billed, taken back, billed once more: each time by a line that was made of an earlier one. What still counts of all that is found
// out here, by the goods and not by the documents. The server is asked for more only where `unread` says so.

export interface GoodsDocument {
  acKey: string;
  /** When it was made; empty where nobody knows. */
  at: string;
  /** Of a type that the user doesn't have nobody can tell; it may well be one for bills. */
  does?: Doing;
  /** All its lines are known, and not only those to which others have led. */
  isWhole?: boolean;
}

export interface GoodsLine {
  acKey: string;
  anNo: number;
  /** Below 0 for goods that come back. */
  quantity: number;
  /** The lines that it was made of, and those that were made of it. Unknown until somebody has asked for them. */
  links?: readonly LineId[];
  /** Those that were made of it on this device, and that the server doesn't have yet. */
  madeHere?: readonly LineId[];
}

/** Lines of goods moves, as far as they are known. */
export interface Chain<Document extends GoodsDocument = GoodsDocument> {
  documents: ReadonlyMap<string, Document>;
  lines: ReadonlyMap<LineId, GoodsLine>;
}

/** As much of a line as still counts. */
export interface Part {
  line: GoodsLine;
  /** Above 0, whichever way the goods go. */
  quantity: number;
}

export const total = (parts: readonly Part[]) =>
  roundToSensible(
    parts.reduce((sum, { quantity }) => sum + quantity, 0),
    6,
  );

/** What a line does to the one that it was made of. */
type Role = 'bills' | 'credits' | 'takesBack' | 'repeats';

export type Goods = ReturnType<typeof goodsIn>;

export function goodsIn({ documents, lines }: Chain) {
  const unread = new Set<string>();
  const byDocument = groupBy([...lines.values()], ({ acKey }) => acKey);

  const does = ({ acKey }: GoodsLine) => documents.get(acKey)?.does;

  function linked(line: GoodsLine): GoodsLine[] {
    if (!line.links) unread.add(line.acKey);
    return [...(line.links ?? []), ...(line.madeHere ?? [])].flatMap((id) => lines.get(id) ?? []);
  }

  const isLater = (line: GoodsLine, than: GoodsLine) => {
    const [one, other] = [documents.get(line.acKey), documents.get(than.acKey)];
    return !!one && !!other && one !== other && compare(one, other) > 0;
  };

  const sourcesOf = (line: GoodsLine) => linked(line).filter((other) => isLater(line, other));

  function roleOf(line: GoodsLine, source: GoodsLine): Role | undefined {
    const isDelivery = [line, source].map((each) => does(each) === 'deliver');
    if (does(line) === 'credit' && does(source) !== 'credit') return 'credits';
    if (line.quantity * source.quantity < 0) return 'takesBack';
    if (isDelivery[0] === isDelivery[1]) return 'repeats';
    return isDelivery[1] ? 'bills' : undefined;
  }

  const madeOf = (source: GoodsLine, role?: Role) =>
    linked(source).filter((line) => line.quantity && isLater(line, source) && (!role || roleOf(line, source) === role));

  /** A line can be made of several: each has as much of it as it had itself, and the last one the rest. */
  function share(line: GoodsLine, source: GoodsLine): number {
    const sources = line.links ? sourcesOf(line) : [];
    const before = sources.slice(0, sources.indexOf(source)).map(({ quantity }) => Math.abs(quantity));
    const rest = Math.max(0, Math.abs(line.quantity) - before.reduce((sum, quantity) => sum + quantity, 0));
    const part = source === sources.at(-1) ? rest : Math.min(rest, Math.abs(source.quantity));
    return sources.length > 1 ? part / Math.abs(line.quantity) : 1;
  }

  /** What was done with a line and still counts. */
  const done = (source: GoodsLine, role: Role): Part[] =>
    madeOf(source, role).flatMap((line) =>
      standing(line)
        .map((part) => ({ ...part, quantity: part.quantity * share(line, source) }))
        .filter(({ quantity }) => quantity),
    );

  /** What nobody has taken back of a line, and what was made in place of the rest. */
  const standing = foundOnce((line): Part[] => {
    const left = roundToSensible(Math.abs(line.quantity) - total(done(line, 'takesBack')), 6);
    const instead = madeOf(line, 'repeats').filter((other) => takesPlaceOf(line, Math.abs(other.quantity), other));
    return [...(left > 0 ? [{ line, quantity: left }] : []), ...instead.flatMap(standing)];
  });

  /** Who repeats a line that was taken back sells its goods once more; one that stands is repeated as a new sale. */
  function takesPlaceOf(line: GoodsLine, quantity: number, by?: GoodsLine): boolean {
    const back = total(done(line, 'takesBack').filter((part) => !by || isLater(by, part.line)));
    return back > 0 && (back >= Math.abs(line.quantity) || quantity <= back);
  }

  /** The delivered lines that a bill or a credit note is about. */
  const deliveredFor = foundOnce((line): GoodsLine[] =>
    sourcesOf(line).flatMap((source) => {
      const role = roleOf(line, source);
      if (does(source) === 'deliver') return role === 'takesBack' ? [] : [source];
      const isInstead = role === 'repeats' && madeOf(source, 'takesBack').length > 0;
      const delivered = isInstead || role === 'credits' ? deliveredFor(source) : [];
      return delivered.length && (!isInstead || takesPlaceOf(source, Math.abs(line.quantity), line)) ? delivered : [];
    }),
  );

  function linesOf(acKey: string): GoodsLine[] {
    if (!documents.get(acKey)?.isWhole) unread.add(acKey);
    return byDocument.get(acKey)?.filter(({ quantity }) => quantity) ?? [];
  }

  return { unread, does, sourcesOf, roleOf, madeOf, done, takesPlaceOf, deliveredFor, linesOf };
}

/** Lines can lead back to one another where the server doesn't tell when each was made. */
function foundOnce<T>(find: (line: GoodsLine) => T[]): (line: GoodsLine) => T[] {
  const known = new Map<GoodsLine, T[]>();
  return (line) => {
    const before = known.get(line);
    if (before) return before;
    known.set(line, []);
    const found = find(line);
    known.set(line, found);
    return found;
  };
}

const ranks = ['deliver', 'bill', 'credit'];

/** Which of two documents was made later: within one moment that was the one that can only be made of the other. */
function compare(one: GoodsDocument, other: GoodsDocument): number {
  const isTimed = one.at && other.at && one.at !== other.at;
  if (isTimed) return one.at < other.at ? -1 : 1;
  const rank = ({ does = 'bill' }: GoodsDocument) => ranks.indexOf(does);
  return rank(one) - rank(other) || (one.acKey < other.acKey ? -1 : 1);
}
