import type { MouseEvent, SyntheticEvent } from 'react';

type FieldEvent = SyntheticEvent<HTMLInputElement>;

/**
 * Has a new number replace the one in its field: all of it is selected until the user types, or touches it a second time to put the cursor into it.
 * By itself, "next" on a phone's keyboard and a finger put the cursor behind it, and 5 typed at 2,00 would be 2,005.
 */
export function selectedNumber() {
  let hasBegun = false;
  const isNumber = (field: HTMLInputElement) => field.inputMode === 'decimal';
  const select = (field: HTMLInputElement) => {
    if (isNumber(field) && !hasBegun && field === document.activeElement) field.select();
  };
  return {
    /** Another number has come under the cursor, as by a scan. */
    replace(field: HTMLInputElement) {
      hasBegun = false;
      select(field);
    },
    handlers: {
      onFocusCapture: ({ currentTarget }: FieldEvent) => select(currentTarget),
      onInputCapture: () => {
        hasBegun = true;
      },
      // A finger leaves selected what is selected.
      onMouseDown({ currentTarget: field, button }: MouseEvent<HTMLInputElement>) {
        if (isNumber(field) && hasBegun && button === 0) field.setSelectionRange(field.selectionEnd, field.selectionEnd);
      },
      onMouseUp(event: MouseEvent<HTMLInputElement>) {
        if (!isNumber(event.currentTarget) || hasBegun) return;
        event.preventDefault();
        select(event.currentTarget);
        hasBegun = true;
      },
      // Who looks into another app in the middle of a number goes on with it.
      onBlurCapture({ currentTarget }: FieldEvent) {
        if (currentTarget !== document.activeElement) hasBegun = false;
      },
    },
  };
}
