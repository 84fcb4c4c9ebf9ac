import { areScansTaken, handOver, isMisplacedCard } from './scans.ts';
import { characterOf, completedCode, nothingTyped, whenOver, withCharacter } from './typing.ts';

type TextField = HTMLInputElement | HTMLTextAreaElement;

/** Stops waiting for the next character of what may be a code in a field; nothing while none is expected there. */
let stopWaiting: (() => void) | undefined;
const followers: (() => void)[] = [];

function letFollow() {
  stopWaiting?.();
  stopWaiting = undefined;
  for (const goOn of followers.splice(0)) goOn();
}

/**
 * Calls this at once, or as soon as no half code can stand in a field any more. Its end puts back all fields that got some of it, whatever else has come
 * into them meanwhile, and they must still be there.
 */
export const onceCodeIsTyped = (goOn: () => void): void => void (stopWaiting ? followers.push(goOn) : goOn());

export const afterTypedCode = () => new Promise<void>(onceCodeIsTyped);

/** Hears the scanners that type their codes, wherever the focus is. What isn't expected from a scanner stays as it was typed. */
export function listenToKeyboardScanner(isExpected: (code: string) => boolean) {
  let typing = nothingTyped;
  /** The text fields that got some of the code, and how to put them back: while it is typed, a page may open. */
  let fields = new Map<TextField, () => void>();
  /** It began in a field that can mean it. Never one for a quantity or a price: "1,00" and a code behind it would be 1,004 pieces. */
  let isMeantForField = false;

  const addCharacter = (event: KeyboardEvent, character: string) => {
    const { target } = event;
    typing = withCharacter(typing, character, event.timeStamp);
    const isFirst = typing.text === character;
    if (isFirst) {
      fields = new Map();
      isMeantForField = isTextField(target) && target.inputMode !== 'decimal';
    }
    if (isTextField(target)) fields.set(target, fields.get(target) ?? restoring(target));
    // A blank within a code must not press the button that has the focus.
    else if (character === ' ' && !isFirst && isExpected(typing.text)) event.preventDefault();
    if (!fields.size) return letFollow();
    stopWaiting?.();
    stopWaiting = whenOver(typing, letFollow);
  };

  const endCode = (event: KeyboardEvent) => {
    const code = completedCode(typing, event.timeStamp, fields.size > 0);
    typing = nothingTyped;
    // A text field keeps the code as if a person had typed it, if nobody takes scans.
    if (!code || !(isMisplacedCard(code) || (isExpected(code) && (!isMeantForField || areScansTaken())))) return;
    event.preventDefault();
    event.stopPropagation();
    // The first one last: what the others held may come from the half code in it.
    for (const restore of [...fields.values()].reverse()) restore();
    handOver(code, 'UNDEFINED');
  };

  const hear = (event: KeyboardEvent) => {
    if (event.key === 'Enter') {
      endCode(event);
      return letFollow();
    }
    const character = characterOf(event);
    if (character) addCharacter(event, character);
  };

  // First of all, before a page or a dialog answers to the Enter.
  addEventListener('keydown', hear, { capture: true });
}

/** A field whose value is chosen from a list takes no text: a blank opens that list, as it presses a button. */
const isTextField = (target: EventTarget | null): target is TextField =>
  target instanceof HTMLTextAreaElement ||
  (target instanceof HTMLInputElement &&
    target.ariaReadOnly !== 'true' &&
    !['button', 'checkbox', 'radio', 'range', 'submit'].includes(target.type));

/** Puts back what the field holds now. */
function restoring(field: TextField): () => void {
  const { value, selectionStart, selectionEnd } = field;
  return () => {
    // React overrides the element's own setter and would not notice.
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')?.set?.call(field, value);
    if (selectionStart !== null) field.setSelectionRange(selectionStart, selectionEnd);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
}
