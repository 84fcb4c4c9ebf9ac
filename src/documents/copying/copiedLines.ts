import type { Article } from '../../articles/article.ts';
import { withTaxes } from '../../articles/taxes.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { articleCode, type DraftLine, emptyLine, type NewLine } from '../drafts/draftLine.ts';
import { mergeSerials } from '../drafts/mergedLine.ts';
import { isActiveArticle, isInactiveSource, withInactiveSource } from '../drafts/shadowLines.ts';
import { articleForm } from '../drafts/storedLines.ts';
import { withFixedTerms } from '../prices/offeredTerms.ts';
import type { SourceLine } from './conversion.ts';
import { copiedSerials } from './copiedSerials.ts';

interface CopiedLines {
  /** The articles keep their own prices, and another payer gets other terms. */
  keepsPrices?: boolean;
  /** The document is only expected to contain them. */
  isShadowCopy: boolean;
  negateValues: boolean;
  /**
   * The document takes the source's place, or takes back what it did. Then nothing may be missing: neither serial numbers nor what isn't sold any
   * more.
   */
  isWhole?: boolean;
  /** When the new document was begun. */
  createdAt?: string;
}

/**
 * The lines that a draft gets from its source. One whose article isn't sold any more is only copied for reference: it stands beside the
 * others.
 */
export function copiedLines(lines: readonly SourceLine[], { isShadowCopy, ...how }: CopiedLines) {
  const copied = lines
    .map((line) => lineFrom(line, how))
    .map((line) => (how.isWhole || isActiveArticle(line) ? line : withInactiveSource(line)));
  const isShadow = (line: NewLine) => isShadowCopy || isInactiveSource(line);
  return { items: copied.filter((line) => !isShadow(line)), shadowItems: copied.filter(isShadow) };
}

function lineFrom(line: SourceLine, { keepsPrices, negateValues, isWhole, createdAt = '' }: Omit<CopiedLines, 'isShadowCopy'>): NewLine {
  const { acKey, acIdent, anNo, anQty, anPackQty } = line;
  const article = articleFrom(line, keepsPrices);
  const copied: NewLine = {
    article,
    entered: {
      ...emptyLine(article),
      originPantheonAnNo: anNo,
      originPantheonDetails: [{ acKey, anNo }],
      quantity: negateValues ? 0 - anQty : anQty,
      rebate1: line.anRebate1,
      rebate2: line.anRebate2,
      rebate3: line.anRebate3,
      pantheonAcIdent: acIdent,
      note: line.acNote,
      price: line.anPrice,
      packQuantity: negateValues ? 0 - anPackQty : anPackQty,
    },
    serials: isWhole ? copiedSerials(line, { negateValues, createdAt }) : undefined,
  };
  return keepsPrices ? copied : withFixedTerms(copied);
}

/** The article as the line has it. */
function articleFrom({ acIdent, acName, acNote, acUm, anPrice, acIdentNavigation }: SourceLine, keepsPrices?: boolean): Article {
  const article = articleForm.read({ ...acIdentNavigation, acIdent, acName, acNote, acUm });
  return keepsPrices ? article : withFixedPrice(article, anPrice);
}

/** What was delivered keeps its price, also when somebody clears that of the new line, or if it was free. */
export function withFixedPrice(article: Article, price: number): Article {
  const prices = { anRtPrice: price, anWsprice: price, anWsprice2: price, anSalePrice: withTaxes(price, article) };
  return { ...article, ...prices, tHeSetItemPriceForWrh: null, tHeSetSubjPriceItem: [] };
}

/** Numbers new lines upwards from 0, after those that the draft has already. Shadow lines count downwards from -1. */
export const withLineNumbers = (added: readonly NewLine[], lines: readonly DraftLine[]) =>
  numberFrom(Math.max(-1, ...lines.map(({ number }) => number)), 1, added);

export const withShadowNumbers = (added: readonly NewLine[], shadows: readonly DraftLine[]) =>
  numberFrom(Math.min(0, ...shadows.map(({ number }) => number)), -1, added);

const numberFrom = (last: number, step: 1 | -1, added: readonly NewLine[]) =>
  added.map((line, index): DraftLine => ({ ...line, number: last + step * (index + 1) }));

/**
 * Adds each new line to the one that is like it, if there is one, and otherwise puts it at the end. The line that is there keeps its number and
 * note, and gets to know all that it comes from.
 */
export function withAddedUp(lines: readonly DraftLine[], added: readonly DraftLine[], likeness: (line: DraftLine) => string) {
  const groups = groupBy(added, likeness);
  const grown = lines.map((line) => {
    const more = groups.get(likeness(line));
    groups.delete(likeness(line));
    return more ? addUp([line, ...more]) : line;
  });
  return [...grown, ...[...groups.values()].map(addUp)];
}

/** Expected lines with the same text count together: those of one article, whatever it costs, but not those that nobody can enter. */
export const shadowLikeness = (shadow: DraftLine) => `${isInactiveSource(shadow)}\n${articleCode(shadow)}`;

function addUp(lines: readonly [DraftLine, ...DraftLine[]]): DraftLine {
  const [first] = lines;
  const entered = lines.map(({ entered }) => entered);
  const serials = mergeSerials(lines.map((line) => line.serials));
  return {
    ...first,
    serials: serials && { ...serials, quantityReached: lines.every((line) => line.serials?.quantityReached) },
    entered: {
      ...first.entered,
      quantity: sum(entered.map(({ quantity }) => quantity)),
      packQuantity: sum(entered.map(({ packQuantity }) => packQuantity)),
      originPantheonDetails: entered.flatMap(({ originPantheonDetails }) => originPantheonDetails ?? []),
    },
  };
}
