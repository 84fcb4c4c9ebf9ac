import type { Article } from '../../../articles/article.ts';
import type { Barcode } from '../../../scanning/codes/barcode.ts';
import { missingFields, serialFields } from '../../../serialNumbers/serialFields.ts';
import { type SerialRules, textsOfGoods, textsOnLabels } from '../../../serialNumbers/serialNumbers.ts';
import type { Refusal } from '../../../text/refusal.ts';
import { isSameArticle } from '../../drafts/draftLine.ts';

/** GS1 labels that belong to one line: the article's own, its batch, its weight. They are gathered until they tell all. */
export interface GatheredLabels {
  scanned: readonly Barcode[];
  /** Known as soon as one of them names it. */
  article?: Article;
  /** Why the serial number that they tell can't be taken. */
  problem?: Refusal;
}

/** Whether a label tells more of an article, but not which one it is. */
export const isAddition = ({ elements, articleNumber, sscc }: Barcode) => !!elements && !articleNumber && !sscc;

/**
 * The gathered labels with one more. Another article takes the place of the first: it keeps the labels that name none, and not what the
 * first one's own said.
 */
export function withLabel({ scanned, article }: GatheredLabels, label: Barcode, found: Article | undefined): GatheredLabels {
  const isOther = article && found && !isSameArticle({ article }, { article: found });
  return { scanned: [...(isOther ? scanned.filter(isAddition) : scanned), label], article: found ?? article };
}

/** The fields of the article's serial number, and their texts as far as the labels tell them. */
export function toldFields({ scanned, article }: GatheredLabels, rules?: SerialRules) {
  const fields = article && article.acSerialNo?.trim() !== 'N' ? serialFields(article) : [];
  const texts = rules ? textsOfGoods(fields, scanned, rules) : textsOnLabels(fields, scanned, article?.acSerialNo);
  return { fields, texts, missing: missingFields(fields, texts) };
}
