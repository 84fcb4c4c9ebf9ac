import { useEffect, useEffectEvent } from 'react';
import { useIsOnTop } from './navigation.tsx';

/** What follows faster may come from a scanner, in milliseconds. */
const scannerPause = 100;

/** No code is shorter: whatever is, a person typed, however fast. */
const shortestCode = 3;

const controls = 'input, textarea, select, button, a, [role="button"], [contenteditable]';

/**
 * The page that calls this gets the keys of a terminal's keyboard while the user sees it and no field or button has the focus. What a scanner
 * types is no key: its first digit would open something.
 */
export function useKeys(press: (key: string) => void) {
  const isOnTop = useEffectEvent(useIsOnTop());
  const latest = useEffectEvent(press);
  useEffect(() => {
    const down = new Set<string>();
    /** Released while others may still follow. */
    let waiting: string[] = [];
    /** How many followed each other quickly. */
    let count = 0;
    let last = Number.NEGATIVE_INFINITY;
    let pause: ReturnType<typeof setTimeout> | undefined;

    const deliver = (key: string) => {
      if (isOnTop()) latest(key);
    };
    const settle = () => {
      clearTimeout(pause);
      pause = undefined;
      if (count >= shortestCode) down.clear();
      // One by one: the first may open a page, which then gets the others.
      else for (const key of waiting) setTimeout(deliver, 0, key);
      waiting = [];
      count = 0;
    };
    const pressed = ({ key, repeat, target, timeStamp }: KeyboardEvent) => {
      if (repeat) return;
      if (timeStamp - last >= scannerPause) settle();
      last = timeStamp;
      count++;
      clearTimeout(pause);
      pause = setTimeout(settle, scannerPause);
      if ((target as Element).closest(controls) || !isOnTop()) down.delete(key);
      else down.add(key);
    };
    const released = ({ key }: KeyboardEvent) => {
      if (!down.delete(key)) return;
      if (pause) waiting.push(key);
      else deliver(key);
    };
    // A button that was tapped keeps the focus in a browser, and would take the next key, also when what it opened has closed.
    const tapped = ({ detail }: MouseEvent) => {
      const { activeElement } = document;
      if (detail > 0 && isOnTop() && activeElement instanceof HTMLElement && activeElement.closest('button, [role="button"]'))
        activeElement.blur();
    };

    addEventListener('keydown', pressed);
    addEventListener('keyup', released);
    addEventListener('click', tapped, { capture: true });
    return () => {
      clearTimeout(pause);
      removeEventListener('keydown', pressed);
      removeEventListener('keyup', released);
      removeEventListener('click', tapped, { capture: true });
    };
  }, []);
}
