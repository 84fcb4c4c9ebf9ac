import { expect, test } from 'vitest';
import type { DocumentType } from '../../../session/user.ts';
import { article, draftLine } from '../../drafts/testing.ts';
import { lineTexts, moreOf, withTyped } from './lineTexts.ts';

test('quantity and packages follow each other', () => {
  const type = { quantityDecimalPlaces: 2 } as DocumentType;
  const texts = lineTexts(draftLine(article()), {}, type);
  const byPieces = withTyped(texts, { quantity: '30' }, 12, type);
  const byPackages = withTyped(texts, { packages: '3' }, 12, type);
  const apart = withTyped(texts, { packages: '3' }, 0, type);
  expect([byPieces.packages, byPackages.quantity, apart.quantity]).toEqual(['2,50', '36,00', '0,00']);
  expect(moreOf(byPackages, -5, type)).toBe('31,00');
});

test('a field has the whole quantity, also of goods that were weighed more exactly than others are counted', () => {
  const type = { quantityDecimalPlaces: 2 } as DocumentType;
  const textOf = (quantity: number) => lineTexts(draftLine(article(), { quantity }), {}, type).quantity;
  expect([1.234, 2, 0].map(textOf)).toEqual(['1,234', '2,00', '0,00']);
});
