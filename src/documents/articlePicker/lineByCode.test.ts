import { expect, test } from 'vitest';
import type { Article } from '../../articles/article.ts';
import { withInactiveSource } from '../drafts/shadowLines.ts';
import { article, draftLine } from '../drafts/testing.ts';
import { lineWithCode } from './lineByCode.ts';

const withCode = (number: number, acCode: string, acActive = 'T') =>
  draftLine(article({ acActive, tHeSetItemExtItemSubj: [null, { acCode }] as Article['tHeSetItemExtItemSubj'] }), { quantity: 1 }, number);

const draft = {
  negateValues: true,
  items: [withCode(1, '111', 'F'), withCode(2, '111'), withCode(3, '222')],
  returnable: [withCode(4, '444', 'F')],
  shadowItems: [withInactiveSource(withCode(-1, '333')), withCode(-2, '333'), withCode(-3, '222')],
};

test.each([
  ['an article that is sold', '111', false, 2],
  ['an entered line before an expected one', '222', false, 3],
  ['an expected item', '333', false, -2],
  ['no expected line where they must not be used', '333', true, undefined],
  ['an article that comes back', '444', true, 4],
  ['nothing for another code', '1111', false, undefined],
])('finds %s', (_, code, disableUsingShadowItemAsItemBase, number) => {
  expect(lineWithCode(draft, code, { disableUsingShadowItemAsItemBase })?.number).toBe(number);
});
