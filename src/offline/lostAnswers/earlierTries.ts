import { reportError } from '../../reports/reports.ts';
import { NoAnswer } from '../../server/failure.ts';
import { inTime } from '../../server/inTime.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { byKey } from '../../text/texts.ts';
import { takenByOthers } from './takenRecords.ts';
import { findServer, GoesOn, longestWay, triedAtAfter, underWayUntil } from './tries.ts';

// What was sent may be done though no answer came. Here it is found out what came of such a try, for documents, the lines of work orders and whatever
// else the server keeps. A kind of record tells only how its records are listed, and how one of them is compared with what was sent. For all of them:
//
// - Nothing is looked for after a try that the server has certainly not taken. Whoever notes tries asks `triedAtAfter`.
// - What was there before the try is never it, whatever the clocks say. So `namesBefore` is asked right before the sending, and the draft or the
//   open form keeps the answer. Nor is it what another try has got (takenRecords.ts).
// - One that agrees is it, and none means that it isn't there. The user decides only where neither is so.
// - Nothing is sent again, or thrown away, while the server may still be busy with the first request, or not list its record yet.

/** How well a record agrees with what was sent. `partly`: it may have come of it all the same, since the ERP has changed something. */
export type Agreement = 'whole' | 'partly' | 'none';

export interface Listed<There> {
  records: There[];
  /** Where the next page begins. */
  next?: string;
  /** When the server was asked, if that wasn't now. */
  readAt?: Date;
}

/** All that is special to a kind of record whose answer may get lost. */
export interface SentKind<Sent, There> {
  /** The records of the server among which one that came of it would stand. */
  list(sent: Sent, cursor?: string): Promise<Listed<There>>;
  /** Tells a record from all others, also of other kinds. */
  nameOf(there: There): string;
  compare(there: There, sent: Sent): Agreement | Promise<Agreement>;
  /** Decides between several that agree. */
  isCloser?(there: There, sent: Sent): boolean | Promise<boolean>;
  /** Of several that still agree any is it. Otherwise the user decides. */
  takesAny?: boolean;
  /** How the user tells one from another. Without this, nobody is asked. */
  describe?(there: There): Described | Promise<Described>;
  /** In milliseconds, from the end of a request: so long the server may still be busy with it, or not list its record. */
  longestWay?: number;
}

export interface Described {
  title: string;
  /** Everything else, such as the customer, the time and the goods. */
  text: string | undefined;
}

/** What is kept of a record that was sent, until somebody knows what came of it. */
export interface Try<Sent> {
  /** Tells the record from others of this device: the key of its draft. */
  id: string;
  /** As it was sent, not as the form is by now. */
  sent: Sent;
  /** Nothing when this device hasn't sent it: another one may have. */
  triedAt?: string;
  /** The records that were there before it was sent. Nothing when the server didn't say. */
  before?: readonly string[];
  /** The record that it changes: that one may have come of another try. */
  changed?: string;
}

export type Outcome<There> =
  | { state: 'there'; name: string }
  | { state: 'missing' }
  /** It isn't there, and may still come: until this moment, in milliseconds since 1970. */
  | { state: 'underWay'; until: number }
  | { state: 'undecided'; options: There[]; until?: number };

/** The records of a page. An answer without a list says nothing, least of all that there are none. */
export function listedIn<Node>(
  page: { nodes: readonly (Node | null)[] | null; pageInfo?: { endCursor: string | null; hasNextPage: boolean } } | null | undefined,
): Listed<Node> {
  if (!page?.nodes) throw new NoAnswer(byKey('server_gave_no_list'));
  return { records: withoutNulls(page.nodes), next: (page.pageInfo?.hasNextPage && page.pageInfo.endCursor) || undefined };
}

export interface Everything<There> {
  records: There[];
  /** What the server has listed only after this is missing. */
  readAt: Date;
}

export async function everyRecord<Sent, There>({ list }: Pick<SentKind<Sent, There>, 'list'>, sent: Sent): Promise<Everything<There>> {
  const begunAt = new Date();
  const records: There[] = [];
  for (let cursor: string | undefined; ; ) {
    const page = await list(sent, cursor);
    records.push(...page.records);
    if (!page.next || page.next === cursor) return { records, readAt: page.readAt ?? begunAt };
    cursor = page.next;
  }
}

/**
 * Is asked right before something is sent, and before anybody pays. Fails when the server can't be reached: then nothing may be
 * sent. When only this question fails, the record is sent all the same, and after a lost answer the user decides.
 */
export async function namesBefore<Sent, There>(
  kind: Pick<SentKind<Sent, There>, 'list' | 'nameOf'>,
  sent: Sent,
): Promise<string[] | undefined> {
  await findServer();
  try {
    return (await everyRecord(kind, sent)).records.map(kind.nameOf);
  } catch (failure) {
    reportError(failure);
    await findServer();
  }
}

/** What came of a try, as far as the server and this device can tell. Fails when the server doesn't answer. */
export async function whatCameOf<Sent, There>(kind: SentKind<Sent, There>, tried: Try<Sent>): Promise<Outcome<There>> {
  const { id, sent, before, changed } = tried;
  const late = lateEnds.get(id);
  if (late?.name) return { state: 'there', name: late.name };
  const triedAt = late?.failure ? triedAtAfter(late.failure, late.endedAt) : tried.triedAt;
  // The server has refused it in the end.
  if (late?.failure && !triedAt) return { state: 'missing' };
  const { records, readAt } = await everyRecord(kind, sent);
  const taken = await takenByOthers(records.map(kind.nameOf), id);
  const isOthers = (name: string) => name !== changed && (before?.includes(name) || taken.has(name));
  const added = records.filter((each) => !isOthers(kind.nameOf(each)));
  const agreements = await Promise.all(added.map((each) => kind.compare(each, sent)));
  const [whole, partly] = (['whole', 'partly'] as const).map((wanted) => added.filter((_, index) => agreements[index] === wanted));
  const best = await closest(kind, whole ?? [], sent);
  const [first] = best;
  const isClear = !kind.describe || (before && (best.length === 1 || kind.takesAny));
  if (first && isClear) return { state: 'there', name: kind.nameOf(first) };
  const { longestWay: longest = longestWay } = kind;
  const until = late && !late.endedAt ? Date.now() + longest : underWayUntil({ triedAt }, { now: readAt, longestWay: longest });
  const options = best.length ? best : (partly ?? []);
  if (kind.describe && options.length) return { state: 'undecided', options, until };
  return stillMissing(until);
}

/** Of something that isn't there. */
export const stillMissing = (until: number | undefined) =>
  until === undefined ? ({ state: 'missing' } as const) : ({ state: 'underWay', until } as const);

async function closest<Sent, There>({ isCloser }: SentKind<Sent, There>, agreeing: There[], sent: Sent): Promise<There[]> {
  if (!isCloser || agreeing.length < 2) return agreeing;
  const are = await Promise.all(agreeing.map((each) => isCloser(each, sent)));
  return are.includes(true) ? agreeing.filter((_, index) => are[index]) : agreeing;
}

interface LateEnd {
  /** Nothing while the request is still under way. */
  endedAt?: Date;
  /** The record that came of it. */
  name?: string;
  failure?: unknown;
}

/** What came of requests for which the user has stopped waiting, by the ids of what was sent. */
const lateEnds = new Map<string, LateEnd>();

/**
 * The name that the server gives a record, as long as the user waits for it: then it fails as if the answer got lost. The request goes on, since a
 * long document needs minutes, and the next look knows what came of it.
 */
export async function nameInTime(id: string, saving: Promise<string | null | undefined>, milliseconds: number): Promise<string> {
  const end: LateEnd = {};
  lateEnds.set(id, end);
  const ended = saving.then(
    (name) => {
      Object.assign(end, { endedAt: new Date(), name, failure: name ? undefined : new NoAnswer(byKey('server_gave_no_key')) });
    },
    (failure) => {
      Object.assign(end, { endedAt: new Date(), failure });
    },
  );
  await inTime(ended, milliseconds);
  if (!end.endedAt) throw new GoesOn(byKey('server_did_not_answer_in_time'));
  lateEnds.delete(id);
  if (end.name) return end.name;
  throw end.failure;
}
