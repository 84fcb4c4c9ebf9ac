import { separator } from './codes/symbologies.ts';

/** Characters that followed each other without a pause. Times are milliseconds, as the key events carry them. */
interface Typing {
  text: string;
  /** How long it took, with no pause counted as more than the longest of a person. */
  spent: number;
  end: number;
}

const longestPause = 100;
/** No person types a whole code so fast. For each character. */
const scannerPace = 50;

export const nothingTyped: Typing = { text: '', spent: 0, end: Number.NEGATIVE_INFINITY };

/** So long after the last character, another one or the Enter still belongs to it. A scanner may falter, by a weak radio or at a busy till. */
const pauseWithin = ({ text, spent }: Typing): number => (text.length > 2 && spent <= (text.length - 1) * scannerPace ? 300 : longestPause);

export const goesOn = (typing: Typing, time: number): boolean => time - typing.end <= pauseWithin(typing);

/**
 * Calls this once nothing can belong to it any more; call the answer to stop that. While the device was busy, keys may have come that nobody has
 * heard yet: then it waits anew.
 */
export function whenOver(typing: Typing, end: () => void): () => void {
  const longest = pauseWithin(typing);
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    const due = performance.now() + longest;
    timer = setTimeout(() => (performance.now() - due < longest / 2 ? end() : wait()), longest);
  };
  wait();
  return () => clearTimeout(timer);
}

const spentUntil = ({ spent, end }: Typing, time: number) => spent + Math.min(time - end, longestPause);

export function withCharacter(before: Typing, character: string, time: number): Typing {
  if (!goesOn(before, time)) return { text: character, spent: 0, end: time };
  return { text: before.text + character, spent: spentUntil(before, time), end: time };
}

/**
 * The code that an Enter at this time completes. In a text field only what no person types so fast is a code: at least four characters at
 * 50 ms each.
 */
export function completedCode(typing: Typing, time: number, inField: boolean): string | undefined {
  const { text } = typing;
  if (!goesOn(typing, time)) return;
  if (inField && (text.length < 4 || spentUntil(typing, time) > text.length * scannerPace)) return;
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
