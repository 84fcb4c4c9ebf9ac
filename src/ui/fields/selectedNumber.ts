import type { MouseEvent, SyntheticEvent } from 'react';

type FieldEvent = SyntheticEvent<HTMLInputElement>;

/**
 * Has a new number replace the one in its field: all of it is selected until the user types, or touches it a second time to put the cursor into it.
 * By itself, "next" on a phone's keyboard and a finger put the cursor behind it, and 5 typed at 2,00 would be 2,005.
 */
export function selectedNumber() {
  let hasBegun = false;
  let lastTouch = { timeStamp: Number.NEGATIVE_INFINITY, clientX: 0, clientY: 0 };
  const select = (field: HTMLInputElement) => {
    if (!hasBegun && field === document.activeElement) field.select();
  };
  /** Another number has come under the cursor, as by a scan. */
  const replace = (field: HTMLInputElement) => {
    hasBegun = false;
    select(field);
  };
  return {
    replace,
    handlers: {
      onFocusCapture: ({ currentTarget }: FieldEvent) => select(currentTarget),
      onInputCapture({ currentTarget, nativeEvent }: FieldEvent) {
        // What the app writes itself, as when it takes a scanned code out again, is no typing.
        if (nativeEvent.isTrusted) hasBegun = true;
        else replace(currentTarget);
      },
      // What is selected stays so under a finger, and a mouse would drag it into the next field.
      onMouseDown({ currentTarget: field, button, clientX, clientY, timeStamp }: MouseEvent<HTMLInputElement>) {
        if (button !== 0) return;
        field.setSelectionRange(field.selectionEnd, field.selectionEnd);
        // Two quick taps mean the whole number. A finger doesn't hit the same place twice.
        const isDouble = timeStamp - lastTouch.timeStamp < 500 && Math.hypot(clientX - lastTouch.clientX, clientY - lastTouch.clientY) < 24;
        lastTouch = { timeStamp, clientX, clientY };
        if (hasBegun && !isDouble) return;
        hasBegun = true;
        // The button may be let go beside the field.
        const endTouch = (event: globalThis.MouseEvent) => {
          // A mouse may have marked some digits, but not where a hand only trembles.
          const isMarked = field.selectionStart !== field.selectionEnd && Math.abs(event.clientX - clientX) > 4;
          if (isMarked || field !== document.activeElement) return;
          event.preventDefault();
          field.select();
        };
        addEventListener('mouseup', endTouch, { once: true });
      },
      // Who looks into another app in the middle of a number goes on with it.
      onBlurCapture({ currentTarget }: FieldEvent) {
        if (currentTarget !== document.activeElement) hasBegun = false;
      },
    },
  };
}
