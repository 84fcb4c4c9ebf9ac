import type { DocumentType } from '../../../session/user.ts';
import { firstNonZero, sum } from '../../../text/round.ts';
import type { Draft } from '../../drafts/draft.ts';
import type { EditedLine } from '../../drafts/draftLine.ts';
import { quantityOf } from '../../drafts/lines.ts';
import { expectedCodes, shadowsByArticle } from '../../drafts/shadowLines.ts';

/** How much of the article the source documents expect, and how much of it other lines have already. */
export function expectation(draft: Draft, line: EditedLine) {
  const codeOf = expectedCodes(draft);
  const expected = quantityOf(shadowsByArticle(draft).get(codeOf(line)) ?? []);
  const entered = quantityOf(draft.items.filter((other) => other.number !== line.number && codeOf(other) === codeOf(line)));
  return { expected, entered, left: sum([expected, -entered]) };
}

/** With what a line begins when nobody has said how much of it there is. */
export function startQuantity(line: EditedLine, draft: Draft, type: DocumentType): number {
  const left = type.transferLeftOverQuantityAfterShadowCopyIntoQuantityField ? Math.max(0, expectation(draft, line).left) : 0;
  return firstNonZero(line.entered.quantity, left, type.defaultQuantity);
}
