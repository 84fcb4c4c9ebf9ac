import { numberOf, points } from '../package/units.ts';
import { inside, isTrue, type XmlElement } from '../package/xml.ts';
import type { ShapePlace } from './presentation.ts';

/** Moves what stands in a group to where the group puts it. */
export type Mover = (place: ShapePlace) => ShapePlace;

/** `transform` is the `a:xfrm` of a shape. */
export function placeOf(transform: XmlElement | undefined): ShapePlace | undefined {
  const [start, size] = [inside(transform, 'a:off')?.attributes, inside(transform, 'a:ext')?.attributes];
  if (!start || !size) return;
  return {
    x: points(start.x, 'emu') ?? 0,
    y: points(start.y, 'emu') ?? 0,
    width: points(size.cx, 'emu') ?? 0,
    height: points(size.cy, 'emu') ?? 0,
    turn: (numberOf(transform?.attributes.rot) ?? 0) / 60_000,
    isMirrored: isTrue(transform?.attributes.flipH),
    isUpsideDown: isTrue(transform?.attributes.flipV),
  };
}

/** A group has a room of its own for its shapes. It is stretched to the group's size, then mirrored and turned with all that is in it. */
export function moverOf(group: XmlElement | undefined, outer: Mover): Mover {
  const place = placeOf(group);
  if (!place) return outer;
  const [start, size] = [inside(group, 'a:chOff')?.attributes, inside(group, 'a:chExt')?.attributes];
  const inner = {
    x: points(start?.x, 'emu') ?? place.x,
    y: points(start?.y, 'emu') ?? place.y,
    width: points(size?.cx, 'emu') || place.width || 1,
    height: points(size?.cy, 'emu') || place.height || 1,
  };
  const scale = { x: place.width / inner.width, y: place.height / inner.height };
  const middle = { x: place.x + place.width / 2, y: place.y + place.height / 2 };
  const angle = (place.turn * Math.PI) / 180;
  return (shape) => {
    const width = shape.width * scale.x;
    const height = shape.height * scale.y;
    // From the middle of the group to that of the shape.
    const across = (place.x + (shape.x - inner.x) * scale.x + width / 2 - middle.x) * (place.isMirrored ? -1 : 1);
    const down = (place.y + (shape.y - inner.y) * scale.y + height / 2 - middle.y) * (place.isUpsideDown ? -1 : 1);
    const isTurnedBack = place.isMirrored !== place.isUpsideDown;
    return outer({
      x: middle.x + across * Math.cos(angle) - down * Math.sin(angle) - width / 2,
      y: middle.y + across * Math.sin(angle) + down * Math.cos(angle) - height / 2,
      width,
      height,
      turn: place.turn + (isTurnedBack ? -shape.turn : shape.turn),
      isMirrored: shape.isMirrored !== place.isMirrored,
      isUpsideDown: shape.isUpsideDown !== place.isUpsideDown,
    });
  };
}
