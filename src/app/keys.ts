import { useEffect, useEffectEvent } from 'react';
import { useIsOnTop } from './navigation.tsx';

/** What follows faster was typed by a scanner, in milliseconds. */
const scannerPause = 100;

const controls = 'input, textarea, select, button, a, [role="button"], [contenteditable]';

/**
 * The page that calls this gets the keys of a terminal's keyboard while the user sees it and no field or button has the focus. What a scanner
 * types is no key: its first digit would open something.
 */
export function useKeys(press: (key: string) => void) {
  const isOnTop = useEffectEvent(useIsOnTop());
  const latest = useEffectEvent(press);
  useEffect(() => {
    let down: string | undefined;
    let last = Number.NEGATIVE_INFINITY;
    /** Released, and nothing has followed yet. */
    let waiting: { key: string; timer: ReturnType<typeof setTimeout> } | undefined;

    const deliver = (key: string) => {
      waiting = undefined;
      if (isOnTop()) latest(key);
    };
    const pressed = ({ key, repeat, target, timeStamp }: KeyboardEvent) => {
      const isFast = timeStamp - last < scannerPause;
      last = timeStamp;
      if (waiting) {
        clearTimeout(waiting.timer);
        const { key: before } = waiting;
        waiting = undefined;
        if (!isFast) deliver(before);
      }
      const isTaken = repeat || isFast || (target as Element).closest(controls) || !isOnTop();
      down = isTaken ? undefined : key;
    };
    const released = ({ key }: KeyboardEvent) => {
      if (key !== down) return;
      down = undefined;
      waiting = { key, timer: setTimeout(() => deliver(key), scannerPause) };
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
      clearTimeout(waiting?.timer);
      removeEventListener('keydown', pressed);
      removeEventListener('keyup', released);
      removeEventListener('click', tapped, { capture: true });
    };
  }, []);
}
