import { formatNumber } from '../../text/format.ts';
import type { Refusal } from '../../text/refusal.ts';
import { sum } from '../../text/round.ts';
import type { Draft } from './draft.ts';
import {
  type DraftLine,
  type EditedLine,
  isOfSameSource,
  isSameArticle,
  type NewLine,
  packagesInProportion,
  sourceOf,
} from './draftLine.ts';

// Lines of goods that come back. They stay such lines, whatever is typed, picked or scanned. A document that takes another one back takes at most what
// that one had, and sells all other articles, as when somebody exchanges something. In any other document, what came back in the copied one comes back,
// and what the user has called a return: there is no limit to how much.

type Returning = Pick<Draft, 'items' | 'returnable' | 'negateValues'>;

/** A line whose goods come back. Both have the sign of what does. */
interface Returnable {
  source: DraftLine;
  /** How much of it can still come back, without what the line in question has of it. */
  left: number;
}

const mark = '_comesBack';

/** The line as one of goods that come back, of which no earlier document tells. */
export function asReturn<Line extends NewLine>(line: Line): Line {
  const { quantity, packQuantity } = line.entered;
  const entered = { ...line.entered, quantity: signed(quantity, -1), packQuantity: signed(packQuantity, -1) };
  return { ...line, entered, extra: { ...line.extra, [mark]: true } };
}

export const isReturn = ({ extra }: Pick<NewLine, 'extra'>) => extra?.[mark] === true;

/** The copied lines whose goods can come back. */
export const returnableOf = (lines: readonly DraftLine[], { negateValues }: Pick<Draft, 'negateValues'>) =>
  lines.filter(({ entered }) => negateValues || entered.quantity < 0);

/** The lines with which the goods of this one come back; none when the document sells them. */
function returnableLines(draft: Returning, line: Partial<EditedLine>): Returnable[] {
  const { items, returnable = [], negateValues } = draft;
  const others = items.filter(({ number }) => number !== line.number);
  const ofArticle = (lines: readonly DraftLine[]) => lines.filter((other) => other.entered.quantity && isSameArticle(other, line));
  if (negateValues) {
    const returned = (source: DraftLine) => others.filter((other) => isFrom(other, source)).map(({ entered }) => -entered.quantity);
    return ofArticle(returnable).map((source) => ({ source, left: sum([source.entered.quantity, ...returned(source)]) }));
  }
  const stored = items.find((other) => other.number === line.number && isSameArticle(other, line));
  // Who types a minus means goods that come back, first those whose line was deleted.
  const isTurned = (line.entered?.quantity ?? 0) < 0;
  const isDeleted = (source: DraftLine) => !!sourceOf(source) && !items.some((other) => isOfSameSource(other, source));
  // A new line that was chosen for one of the other document's does what that one did.
  const isOfSold = !!sourceOf(line) && !returnable.some((source) => isOfSameSource(line, source));
  const isSold = isOfSold ? !isTurned : ofArticle(others).some(({ entered }) => entered.quantity > 0);
  const isMeant = (source: DraftLine) =>
    stored ? isFrom(stored, source) : !isSold || isOfSameSource(line, source) || (isTurned && isDeleted(source));
  return ofArticle([...returnable, ...items.filter(isReturn)])
    .filter(isMeant)
    .map((source) => ({ source, left: Number.NEGATIVE_INFINITY }));
}

/** Whether the document takes the line's article back. */
export const comesBack = (draft: Returning, line: Pick<EditedLine, 'article' | 'number'>) => returnableLines(draft, line).length > 0;

/** Whether a line takes back this line of the other document. */
export function isFrom(line: NewLine, source: NewLine): boolean {
  return isSameArticle(line, source) && (isOfSameSource(line, source) || (isReturn(line) && isReturn(source)));
}

/** The most that a line can take back: what its own line had, or for a new one all that is left of the article. */
function most(draft: Returning, line: EditedLine): number | undefined {
  // Who types a minus means a return, too.
  if (isReturn(line) || (line.entered.quantity < 0 && !draft.negateValues)) return Number.NEGATIVE_INFINITY;
  const lines = returnableLines(draft, line);
  const own = line.number === undefined ? undefined : lines.find(({ source }) => isFrom(line, source));
  return lines.length ? (own?.left ?? sum(lines.map(({ left }) => left))) : undefined;
}

/** Whether more of a line's goods may come back than any other document tells of. */
export const comesBackUncounted = (draft: Returning, line: EditedLine) => most(draft, line) === Number.NEGATIVE_INFINITY;

/** Why so much of an article can't come back. */
export function refusalOfReturn(draft: Returning, line: EditedLine): Refusal | undefined {
  const limit = most(draft, line);
  if (limit === undefined || (limit && Math.abs(line.entered.quantity) <= Math.abs(limit))) return;
  const ofArticle = (lines: readonly DraftLine[] = []) => {
    const quantities = lines.filter((other) => isSameArticle(other, line)).map(({ entered }) => entered.quantity);
    return formatNumber(Math.abs(sum(quantities)), { decimalDigits: 0, exact: true, suffix: line.article?.acUm?.trim() });
  };
  return { refusal: 'source_has_x_and_y_come_back', values: [ofArticle(draft.returnable), ofArticle(draft.items)] };
}

/** The line with the sign that its goods have when they come back, and with no more of them than there were. */
export function withReturnedQuantity<Line extends EditedLine>(draft: Returning, line: Line): Line {
  const limit = most(draft, line);
  if (limit === undefined) return line;
  const { quantity, packQuantity } = line.entered;
  const returned = Math.min(Math.abs(quantity), Math.abs(limit));
  const packages = packagesInProportion(Math.abs(packQuantity), Math.abs(quantity), returned);
  return { ...line, entered: { ...line.entered, quantity: signed(returned, limit), packQuantity: signed(packages, limit) } };
}

const signed = (amount: number, as: number) => (as < 0 ? 0 - Math.abs(amount) : Math.abs(amount));

/** The open line with so many more pieces, for which it was scanned: sold, or taken back. */
export function withMoreReturned<Line extends EditedLine>(draft: Returning, line: Line, more: number): Line {
  const { quantity } = line.entered;
  const limit = most(draft, line);
  const counted = limit === undefined ? sum([quantity, more]) : signed(sum([Math.abs(quantity), more]), limit);
  return { ...line, entered: { ...line.entered, quantity: counted } };
}

/** A line that takes back so much of an article, for the price at which it was sold. Nothing when the document sells it. */
export function beginReturn(draft: Returning, line: Pick<EditedLine, 'article' | 'number'>, quantity: number): NewLine | undefined {
  const lines = returnableLines(draft, line);
  const { source } = lines.find(({ left }) => left) ?? lines[0] ?? {};
  if (!source) return;
  const { article, entered, extra } = source;
  return { article, extra, entered: { ...entered, quantity: signed(quantity, entered.quantity), packQuantity: 0, scans: [] } };
}

/**
 * Goods that come back, divided among the lines with which they left: each part has the price of its line. Nothing when the document sells the
 * article.
 */
export function returnedParts(draft: Returning, entered: NewLine): NewLine[] | undefined {
  const lines = returnableLines(draft, entered);
  let rest = Math.abs(entered.entered.quantity);
  const parts = lines.map(({ source, left }): NewLine => {
    const { article, extra, entered: terms } = isFrom(entered, source) ? entered : source;
    const quantity = signed(Math.min(rest, Math.abs(left)), left);
    rest = sum([rest, -Math.abs(quantity)]);
    const packQuantity = packagesInProportion(terms.packQuantity, terms.quantity, quantity);
    return { article, extra, entered: { ...terms, quantity, packQuantity, scans: [] } };
  });
  const [first, ...others] = parts.filter((part) => part.entered.quantity);
  // Serial numbers and scans are told once.
  const told = first && { ...first, serials: entered.serials, entered: { ...first.entered, scans: entered.entered.scans } };
  return lines.length ? (told ? [told, ...others] : []) : undefined;
}
