import { sql } from 'kysely';
import { isMadeOf, type MadeHere, madeByOthers } from '../../offline/numbersOnDevice.ts';
import { reportError } from '../../reports/reports.ts';
import { handledQuery, type QueryOptions, toldByCaller } from '../../server/handled.ts';
import type { LinkedMoveFragment } from '../../server/types.generated.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import { selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { formatDateTime } from '../../text/format.ts';
import { readJson } from '../../text/json.ts';
import { groupBy } from '../../text/records/groupBy.ts';
import { sum } from '../../text/round.ts';
import { concat } from '../../text/strings.ts';
import type { DraftBase } from '../drafts/draft.ts';
import { linkedLines } from '../linkedLines.ts';
import { readableKey } from '../readableKey.ts';
import { DocumentsLinkedToTHeMoveQuery } from './linkedDocuments.generated.ts';

/** A goods move that was made of another one. */
interface MadeDocument extends LinkedMoveFragment {
  /** Whether its goods go the other way. */
  takesBack: boolean;
}

interface Asking extends Pick<QueryOptions, 'hideLoading'> {
  /** In milliseconds. */
  patience: number;
}

/** A line of a goods move that was made of a line of another one, with its document. */
interface MadeLine {
  anNo: number;
  anQty: number;
  /** The number of the line that it was made of. */
  from: number;
  document: MadeDocument;
}

/** The goods moves that were made of this one, as the server knows them. Nothing when it doesn't know the document. */
export async function documentsMadeOf(acKey: string, how: Asking): Promise<MadeDocument[] | undefined> {
  const lines = await linesMadeOf(acKey, how);
  return lines && asDocuments(lines);
}

async function linesMadeOf(acKey: string, how: Asking): Promise<MadeLine[] | undefined> {
  const { singleTHeMove: source } = await handledQuery(DocumentsLinkedToTHeMoveQuery, { acKey }, { ...toldByCaller, ...how });
  if (!source) return;
  // An older document is one of which this one was made itself.
  const isLater = ({ acKey: other, adTimeIns: time }: LinkedMoveFragment) =>
    other !== acKey && (!time || !source.adTimeIns || time >= source.adTimeIns);
  return withoutNulls(source.tHeMoveItem).flatMap((line) =>
    linkedLines(line).flatMap((other) =>
      other.acKeyNavigation && isLater(other.acKeyNavigation)
        ? { ...other, from: line.anNo, document: { ...other.acKeyNavigation, takesBack: line.anQty * other.anQty < 0 } }
        : [],
    ),
  );
}

/** Each document once. One that takes back some of the goods may sell others in their place. */
const asDocuments = (lines: readonly MadeLine[]): MadeDocument[] =>
  [...groupBy(lines, ({ document }) => document.acKey).values()].map(
    (made) => (made.find(({ document }) => document.takesBack) ?? made[0]).document,
  );

/**
 * Those of the goods moves made of this one that still count. A bill that was cancelled doesn't, but one that was made of it in its place does. A
 * cancellation that was cancelled itself has done nothing. What the server doesn't tell in time of these counts as if nobody had touched it.
 */
export async function standingDocuments(acKey: string, { patience, hideLoading }: Asking): Promise<MadeDocument[]> {
  const end = performance.now() + patience;
  const asked = new Map<string, Promise<MadeLine[] | undefined>>();
  const ask = (key: string) => linesMadeOf(key, { hideLoading, patience: Math.max(end - performance.now(), 1) });

  /** The lines made of this one. The documents on the way to it, made in the same second, aren't. */
  async function madeOf(key: string, anNo: number, way: readonly string[]) {
    const lines = asked.get(key) ?? ask(key).catch((failure) => void reportError(failure));
    asked.set(key, lines);
    return ((await lines) ?? []).filter(({ from, document }) => from === anNo && !way.includes(document.acKey ?? ''));
  }

  /** How much of a line nobody has taken back. */
  async function left({ anNo, anQty, document: { acKey: key } }: MadeLine, way: readonly string[]): Promise<number> {
    const made = await madeOf(key ?? '', anNo, way);
    const taken = made.filter(({ document }) => document.takesBack).map((line) => left(line, [...way, key ?? '']));
    return sum([anQty, ...(await Promise.all(taken))]);
  }

  async function standing(lines: readonly MadeLine[], way: readonly string[]): Promise<MadeLine[]> {
    const found = lines.map(async (line) => {
      const { acKey: key, takesBack } = line.document;
      if (await left(line, way)) return [line];
      if (takesBack) return [];
      const instead = await madeOf(key ?? '', line.anNo, way);
      return standing(
        instead.filter(({ document }) => !document.takesBack),
        [...way, key ?? ''],
      );
    });
    return (await Promise.all(found)).flat();
  }
  return asDocuments(await standing((await ask(acKey)) ?? [], [acKey]));
}

/**
 * The drafts of this device that were made of a document and can't be deleted, but for the one with this `uid`. Those of other users count as soon as
 * they wait for the server.
 */
export async function keptDraftsMadeOf(acKey: string, uid: string | undefined): Promise<MadeHere[]> {
  const { db, userId } = localData();
  const entries = await selectEntries(db, { context: 'generic_documents' })
    .where('isDeletable', '=', 0)
    .where(sql<boolean>`instr(value, ${acKey}) > 0`)
    .execute();
  const drafts: DraftBase[] = entries.flatMap(({ key, text }) => (key === uid ? [] : (readJson(text) ?? [])));
  return [...drafts.filter((draft) => isMadeOf(draft, acKey)), ...(await madeByOthers(acKey, userId))];
}

/** Which document it is, and who made it when. */
export const described = ({ acKey, adTimeIns, anClerkNavigation: clerk }: LinkedMoveFragment) =>
  concat([readableKey(acKey), formatDateTime(adTimeIns), concat([clerk?.acName, clerk?.acSurname])], ' · ');
