interface Tap {
  /** In milliseconds. */
  time: number;
  x: number;
  y: number;
  /** How many a mouse has counted in a row; fingers always count one. */
  count: number;
  isFinger: boolean;
}

/** In milliseconds and in pixels: nobody means two things by taps that follow each other so closely. */
const [soon, near] = [400, 30];

/** When a page or dialog opened or closed for the last time. */
let changedAt = 0;

export function noteLayerChange() {
  changedAt = performance.now();
}

/** Whether this is the second half of a double tap whose first half has opened or closed something. */
export function isStray(tap: Tap, first: Tap, changedAt: number): boolean {
  if (changedAt < first.time) return false;
  if (!tap.isFinger) return tap.count > 1;
  return tap.time - first.time < soon && Math.hypot(tap.x - first.x, tap.y - first.y) < near;
}

/** Stops the second half of a double tap on "yes" or "save": it isn't meant for what lies below. */
export function stopStrayTaps() {
  let last: Tap | undefined;
  const stopIfStray = (event: PointerEvent) => {
    const { timeStamp: time, clientX: x, clientY: y, detail: count, pointerType } = event;
    // Neither a finger nor a mouse: a key, or the app itself.
    if (!pointerType) return;
    const tap = { time, x, y, count, isFinger: pointerType !== 'mouse' };
    if (last && isStray(tap, last, changedAt)) {
      event.preventDefault();
      event.stopPropagation();
    } else last = tap;
  };
  addEventListener('click', stopIfStray, { capture: true });
}
