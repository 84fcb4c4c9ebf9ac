import { expect, test } from 'vitest';
import { type Drawing, inkedArea } from './drawing.ts';

const pad = { width: 360, height: 600 };
const line = (...points: [x: number, y: number][]) => points.map(([x, y]) => ({ x, y }));

test.each<[string, Drawing, object | undefined]>([
  ['nobody drew', [], undefined],
  ['a signature loses its margins', [line([100, 200], [220, 230]), line([150, 180])], { x: 48, y: 88, width: 64, height: 29 }],
  ['at the edges nothing is added', [line([0, 0], [360, 600])], { x: 0, y: 0, width: 180, height: 300 }],
  ['a dot stays in its place', [line([100, 100])], { x: 0, y: 0, width: 180, height: 300 }],
  ['a dash of 21 dots is cut out', [line([100, 100], [136, 100])], { x: 48, y: 48, width: 22, height: 4 }],
])('%s', (_, drawing, area) => expect(inkedArea(drawing, pad)).toEqual(area));
