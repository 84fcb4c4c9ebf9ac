import type { EnteredKind } from '../../offline/lostAnswers/sentForms.ts';
import { concat, isAlike } from '../../text/strings.ts';
import { reload } from '../editor/exchange.ts';
import type { OpenWorkOrder } from '../editor/openWorkOrder.ts';
import type { AnyLine, AnyLineKind } from './lineKinds.ts';
import { linesOfKind } from './merging.ts';

/** The lines of one kind, among which one is looked for whose answer got lost. */
export const enteredLines = (workOrder: OpenWorkOrder, kind: AnyLineKind): EnteredKind<object, AnyLine> => ({
  async list(patience) {
    await reload(workOrder, { patience });
    return linesOfKind(workOrder.now().loadedWorkOrder, kind);
  },
  nameOf: (line) => `${workOrder.now().acKey} ${kind.list} ${kind.numberOf(line)}`,
  cameOf: kind.cameOf,
  isCloser: (line, entry) => hasWordsOf(kind.entryOf(line), entry),
  describe(line) {
    const { title, figures, note } = kind.card(line);
    return { title, text: concat([...figures.map(([, text]) => text), note], ' · ') };
  },
});

/** What people write about a line, whatever its kind. */
interface Words {
  name?: string;
  note?: string;
  fault?: string;
}

const words = ['name', 'note', 'fault'] as const satisfies (keyof Words)[];

export const hasWordsOf = (one: Words, other: Words) => words.every((each) => isAlike(one[each], other[each]));

/** The words that stand there by now, that `changes` would take away, and that none of the entries has that the user knows. */
export const replacedWords = (changes: Words, there: Words, known: readonly Words[]): string =>
  words
    .filter((each) => {
      const present = there[each]?.trim().toLowerCase() ?? '';
      return each in changes && !changes[each]?.toLowerCase().includes(present) && !known.some((entry) => isAlike(entry[each], present));
    })
    .map((each) => there[each])
    .join('\n');
