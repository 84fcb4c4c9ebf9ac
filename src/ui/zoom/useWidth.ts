import { type RefObject, useLayoutEffect, useState } from 'react';

/** How much room a place has across; 0 until it was measured. */
export function useWidth(place: RefObject<HTMLElement | null>) {
  const [width, setWidth] = useState(0);
  useLayoutEffect(() => {
    const element = place.current as HTMLElement;
    const observer = new ResizeObserver(() => setWidth(element.clientWidth));
    observer.observe(element);
    return () => observer.disconnect();
  }, [place]);
  return width;
}
