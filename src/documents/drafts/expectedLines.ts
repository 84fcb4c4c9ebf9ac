import type { DocumentType } from '../../session/user.ts';
import { sum } from '../../text/round.ts';
import type { Draft } from './draft.ts';
import { type EditedLine, isOfSameSource, isSameArticle, type NewLine, packagesInProportion } from './draftLine.ts';
import { isFrom } from './returnedLines.ts';
import { linkableShadows } from './shadowLines.ts';

// Source documents expect goods. Whether somebody then taps the expected line, scans the goods or picks the article: the new line names the expected
// one, and costs what was agreed there.

type Expecting = Pick<Draft, 'items' | 'shadowItems'>;

/** The expected lines of an article, and how much each still waits for, without what the line in question has of it. */
const expectedLines = (draft: Expecting, line: Partial<EditedLine>) =>
  linkableShadows(draft)
    .filter((source) => isSameArticle(source, line))
    .map((source) => {
      const others = draft.items.filter((other) => other.number !== line.number && isOfSameSource(other, source));
      const left = sum([source.entered.quantity, ...others.map(({ entered }) => -entered.quantity)]);
      // One whose goods come back waits for none that go out, also when more came back than was expected.
      return { source, left: source.entered.quantity < 0 ? 0 : Math.max(0, left) };
    });

/** Whether the document still waits for goods of the line's article that go out. */
export const isAwaited = (draft: Expecting, line: Partial<EditedLine>) => expectedLines(draft, line).some(({ left }) => left);

/** Whether a line is there for an expected one, with its article or with another. */
export const isExpected = (draft: Expecting, line: NewLine) => linkableShadows(draft).some((source) => isOfSameSource(line, source));

/**
 * A new line for goods that are expected. There may be more of them in stock than when the document was begun, and a carton knows its own quantity.
 * Nothing when they aren't expected, or when the document type wants it so.
 */
export function beginExpected(
  draft: Expecting,
  line: Partial<EditedLine>,
  quantity: number,
  { disableUsingShadowItemAsItemBase }: Pick<DocumentType, 'disableUsingShadowItemAsItemBase'>,
): NewLine | undefined {
  const lines = disableUsingShadowItemAsItemBase ? [] : expectedLines(draft, line);
  const own = lines.find(({ source }) => isOfSameSource(line, source));
  const returned = lines.find(({ source }) => source.entered.quantity < 0);
  const { source } = own ?? lines.find(({ left }) => left) ?? returned ?? lines.at(-1) ?? {};
  if (!source) return;
  const { article: copied, entered, extra } = source;
  const { tHeStock, tHeStockSerialNos, anUmtoUm2 } = line.article ?? {};
  const article = copied && {
    ...copied,
    tHeStock: tHeStock ?? copied.tHeStock,
    tHeStockSerialNos: tHeStockSerialNos ?? copied.tHeStockSerialNos,
    anUmtoUm2: anUmtoUm2 || copied.anUmtoUm2,
  };
  return { article, extra, entered: { ...entered, quantity, packQuantity: 0, scans: [] } };
}

/**
 * Expected goods, divided among the lines that wait for them: first their own, which also gets what nobody waits for. With serial numbers they stay
 * together, since these belong to all of them. Nothing when the goods aren't expected.
 */
export function expectedParts(draft: Expecting, entered: NewLine): NewLine[] | undefined {
  const lines = expectedLines(draft, entered);
  const own = lines.find(({ source }) => isFrom(entered, source));
  if (!own) return;
  const { quantity, packQuantity } = entered.entered;
  if (entered.serials || quantity <= own.left) return [entered];
  const part = ({ article, extra, entered: terms }: NewLine, taken: number): NewLine => ({
    article,
    extra,
    entered: { ...terms, quantity: taken, packQuantity: packagesInProportion(packQuantity, quantity, taken) },
  });
  let rest = sum([quantity, -own.left]);
  const others = lines.flatMap((line) => {
    const taken = line === own ? 0 : Math.min(rest, line.left);
    rest = sum([rest, -taken]);
    return taken ? part(line.source, taken) : [];
  });
  const first = sum([own.left, rest]);
  return first ? [part(entered, first), ...others] : others;
}
