import { isSameCode } from '../../scanning/codes/barcode.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import type { DraftLine } from '../drafts/draftLine.ts';
import { comesBack } from '../drafts/returnedLines.ts';
import { isActiveArticle, linkableShadows } from '../drafts/shadowLines.ts';

export type KnownLines = Pick<Draft, 'items' | 'shadowItems' | 'returnable' | 'negateValues' | 'reserved'>;

/**
 * The line whose article has this code; else one whose goods can come back, or one that is only expected, where the document type lets it be taken
 * up.
 */
export function lineWithCode(
  draft: KnownLines,
  code: string,
  { disableUsingShadowItemAsItemBase }: Pick<DocumentType, 'disableUsingShadowItemAsItemBase'>,
): DraftLine | undefined {
  const hasCode = ({ article }: DraftLine) => article?.tHeSetItemExtItemSubj?.some((entry) => entry && isSameCode(entry.acCode, code));
  const line =
    draft.items.find((entered) => isActiveArticle(entered) && hasCode(entered)) ??
    draft.returnable?.find((source) => hasCode(source) && comesBack(draft, source));
  if (line || disableUsingShadowItemAsItemBase) return line;
  return linkableShadows(draft).find(hasCode);
}
