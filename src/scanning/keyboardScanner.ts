import { areScansTaken, handOver, isMisplacedCard } from './scans.ts';
import { characterOf, completedCode, nothingTyped, withCharacter } from './typing.ts';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Hears the scanners that type their codes, wherever the focus is. What isn't expected from a scanner stays as it was typed. */
export function listenToKeyboardScanner(isExpected: (code: string) => boolean) {
  let typing = nothingTyped;
  /** The text field in which the code began, if any. */
  let field: FieldBefore | undefined;

  const addCharacter = (event: KeyboardEvent, character: string) => {
    typing = withCharacter(typing, character, event.timeStamp);
    if (typing.text === character) field = isTextField(event.target) ? fieldBefore(event.target) : undefined;
    // A blank within a code must not press the button that has the focus.
    else if (character === ' ' && !field && isExpected(typing.text)) event.preventDefault();
  };

  const endCode = (event: KeyboardEvent) => {
    const code = completedCode(typing, event.timeStamp, field !== undefined);
    typing = nothingTyped;
    // A text field keeps the code as if a person had typed it, if nobody takes scans.
    if (!code || !(isMisplacedCard(code) || (isExpected(code) && (!field?.holdsCodes || areScansTaken())))) return;
    event.preventDefault();
    event.stopPropagation();
    field?.restore();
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

const isTextField = (target: EventTarget | null): target is TextField =>
  target instanceof HTMLTextAreaElement ||
  (target instanceof HTMLInputElement && !['button', 'checkbox', 'radio', 'range', 'submit'].includes(target.type));

interface FieldBefore {
  /** Never a field for a quantity or a price: "1,00" and a code behind it would be 1,004 pieces. */
  holdsCodes: boolean;
  /** Puts back what the field held before the code. */
  restore: () => void;
}

function fieldBefore(field: TextField): FieldBefore {
  const { value, selectionStart, selectionEnd, inputMode } = field;
  return {
    holdsCodes: inputMode !== 'decimal',
    restore() {
      // React overrides the element's own setter and would not notice.
      Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, value);
      field.dispatchEvent(new Event('input', { bubbles: true }));
      if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
    },
  };
}
