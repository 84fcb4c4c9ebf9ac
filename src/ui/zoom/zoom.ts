/** How a picture is moved and enlarged: seen from the middle of the screen, where it stands at first. */
export interface View {
  scale: number;
  x: number;
  y: number;
}

interface Point {
  x: number;
  y: number;
}

interface Size {
  width: number;
  height: number;
}

export const wholeView: View = { scale: 1, x: 0, y: 0 };
const largest = 8;

/** Enlarges around a point, which stays where it is. */
export function withZoom(view: View, factor: number, at: Point): View {
  const scale = Math.min(Math.max(view.scale * factor, 1), largest);
  const grown = scale / view.scale;
  return { scale, x: at.x + (view.x - at.x) * grown, y: at.y + (view.y - at.y) * grown };
}

/** Follows one finger, or two that also spread or close. */
export function withMovedFingers(view: View, before: readonly Point[], after: readonly Point[]): View {
  const [from, to] = [middle(before), middle(after)];
  const spread = distance(after) / distance(before) || 1;
  const moved = { ...view, x: view.x + to.x - from.x, y: view.y + to.y - from.y };
  return withZoom(moved, spread, to);
}

/** Keeps the picture on the screen: no edge of it comes further in than it must. */
export function withinScreen(view: View, screen: Size, picture: Size): View {
  const within = (offset: number, room: number, length: number) => {
    const most = Math.max(0, (length * view.scale - room) / 2);
    return Math.min(Math.max(offset, -most), most);
  };
  return {
    scale: view.scale,
    x: within(view.x, screen.width, picture.width),
    y: within(view.y, screen.height, picture.height),
  };
}

/** The size of a picture that is fitted into the screen. */
export function fittedSize(picture: Size, screen: Size): Size {
  const scale = Math.min(screen.width / picture.width, screen.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

const middle = (points: readonly Point[]): Point => ({
  x: points.reduce((sum, { x }) => sum + x, 0) / points.length,
  y: points.reduce((sum, { y }) => sum + y, 0) / points.length,
});

const distance = ([a, b]: readonly Point[]) => (a && b ? Math.hypot(a.x - b.x, a.y - b.y) : 1);
