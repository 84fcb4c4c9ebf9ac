import { expect, test } from 'vitest';
import { fittedSize, wholeView, withinScreen, withMovedFingers, withZoom } from './zoom.ts';

const screen = { width: 360, height: 720 };

test('what lies under the finger stays there while the picture grows', () => {
  const view = { scale: 2, x: 30, y: -10 };
  const finger = { x: 100, y: 40 };
  const onPicture = ({ scale, x, y }: typeof view) => ({ x: (finger.x - x) / scale, y: (finger.y - y) / scale });
  const larger = withZoom(view, 1.5, finger);
  expect(larger.scale).toBe(3);
  expect(onPicture(larger)).toEqual(onPicture(view));
});

test('a picture is never smaller than the screen and never enlarged without end', () => {
  expect(withZoom(wholeView, 0.5, { x: 90, y: 0 })).toEqual(wholeView);
  expect(withZoom(wholeView, 100, { x: 0, y: 0 }).scale).toBe(8);
});

test('one finger moves the picture, two spreading fingers enlarge it around their middle', () => {
  expect(withMovedFingers(wholeView, [{ x: 0, y: 0 }], [{ x: 15, y: -5 }])).toEqual({ scale: 1, x: 15, y: -5 });
  const apart = [
    { x: -20, y: 0 },
    { x: 20, y: 0 },
  ];
  const further = apart.map(({ x, y }) => ({ x: x * 2, y }));
  expect(withMovedFingers(wholeView, apart, further)).toEqual({ scale: 2, x: 0, y: 0 });
});

test('a picture can be moved only as far as it is larger than the screen', () => {
  const picture = fittedSize({ width: 2000, height: 1000 }, screen);
  expect(picture).toEqual({ width: 360, height: 180 });
  expect(withinScreen({ scale: 1, x: 50, y: 50 }, screen, picture)).toEqual({ scale: 1, x: 0, y: 0 });
  expect(withinScreen({ scale: 2, x: -500, y: 50 }, screen, picture)).toEqual({ scale: 2, x: -180, y: 0 });
});
