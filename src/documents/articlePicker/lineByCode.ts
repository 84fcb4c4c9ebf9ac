import { isSameCode } from '../../scanning/codes/barcode.ts';
import type { DocumentType } from '../../session/user.ts';
import type { Draft } from '../drafts/draft.ts';
import type { DraftLine } from '../drafts/draftLine.ts';
import { comesBack } from '../drafts/returnedLines.ts';
import { isActiveArticle, linkableShadows } from '../drafts/shadowLines.ts';

export type KnownLines = Pick<Draft, 'items' | 'deletedItems' | 'shadowItems' | 'returnable' | 'negateValues' | 'reserved'>;

type LineSettings = Pick<DocumentType, 'disableUsingShadowItemAsItemBase'>;

export const lineWithCode = (draft: KnownLines, code: string, type: LineSettings) =>
  knownLine(
    draft,
    type,
    ({ article }) => article?.tHeSetItemExtItemSubj?.some((entry) => entry && isSameCode(entry.acCode, code)) ?? false,
  );

/**
 * The line whose article is wanted; else one whose goods can come back, or one that is only expected, where the document type lets it be taken up.
 */
export function knownLine(
  draft: KnownLines,
  { disableUsingShadowItemAsItemBase }: LineSettings,
  isWanted: (line: DraftLine) => boolean,
): DraftLine | undefined {
  const line =
    draft.items.find((entered) => isActiveArticle(entered) && isWanted(entered)) ??
    draft.returnable?.find((source) => isWanted(source) && comesBack(draft, source));
  if (line || disableUsingShadowItemAsItemBase) return line;
  return linkableShadows(draft).find(isWanted);
}
