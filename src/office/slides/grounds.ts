import type { Shape, ShapePlace } from './presentation.ts';

/** The shapes of a slide, from the back to the front, without the boxes on which no text lies. */
export const withoutBareGrounds = (shapes: readonly Shape[]): Shape[] =>
  shapes.filter(
    (shape, index) => !shape.isOnlyGround || shapes.slice(index + 1).some(({ text, place }) => text && liesOn(place, shape.place)),
  );

/** Whether the smaller one of two places lies at least half within the other; a text that only touches a shape stands beside it. */
function liesOn(one: ShapePlace, other: ShapePlace): boolean {
  const [a, b] = [roomOf(one), roomOf(other)];
  const shared = (from: 'left' | 'top', to: 'right' | 'bottom') => Math.max(Math.min(a[to], b[to]) - Math.max(a[from], b[from]), 0);
  const size = ({ left, top, right, bottom }: typeof a) => (right - left) * (bottom - top);
  return shared('left', 'right') * shared('top', 'bottom') * 2 >= Math.min(size(a), size(b));
}

/** The room that a turned shape takes on the slide. */
function roomOf({ x, y, width, height, turn }: ShapePlace) {
  const [across, up] = [Math.abs(Math.cos((turn * Math.PI) / 180)), Math.abs(Math.sin((turn * Math.PI) / 180))];
  const half = { width: (width * across + height * up) / 2, height: (width * up + height * across) / 2 };
  const middle = { x: x + width / 2, y: y + height / 2 };
  return { left: middle.x - half.width, right: middle.x + half.width, top: middle.y - half.height, bottom: middle.y + half.height };
}
