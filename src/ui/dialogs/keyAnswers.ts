import { goesOn, nothingTyped, withCharacter } from '../../scanning/typing.ts';

type KeyAnswer = 'yes' | 'no';

const answers: Record<string, KeyAnswer | undefined> = { Enter: 'yes', Escape: 'no', Backspace: 'no', Abort: 'no', Cancel: 'no' };

/** In milliseconds. Nobody types a character, reads the question that has opened since, and answers it in less. */
const readingTime = 600;

/** So many characters before an Enter are one. Who has typed something goes on, be it with a single digit for the quantity. */
const slip = 2;

/**
 * The answers that a terminal's keys give to a question. A key counts when it is let go, and only if it was pressed here too: the press that opened
 * the question must not answer it, and neither must a code that is scanned meanwhile, nor what people type who haven't seen the question.
 */
export function keyAnswers({ isTyping: wasTyping, lastCharacter } = { isTyping: false, lastCharacter: Number.NEGATIVE_INFINITY }) {
  let pressed = '';
  let typing = nothingTyped;
  /** Since the last Enter. */
  let characters = 0;
  let isTyping = wasTyping;
  return {
    press({ key, repeat, timeStamp }: Pick<KeyboardEvent, 'key' | 'repeat' | 'timeStamp'>) {
      if (repeat) return;
      const isUnread = timeStamp - lastCharacter < readingTime;
      const endsText = key === 'Enter' && (characters > (isTyping ? 0 : slip) || isUnread || goesOn(typing, timeStamp));
      pressed = endsText ? '' : key;
      if (key === 'Enter') {
        isTyping = endsText;
        characters = 0;
      }
      if (key.length !== 1) return;
      characters++;
      typing = withCharacter(typing, key, timeStamp);
    },
    release: ({ key }: Pick<KeyboardEvent, 'key'>) => (key === pressed ? answers[key] : undefined),
    /** For a question that opens now, perhaps between a quantity and its Enter. */
    typed: () => ({ isTyping: isTyping || characters >= slip, lastCharacter: characters ? typing.end : Number.NEGATIVE_INFINITY }),
  };
}

/** What is typed in all places: an article's code may open the question into which its quantity goes. */
export const everywhere = keyAnswers();

export const listenToTyping = () => addEventListener('keydown', everywhere.press, { capture: true });
