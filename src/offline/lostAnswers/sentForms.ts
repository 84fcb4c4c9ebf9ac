import { loaded } from '../../server/loaded.ts';
import { shortPatience } from '../../server/silence.ts';
import { type Described, namesBefore, type SentKind, whatCameOf } from './earlierTries.ts';
import { settleTry, tellUnderWay } from './settleTry.ts';
import { latestEnd, reachOf, triedAtAfter, underWayUntil } from './tries.ts';

/** What a form has sent, for as long as it is open: each "save" is sent at once, and its answer may get lost. */
export interface SentForm<Entered, There = object> {
  readonly id: string;
  /** What the server has got, or may have got; the last one may still be on its way. */
  tries: readonly Entered[];
  triedAt?: string;
  /** The records that were there before. */
  before?: readonly string[];
  /** What has come of an earlier try, as it was found: from then on the form changes it. */
  there?: There;
}

export const beginForm = <Entered, There = object>(): SentForm<Entered, There> => ({ id: crypto.randomUUID(), tries: [] });

/** In milliseconds, shorter than for documents: people stand before the form. */
const longestWay = 30_000;

/** What a form enters, as the server lists it. */
export interface EnteredKind<Entered, There> {
  /** `patience` in milliseconds: so long the server may be silent. */
  list(patience?: number): Promise<There[]>;
  nameOf(there: There): string;
  cameOf(there: There, entered: Entered): boolean | Promise<boolean>;
  /** Decides between several. */
  isCloser?(there: There, entered: Entered): boolean | Promise<boolean>;
  describe(there: There): Described;
}

function sentKind<Entered, There>(kind: EnteredKind<Entered, There>): SentKind<readonly Entered[], There> {
  const { nameOf, cameOf, isCloser = () => true, describe } = kind;
  const ofOne = async (holds: (entered: Entered) => boolean | Promise<boolean>, tries: readonly Entered[]) =>
    (await Promise.all(tries.map(holds))).includes(true);
  return {
    list: async () => ({ records: await kind.list() }),
    nameOf,
    compare: async (there, tries) => ((await ofOne((entered) => cameOf(there, entered), tries)) ? 'whole' : 'none'),
    isCloser: (there, tries) => ofOne((entered) => isCloser(there, entered), tries),
    describe,
    takesAny: true,
    longestWay,
  };
}

/**
 * Comes before a form sends something new. Answers what its earlier tries have made, or an empty record: then it may be sent. Nothing when nobody can
 * say yet, or when the server can't be reached: the user knows why.
 */
export async function settleForm<Entered, There>(
  kind: EnteredKind<Entered, There>,
  form: SentForm<Entered, There>,
): Promise<{ there?: There } | undefined> {
  let listed: There[] = [];
  const sent = sentKind({ ...kind, list: async () => (listed = await kind.list()) });
  if (form.triedAt) {
    const earlier = await settleTry(sent, { ...form, sent: form.tries });
    if (!earlier) return;
    if (earlier.name) {
      Object.assign(form, { triedAt: undefined, there: listed.find((each) => kind.nameOf(each) === earlier.name) });
      return form;
    }
  }
  const there = await loaded(async () => ({ before: await namesBefore(sent, form.tries) }));
  if (!there) return;
  Object.assign(form, { triedAt: undefined, ...there });
  return {};
}

/** Whether something that the server has may be changed: the form's last change is done, or certainly isn't on its way any more. */
export async function settleChange(form: SentForm<unknown>, isDone: boolean): Promise<boolean> {
  const until = isDone ? undefined : underWayUntil(form, { longestWay });
  if (until !== undefined) await tellUnderWay(until);
  return until === undefined;
}

/**
 * Sends what was entered, and notes whether the server may have it. When the server has answered with an error and doesn't list it then, it certainly
 * hasn't: whatever is there later has come of something else.
 */
export async function sendEntered<Entered, There, Answer>(
  kind: EnteredKind<Entered, There>,
  form: SentForm<Entered, There>,
  entered: Entered,
  send: () => Promise<Answer>,
): Promise<Answer> {
  const before = form.tries;
  Object.assign(form, { tries: [...before, entered], triedAt: latestEnd() });
  try {
    const answer = await send();
    form.triedAt = undefined;
    return answer;
  } catch (failure) {
    form.triedAt = triedAtAfter(failure);
    if (form.triedAt && reachOf(failure) === 'answered' && (await stateOf(kind, form, [entered])) === 'missing') form.triedAt = undefined;
    if (!form.triedAt) form.tries = before;
    throw failure;
  }
}

/** Whether something new is there although its answer got lost, as far as the server says so at once. */
export const isThereAlready = async <Entered, There>(kind: EnteredKind<Entered, There>, form: SentForm<Entered, There>): Promise<boolean> =>
  !!form.triedAt && (await stateOf(kind, form, form.tries)) === 'there';

/** Nobody waits long for it: the user is still to read what went wrong, and what isn't known now is looked for before the next try. */
const stateOf = <Entered, There>(kind: EnteredKind<Entered, There>, form: SentForm<Entered, There>, sent: readonly Entered[]) =>
  whatCameOf(sentKind({ ...kind, list: () => kind.list(shortPatience) }), { ...form, sent }).then(
    ({ state }) => state,
    () => undefined,
  );
