import type { Article } from '../../articles/article.ts';
import type { DocumentType } from '../../session/user.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import type { Draft } from './draft.ts';
import { articleCode, type EditedLine, type NewLine, sourceOf } from './draftLine.ts';

// Shadows are the lines of source documents that a document is expected to contain. They stand beside its own lines.

const blockReason = 'vamo.shadowItem.promotionBlockReason';
const inactiveSource = 'inactiveSourceArticle';

export const isActiveArticle = ({ article }: { article?: Pick<Article, 'acActive'> | null }) => article?.acActive?.trim() === 'T';

/** Whether an expected line stands for an article that isn't sold any more. Such a line is shown for reference only. */
export const isInactiveSource = ({ extra }: Pick<NewLine, 'extra'>) => extra?.[blockReason] === inactiveSource;

export const withInactiveSource = <T extends NewLine>(line: T): T => ({
  ...line,
  extra: { ...line.extra, [blockReason]: inactiveSource },
});

type WithShadows = Pick<Draft, 'shadowItems'>;

export const linkableShadows = ({ shadowItems = [] }: WithShadows) => shadowItems.filter((shadow) => !isInactiveSource(shadow));

/** The expected lines by the code of their article; `quantityOf` adds them up. */
export const shadowsByArticle = (draft: WithShadows) => groupBy(linkableShadows(draft), articleCode);

/** Tells for which expected article a line is there: for its own, or for the one in whose place somebody has put it. */
export function expectedCodes(draft: WithShadows): (line: NewLine) => string | undefined {
  const codes = new Map(linkableShadows(draft).map((shadow) => [sourceOf(shadow), articleCode(shadow)]));
  return (line) => (sourceOf(line) && codes.get(sourceOf(line))) || articleCode(line);
}

/** The expected lines for which nobody has entered anything yet, and those that nobody can enter. */
export function shadowsWithoutLines(draft: WithShadows & Pick<Draft, 'items'>) {
  const { items, shadowItems = [] } = draft;
  const entered = new Set(items.map(expectedCodes(draft)));
  return shadowItems.filter((shadow) => isInactiveSource(shadow) || !entered.has(articleCode(shadow)));
}

/** Why an expected line can't be taken up; nothing when it can. */
export function promotionBlock(
  line: EditedLine,
  { disableUsingShadowItemAsItemBase }: Pick<DocumentType, 'disableUsingShadowItemAsItemBase'>,
) {
  if (isInactiveSource(line)) return 'inactiveSourceArticle';
  const isShadow = line.number !== undefined && line.number < 0;
  return disableUsingShadowItemAsItemBase && isShadow ? 'documentTypeDisallowsPromotion' : undefined;
}
