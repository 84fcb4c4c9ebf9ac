import { goesOn, nothingTyped, withCharacter } from '../../scanning/typing.ts';

type KeyAnswer = 'yes' | 'no';

const answers: Record<string, KeyAnswer | undefined> = { Enter: 'yes', Escape: 'no', Backspace: 'no', Abort: 'no', Cancel: 'no' };

/**
 * The answers that a terminal's keys give to a question. A key counts when it is let go, and only if it was pressed here too: the press that opened
 * the question must not answer it, and neither must a code that is scanned meanwhile, nor what people type who haven't seen the question.
 */
export function keyAnswers() {
  let pressed = '';
  let typing = nothingTyped;
  /** Since the last Enter. */
  let characters = 0;
  /** So many before an Enter are a slip. Once something was typed here, more may follow, such as a single digit for the quantity. */
  let slips = 2;
  return {
    press({ key, repeat, timeStamp }: Pick<KeyboardEvent, 'key' | 'repeat' | 'timeStamp'>) {
      if (repeat) return;
      const endsText = key === 'Enter' && (characters > slips || goesOn(typing, timeStamp));
      pressed = endsText ? '' : key;
      if (endsText) slips = 0;
      if (key === 'Enter') characters = 0;
      if (key.length !== 1) return;
      characters++;
      typing = withCharacter(typing, key, timeStamp);
    },
    release: ({ key }: Pick<KeyboardEvent, 'key'>) => (key === pressed ? answers[key] : undefined),
  };
}
