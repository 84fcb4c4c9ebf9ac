import { type PointerEvent, type ReactEventHandler, useEffect, useRef, useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../frames/ErrorBox.tsx';
import css from './Zoomable.module.css';
import { fittedSize, type View, wholeView, withinScreen, withMovedFingers, withZoom } from './zoom.ts';

interface ZoomableProps {
  address: string;
  alt: string;
  /** The place on the screen out of which the picture grows. */
  openedFrom?: DOMRect;
}

/** A picture to look at closely. One that the browser can't draw says so. */
export function Zoomable(picture: ZoomableProps) {
  const { address } = picture;
  const [undrawable, setUndrawable] = useState<string>();
  if (address === undrawable) return <ErrorBox warning text={byKey('picture_not_drawn')} />;
  return <ZoomedPicture {...picture} onError={() => setUndrawable(address)} />;
}

/** Two fingers or the wheel enlarge, one finger moves, two taps go near and back. */
function ZoomedPicture({ address, alt, openedFrom, onError }: ZoomableProps & { onError: () => void }) {
  const [view, setView] = useState(wholeView);
  const frame = useRef<HTMLDivElement>(null);
  const image = useRef<HTMLImageElement>(null);
  const fingers = useRef(new Map<number, { x: number; y: number }>());
  /** When the last finger came down that did not draw; 0 when there is none. */
  const lastTap = useRef(0);

  const change = (next: (view: View) => View) => {
    const { clientWidth: width, clientHeight: height } = frame.current as HTMLElement;
    const { naturalWidth, naturalHeight } = image.current as HTMLImageElement;
    if (!naturalWidth) return;
    const picture = fittedSize({ width: naturalWidth, height: naturalHeight }, { width, height });
    setView((view) => withinScreen(next(view), { width, height }, picture));
  };
  const fromMiddle = ({ clientX, clientY }: { clientX: number; clientY: number }) => {
    const { left, top, width, height } = (frame.current as HTMLElement).getBoundingClientRect();
    return { x: clientX - left - width / 2, y: clientY - top - height / 2 };
  };

  const press = (event: PointerEvent) => {
    event.currentTarget.setPointerCapture(event.pointerId);
    const isSecondTap = fingers.current.size === 0 && event.timeStamp - lastTap.current < 300;
    const finger = fromMiddle(event);
    fingers.current.set(event.pointerId, finger);
    lastTap.current = isSecondTap ? 0 : event.timeStamp;
    if (isSecondTap) change((view) => (view.scale > 1 ? wholeView : withZoom(view, 2.5, finger)));
  };
  const move = (event: PointerEvent) => {
    if (!fingers.current.has(event.pointerId)) return;
    if (Math.hypot(event.movementX, event.movementY) > 4) lastTap.current = 0;
    const before = [...fingers.current.values()];
    fingers.current.set(event.pointerId, fromMiddle(event));
    const after = [...fingers.current.values()];
    change((view) => withMovedFingers(view, before, after));
  };
  const release = (event: PointerEvent) => void fingers.current.delete(event.pointerId);

  useEffect(() => {
    const element = frame.current as HTMLElement;
    const turn = (event: WheelEvent) => {
      // The browser would enlarge the whole page.
      event.preventDefault();
      const pointer = fromMiddle(event);
      change((view) => withZoom(view, Math.exp(-event.deltaY / 400), pointer));
    };
    element.addEventListener('wheel', turn, { passive: false });
    return () => element.removeEventListener('wheel', turn);
  });

  const grow: ReactEventHandler<HTMLImageElement> = ({ currentTarget: shown }) => {
    if (!openedFrom) return;
    const box = shown.getBoundingClientRect();
    const { width } = fittedSize({ width: shown.naturalWidth, height: shown.naturalHeight }, box);
    const x = openedFrom.x + openedFrom.width / 2 - box.x - box.width / 2;
    const y = openedFrom.y + openedFrom.height / 2 - box.y - box.height / 2;
    const small = `translate(${x}px, ${y}px) scale(${openedFrom.width / width})`;
    shown.animate([{ transform: small }, { transform: 'none' }], { duration: 200, easing: 'ease-out' });
  };

  return (
    <div ref={frame} className={css.picture} role="presentation" onPointerDown={press} onPointerMove={move} onLostPointerCapture={release}>
      <img
        ref={image}
        src={address}
        alt={alt}
        draggable={false}
        onLoad={grow}
        onError={onError}
        style={{ transform: `translate(${view.x}px, ${view.y}px) scale(${view.scale})` }}
      />
    </div>
  );
}
