import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';

const smallest = 0.5;
const largest = 5;

export const heldZoom = (zoom: number) => Math.min(Math.max(zoom, smallest), largest);

/** Zooms what scrolls, with two fingers or with Ctrl and the wheel. What is between the fingers stays there; with buttons it is the middle. */
export function usePinch(view: RefObject<HTMLElement | null>, zoom: number, onZoom: (zoom: number) => void) {
  const shown = useRef(zoom);
  const fixed = useRef<{ x: number; y: number }>(undefined);

  useLayoutEffect(() => {
    if (zoom === shown.current) return;
    const element = view.current as HTMLElement;
    const grown = zoom / shown.current;
    const { x, y } = fixed.current ?? { x: element.clientWidth / 2, y: element.clientHeight / 2 };
    shown.current = zoom;
    fixed.current = undefined;
    element.scrollTo((element.scrollLeft + x) * grown - x, (element.scrollTop + y) * grown - y);
  }, [view, zoom]);

  const grow = useEffectEvent((factor: number, x: number, y: number) => {
    const next = heldZoom(zoom * factor);
    if (next === zoom) return;
    const { left, top } = (view.current as HTMLElement).getBoundingClientRect();
    fixed.current = { x: x - left, y: y - top };
    onZoom(next);
  });

  useEffect(() => {
    const element = view.current as HTMLElement;
    let distance = 0;
    const move = (event: TouchEvent) => {
      const [one, other] = event.touches;
      if (!one || !other) return;
      event.preventDefault();
      const next = Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY);
      if (distance) grow(next / distance, (one.clientX + other.clientX) / 2, (one.clientY + other.clientY) / 2);
      distance = next;
    };
    const end = () => {
      distance = 0;
    };
    const turn = (event: WheelEvent) => {
      if (!event.ctrlKey) return;
      event.preventDefault();
      grow(Math.exp(-event.deltaY / 400), event.clientX, event.clientY);
    };
    element.addEventListener('touchmove', move, { passive: false });
    element.addEventListener('touchend', end);
    element.addEventListener('wheel', turn, { passive: false });
    return () => {
      element.removeEventListener('touchmove', move);
      element.removeEventListener('touchend', end);
      element.removeEventListener('wheel', turn);
    };
  }, [view]);
}
