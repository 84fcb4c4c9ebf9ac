import { goesOn, nothingTyped, withCharacter } from '../../scanning/typing.ts';

type KeyAnswer = 'yes' | 'no';

const answers: Record<string, KeyAnswer | undefined> = { Enter: 'yes', Escape: 'no', Backspace: 'no', Abort: 'no', Cancel: 'no' };

/**
 * The answers that a terminal's keys give to a question. A key counts when it is let go, and only if it was pressed here too: the press that opened
 * the question must not answer it, and neither must a code that is scanned meanwhile, nor what people type who haven't seen the question.
 */
export function keyAnswers(isTyping = false) {
  let pressed = '';
  let typing = nothingTyped;
  /** Since the last Enter. */
  let characters = 0;
  /** So many before an Enter are a slip. Who has typed something goes on, be it with a single digit for the quantity. */
  let slips = isTyping ? 0 : 2;
  return {
    press({ key, repeat, timeStamp }: Pick<KeyboardEvent, 'key' | 'repeat' | 'timeStamp'>) {
      if (repeat) return;
      const endsText = key === 'Enter' && (characters > slips || goesOn(typing, timeStamp));
      pressed = endsText ? '' : key;
      if (key === 'Enter') {
        slips = endsText ? 0 : 2;
        characters = 0;
      }
      if (key.length !== 1) return;
      characters++;
      typing = withCharacter(typing, key, timeStamp);
    },
    release: ({ key }: Pick<KeyboardEvent, 'key'>) => (key === pressed ? answers[key] : undefined),
    isTyping: () => characters >= slips,
  };
}

/** What is typed in all places: an article's code may open the question into which its quantity goes. */
export const everywhere = keyAnswers();

export const listenToTyping = () => addEventListener('keydown', everywhere.press, { capture: true });
