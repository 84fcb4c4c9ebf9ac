import { separator } from './codes/symbologies.ts';
import { areScansTaken, handOver } from './scans.ts';
import { completedCode, nothingTyped, withCharacter } from './typing.ts';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Hears the scanners that type their codes, wherever the focus is. What isn't expected from a scanner stays as it was typed. */
export function listenToKeyboardScanner(isExpected: (code: string) => boolean) {
  let typing = nothingTyped;
  let restoreField: (() => void) | undefined;

  const addCharacter = (event: KeyboardEvent, character: string) => {
    typing = withCharacter(typing, character, event.timeStamp);
    if (typing.text === character) restoreField = isTextField(event.target) ? restorerOf(event.target) : undefined;
    // A blank within a code must not press the button that has the focus.
    else if (character === ' ' && !restoreField && isExpected(typing.text)) event.preventDefault();
  };

  const endCode = (event: KeyboardEvent) => {
    const code = completedCode(typing, event.timeStamp, restoreField !== undefined);
    typing = nothingTyped;
    // A text field keeps the code as if a person had typed it, if nobody takes scans.
    if (!code || !isExpected(code) || (restoreField && !areScansTaken())) return;
    event.preventDefault();
    event.stopPropagation();
    restoreField?.();
    handOver(code, 'UNDEFINED');
  };

  const hear = (event: KeyboardEvent) => {
    if (event.key === 'Enter') return endCode(event);
    const character = characterOf(event);
    if (character) addCharacter(event, character);
  };

  // First of all, before a page or a dialog answers to the Enter.
  addEventListener('keydown', hear, { capture: true });
}

/** The character that a key gives, with Shift applied; nothing for other keys, shortcuts and keys held down. */
function characterOf({ key, ctrlKey, altKey, metaKey, repeat }: KeyboardEvent): string | undefined {
  // Scanners type the separator so.
  if (ctrlKey && key === ']') return separator;
  if (key.length !== 1 || repeat || metaKey || (ctrlKey && !altKey)) return;
  return key;
}

const isTextField = (target: EventTarget | null): target is TextField =>
  target instanceof HTMLTextAreaElement ||
  (target instanceof HTMLInputElement && !['button', 'checkbox', 'radio', 'range', 'submit'].includes(target.type));

/** Remembers what the field holds; call the answer to put it back. */
function restorerOf(field: TextField) {
  const { value, selectionStart, selectionEnd } = field;
  return () => {
    // React overrides the element's own setter and would not notice.
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, value);
    field.dispatchEvent(new Event('input', { bubbles: true }));
    if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
  };
}
