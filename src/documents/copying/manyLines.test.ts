import { beforeEach, expect, test } from 'vitest';
import { type DraftLine, termsOf } from '../drafts/draftLine.ts';
import { mergeLines } from '../drafts/mergedLine.ts';
import { article, draftLine, picked, withSerials } from '../drafts/testing.ts';
import { withAddedUp } from './copiedLines.ts';

// Adding a line must not mean to go through all others again: documents have hundreds of them, and terminals are slow.

let looks = 0;
beforeEach(() => {
  looks = 0;
});

/** A record that counts how often somebody looks at one of its fields. */
const watched = <T extends object>(record: T, field: keyof T): T => {
  const value = record[field];
  const get = () => {
    looks++;
    return value;
  };
  return Object.defineProperty(record, field, { get, enumerable: true });
};

const lines = Array.from({ length: 1000 }, (_, number): DraftLine => {
  const sold = watched(article({ acIdent: `VIJAK-${number}` }), 'acIdent');
  return withSerials(draftLine(sold, { quantity: 0.3 }, number), watched(picked(`A-${number}`), 'serialNumber'));
});

test('a thousand lines are added up with a thousand others', () => {
  const added = withAddedUp(lines, lines, termsOf);
  expect(looks).toBeLessThan(10_000);
  expect([added.length, added.at(-1)?.entered.quantity]).toEqual([1000, 0.6]);
});

test('a thousand lines become one, with all their serial numbers', () => {
  const { entered, serials } = mergeLines(lines as [DraftLine, ...DraftLine[]]);
  expect(looks).toBeLessThan(10_000);
  expect([entered.quantity, serials?.serials.length]).toEqual([300, 1000]);
});
