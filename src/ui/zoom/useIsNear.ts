import { type RefObject, useEffect, useState } from 'react';

/** Whether a piece of something long is in sight or will soon be: only then it needs to be drawn. */
export function useIsNear(place: RefObject<HTMLElement | null>) {
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    const element = place.current as HTMLElement;
    const options = { root: scrollerOf(element), rootMargin: '100%' };
    const observer = new IntersectionObserver((entries) => setIsNear(!!entries.at(-1)?.isIntersecting), options);
    observer.observe(element);
    return () => observer.disconnect();
  }, [place]);
  return isNear;
}

function scrollerOf(element: HTMLElement): HTMLElement | null {
  const outer = element.parentElement;
  return !outer || /auto|scroll/.test(getComputedStyle(outer).overflowY) ? outer : scrollerOf(outer);
}
