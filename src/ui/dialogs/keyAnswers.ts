import { goesOn, nothingTyped, withCharacter } from '../../scanning/typing.ts';

type KeyAnswer = 'yes' | 'no';

const answers: Record<string, KeyAnswer | undefined> = { Enter: 'yes', Escape: 'no', Backspace: 'no', Abort: 'no', Cancel: 'no' };

/**
 * The answers that a terminal's keys give to a question. A key counts when it is let go, and only if it was pressed here too: the press that opened
 * the question must not answer it, and neither must a code that is scanned meanwhile.
 */
export function keyAnswers() {
  let pressed = '';
  let typing = nothingTyped;
  return {
    press({ key, repeat, timeStamp }: Pick<KeyboardEvent, 'key' | 'repeat' | 'timeStamp'>) {
      if (repeat) return;
      const endsCode = key === 'Enter' && goesOn(typing, timeStamp);
      pressed = endsCode ? '' : key;
      if (key.length === 1) typing = withCharacter(typing, key, timeStamp);
    },
    release: ({ key }: Pick<KeyboardEvent, 'key'>) => (key === pressed ? answers[key] : undefined),
  };
}
