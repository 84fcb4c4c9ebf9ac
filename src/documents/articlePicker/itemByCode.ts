import { isSameCode } from '../../scanning/codes/barcode.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import type { DraftItem } from '../drafts/draftItem.ts';
import { isActiveArticle, linkableShadows } from '../drafts/shadowItems.ts';

/** The item whose article has this code; else a line that is only expected, where the document type lets it become an item. */
export function itemWithCode(
  draft: Pick<Draft, 'items' | 'shadowItems'>,
  code: string,
  { disableUsingShadowItemAsItemBase }: Pick<DocumentType, 'disableUsingShadowItemAsItemBase'>,
): DraftItem | undefined {
  const hasCode = ({ article }: DraftItem) => article?.tHeSetItemExtItemSubj?.some((entry) => entry && isSameCode(entry.acCode, code));
  const item = draft.items.find((entered) => isActiveArticle(entered) && hasCode(entered));
  if (item || disableUsingShadowItemAsItemBase) return item;
  return linkableShadows(draft).find(hasCode);
}
