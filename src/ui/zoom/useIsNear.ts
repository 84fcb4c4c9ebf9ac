import { type RefObject, useEffect, useState } from 'react';

/** Whether a piece of something long is in sight or will soon be: only then it needs to be drawn. `margin` is the part of the view that counts as near. */
export function useIsNear(place: RefObject<HTMLElement | null>, margin = '100%') {
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    const element = place.current as HTMLElement;
    const options = { root: scrollerOf(element), rootMargin: margin };
    const observer = new IntersectionObserver((entries) => setIsNear(!!entries.at(-1)?.isIntersecting), options);
    observer.observe(element);
    return () => observer.disconnect();
  }, [place, margin]);
  return isNear;
}

function scrollerOf(element: HTMLElement): HTMLElement | null {
  const outer = element.parentElement;
  return !outer || /auto|scroll/.test(getComputedStyle(outer).overflowY) ? outer : scrollerOf(outer);
}
