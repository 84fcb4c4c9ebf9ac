import { separator } from './codes/symbologies.ts';

/** Characters that followed each other without a pause. Times are milliseconds, as the key events carry them. */
interface Typing {
  text: string;
  start: number;
  end: number;
}

const longestPause = 100;

export const nothingTyped: Typing = { text: '', start: 0, end: Number.NEGATIVE_INFINITY };

export function withCharacter(before: Typing, character: string, time: number): Typing {
  if (time - before.end > longestPause) return { text: character, start: time, end: time };
  return { text: before.text + character, start: before.start, end: time };
}

/**
 * The code that an Enter at this time completes. In a text field only what no person types so fast is a code: at least four characters at
 * 50 ms each.
 */
export function completedCode({ text, start, end }: Typing, time: number, inField: boolean): string | undefined {
  if (time - end > longestPause) return;
  if (inField && (text.length < 4 || (time - start) / text.length > 50)) return;
  return text;
}

type Key = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'altKey' | 'metaKey' | 'repeat'>;

/** The character that a key gives, with Shift applied; nothing for other keys, shortcuts and keys held down. */
export function characterOf({ key, code, ctrlKey, altKey, metaKey, repeat }: Key): string | undefined {
  // Scanners type the separator as Ctrl and the key that has ] on an American keyboard. Ctrl and Alt together are AltGr, which gives a character.
  if (ctrlKey && !altKey && (key === ']' || code === 'BracketRight')) return separator;
  if (key.length !== 1 || repeat || metaKey || (ctrlKey && !altKey)) return;
  return key;
}
