import type { KeyboardEvent, MouseEvent } from 'react';
import { useOverlay } from './overlay.ts';

const controls = 'button, a, input, select, textarea, label, [role="button"]';

/** The veil stops the user's clicks, but not their keys. A key that was stopped belongs to a scanner's code, or has pressed something else. */
export function pressByKey(event: KeyboardEvent, button: HTMLElement | null) {
  const isMeant = !event.defaultPrevented && !event.repeat && !useOverlay.getState().works.length;
  event.preventDefault();
  if (isMeant) button?.click();
}

/** Makes a card or row one big button, for finger, mouse and keyboard. Buttons inside of it still act for themselves. */
export function pressable(onPress: (() => unknown) | undefined) {
  if (!onPress) return {};
  return {
    role: 'button',
    tabIndex: 0,
    onClick: (event: MouseEvent) => {
      if ((event.target as Element).closest(controls) === event.currentTarget) onPress();
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.target !== event.currentTarget || event.repeat || (event.key !== 'Enter' && event.key !== ' ')) return;
      event.preventDefault();
      if (!useOverlay.getState().works.length) onPress();
    },
  };
}
