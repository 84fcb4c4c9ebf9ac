import { isSameCode } from '../../scanning/codes/barcode.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import type { DraftLine } from '../drafts/draftLine.ts';
import { isActiveArticle, linkableShadows } from '../drafts/shadowLines.ts';

/** The line whose article has this code; else a line that is only expected, where the document type lets it be taken up. */
export function lineWithCode(
  draft: Pick<Draft, 'items' | 'shadowItems'>,
  code: string,
  { disableUsingShadowItemAsItemBase }: Pick<DocumentType, 'disableUsingShadowItemAsItemBase'>,
): DraftLine | undefined {
  const hasCode = ({ article }: DraftLine) => article?.tHeSetItemExtItemSubj?.some((entry) => entry && isSameCode(entry.acCode, code));
  const line = draft.items.find((entered) => isActiveArticle(entered) && hasCode(entered));
  if (line || disableUsingShadowItemAsItemBase) return line;
  return linkableShadows(draft).find(hasCode);
}
