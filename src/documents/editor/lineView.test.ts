import { expect, test } from 'vitest';
import { article, draftLine } from '../drafts/testing.ts';
import { documentCards, toggleCodeFilter, toggleGrouping } from './lineView.ts';

const screw = article({ acIdent: 'VIJAK-8 ' });
const nut = article({ acIdent: 'MATICA' });
const grouping = { showArticlesGroupedByCodeButSeparate: true };
const draft = {
  items: [draftLine(screw, {}, 1), draftLine(nut, {}, 2), draftLine(screw, {}, 3)],
  shadowItems: [draftLine(nut, { quantity: 5 }, -1), draftLine(article({ acIdent: 'PODLOŽAK' }), { quantity: 5 }, -2)],
};

test.each([
  ['grouped by article', grouping, { isGrouped: true }, [[-2], [1, 3], [2]]],
  ['one by one', grouping, { isGrouped: false }, [[1], [2], [3]]],
  ['only one article', grouping, { isGrouped: false, codeFilter: ' VIJAK-8' }, [[1], [3]]],
  ['one by one after those of the chosen article were deleted', grouping, { isGrouped: false, codeFilter: 'ČAVAO' }, [[1], [2], [3]]],
  [
    'one by one where the type does not group',
    { showArticlesGroupedByCodeButSeparate: false },
    { isGrouped: true, codeFilter: 'MATICA' },
    [[-2], [1], [2], [3]],
  ],
])('lines are shown %s', (_, type, view, cards) => {
  expect(documentCards(draft, type, view).map((lines) => lines.map(({ number }) => number))).toEqual(cards);
});

test('choosing an article shows its lines, and choosing it again all', () => {
  const chosen = toggleCodeFilter({ isGrouped: true }, 'MATICA ');
  expect(chosen).toEqual({ isGrouped: false, codeFilter: 'MATICA ' });
  expect(toggleCodeFilter(chosen, 'MATICA')).toEqual({ isGrouped: false });
  expect(toggleCodeFilter({ isGrouped: true, codeFilter: '' }, '')).toEqual({ isGrouped: false, codeFilter: '' });
  expect(toggleGrouping(chosen)).toEqual({ isGrouped: true });
});
