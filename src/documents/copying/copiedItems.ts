import type { Article } from '../../articles/article.ts';
import { sum } from '../../text/round.ts';
import { articleCode, type DraftItem, emptyLine, type NewItem } from '../drafts/draftItem.ts';
import { isActiveArticle, isInactiveSource, markInactiveSource } from '../drafts/shadowItems.ts';
import { articleForm } from '../drafts/storedItems.ts';
import { groupBy } from '../groupBy.ts';
import type { SourceLine } from './conversion.ts';

interface CopiedLines {
  isOrder: boolean;
  /** The document is only expected to contain them. */
  isShadowCopy: boolean;
  negateValues: boolean;
}

/** A line whose article isn't sold any more can't become an item: it stands beside them for reference. */
export function copiedItems(lines: readonly SourceLine[], { isShadowCopy, ...how }: CopiedLines) {
  const copied = lines.map((line) => itemFrom(line, how)).map((item) => (isActiveArticle(item) ? item : markInactiveSource(item)));
  const isShadow = (item: NewItem) => isShadowCopy || isInactiveSource(item);
  return { items: copied.filter((item) => !isShadow(item)), shadowItems: copied.filter(isShadow) };
}

function itemFrom(line: SourceLine, { isOrder, negateValues }: Omit<CopiedLines, 'isShadowCopy'>): NewItem {
  const { acKey, acIdent, anNo, anQty, anPackQty } = line;
  const article = articleFrom(line, isOrder);
  return {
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
  };
}

/** The article as the line has it. What was delivered keeps its price, also when somebody clears that of the new line. */
function articleFrom({ acIdent, acName, acNote, acUm, anPrice, acIdentNavigation }: SourceLine, isOrder: boolean): Article {
  const prices = isOrder ? {} : { anWsprice: anPrice, anRtPrice: anPrice };
  return articleForm.read({ ...acIdentNavigation, acIdent, acName, acNote, acUm, ...prices });
}

/** Items count upwards from 0, shadow items downwards from -1, also where a draft has some already. */
export const numberItems = (added: readonly NewItem[], items: readonly DraftItem[]) =>
  numberFrom(Math.max(-1, ...items.map(({ number }) => number)), 1, added);

export const numberShadows = (added: readonly NewItem[], shadowItems: readonly DraftItem[]) =>
  numberFrom(Math.min(0, ...shadowItems.map(({ number }) => number)), -1, added);

const numberFrom = (last: number, step: 1 | -1, added: readonly NewItem[]) =>
  added.map((item, index): DraftItem => ({ ...item, number: last + step * (index + 1) }));

/**
 * Adds each line to the item that is like it, if there is one, and otherwise puts it at the end. The item keeps its number and note, and gets to
 * know all that it comes from.
 */
export function accumulateItems(items: readonly DraftItem[], added: readonly DraftItem[], likeness: (item: DraftItem) => string) {
  const groups = groupBy(added, likeness);
  const grown = items.map((item) => {
    const more = groups.get(likeness(item));
    groups.delete(likeness(item));
    return more ? addUp([item, ...more]) : item;
  });
  return [...grown, ...[...groups.values()].map(addUp)];
}

/** What is expected of an article counts together, whatever it costs; what nobody can enter stands apart. */
export const shadowLikeness = (shadow: DraftItem) => `${isInactiveSource(shadow)}\n${articleCode(shadow)}`;

function addUp(items: readonly [DraftItem, ...DraftItem[]]): DraftItem {
  const [first] = items;
  const lines = items.map(({ entered }) => entered);
  return {
    ...first,
    entered: {
      ...first.entered,
      quantity: sum(lines.map(({ quantity }) => quantity)),
      packQuantity: sum(lines.map(({ packQuantity }) => packQuantity)),
      originPantheonDetails: lines.flatMap(({ originPantheonDetails }) => originPantheonDetails ?? []),
    },
  };
}
