import { expect, test } from 'vitest';
import { loadedWorkOrder } from '../editor/testing.ts';
import type { AnyLineKind } from './lineKinds.ts';
import { linesOfKind, withLine, withoutLine } from './merging.ts';
import { reclaimable } from './reclaimable.ts';

const line = (anNo: number, acNote = '') => ({ anNo, acNote });
const lines = [line(1), line(2), line(3)];
const kind = { list: 'workServices', numberOf: (line: object) => (line as { anNo: number }).anNo } satisfies Partial<AnyLineKind>;

test.each([
  ['a new one comes last', line(4), false, [...lines, line(4)]],
  ['a changed one keeps its place', line(2, 'x'), false, [line(1), line(2, 'x'), line(3)]],
  ['changed material moves to the end', line(2, 'x'), true, [line(1), line(3), line(2, 'x')]],
])('of saved lines %s', (_, saved, movesToEnd, expected) => {
  const merged = withLine(loadedWorkOrder({}, { workServices: lines }), saved, { ...kind, movesToEnd });
  expect(linesOfKind(merged, kind)).toEqual(expected);
  expect(linesOfKind(withoutLine(merged, saved, kind), kind)).not.toContainEqual(saved);
});

const device = (acIdent: string, anQty: number, acSetOfItem = ' 200 ') => ({ acIdent, anQty, acSetOfItem });

test.each([
  ['one of two pieces', [device('A', 2)], [{ acIdent: 'A', anQty: 1 }], ['A']],
  [
    'both pieces',
    [device('A', 2)],
    [
      { acIdent: 'A', anQty: 1 },
      { acIdent: 'A', anQty: 1 },
    ],
    [],
  ],
  ['one that two devices share', [device('A', 1), device('A', 1)], [{ acIdent: 'A', anQty: 1 }], []],
  ['nothing, of which some isn’t a device', [device('A', 1), device('B', 1, '201')], [], ['A']],
])('after %s was reclaimed, what is left can be', (_, workReceptions, workReclamations, expected) => {
  const left = reclaimable(loadedWorkOrder({}, { workReceptions, workReclamations }));
  expect(left.map(({ acIdent }) => acIdent)).toEqual(expected);
});
