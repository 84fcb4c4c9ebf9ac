import { asCounter, readAcKey } from '../documents/documentKeys.ts';
import { dprint } from '../reports/log.ts';
import { handledQuery, unnoticed } from '../server/handled.ts';
import { inTime } from '../server/inTime.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { getText, putText } from '../storage/keyValues.ts';
import { localData } from '../storage/localData.ts';
import type { Db } from '../storage/queries.ts';
import { isDate, readDateTime } from '../text/dates.ts';
import { LastTHeMoveAcKeyQuery, LastTHfWoexAcKeyQuery } from './documentNumbers.generated.ts';
import { queuedDocuments } from './queuedRows.ts';

// The numbers that documents get on this device, so that one can be issued without a connection. They begin anew each year. The device
// remembers the server's last key of each document type; what waits for the server has taken the numbers after it.

type NumberedType = Pick<DocumentType, 'id' | 'type'> & Partial<Pick<DocumentType, 'functionality'>>;

/** Stands for the last key where the year has no document yet. */
const none = '000000000';

/** In milliseconds. */
const patience = 3000;

const yearOf = (date: Date) => String(date.getFullYear()).slice(2);

const lastKeyPlace = ({ id, type }: NumberedType, year: string) =>
  ({ context: 'document_ackeys', key: `${type}-${year}`, userDocId: id }) as const;

/** The number for the next document of this type, after a look at the server's last one. Nothing when nobody knows any. */
export async function nextNumber(type: NumberedType, now = new Date()): Promise<number | undefined> {
  const { db } = localData();
  const year = yearOf(now);
  const place = lastKeyPlace(type, year);
  const before = await getText(db, place);
  const answer = await inTime(
    lastKeyOnServer(type).catch((error) => dprint('No last number', error)),
    patience,
  );
  if (answer) {
    const { lastKey } = answer;
    const ofThisYear = lastKey?.startsWith(year) ? lastKey : none;
    // A document that was saved meanwhile isn't in the answer yet.
    if (ofThisYear !== before && (await getText(db, place)) === before) await putText(db, place, ofThisYear);
  }
  return nextKnownNumber(type, now);
}

/** Asks the server for the last number of each type of bill. Without a connection only a bill whose number is known can be begun. */
export async function learnNumbers(): Promise<void> {
  for (const type of documentTypes(currentUser())) if (type.mustFiscalize) await nextNumber(type);
}

async function lastKeyOnServer({ type, functionality }: NumberedType): Promise<{ lastKey?: string | null }> {
  if (functionality === 'WOEX') {
    const { tHfWoexPagedParametrized: page } = await handledQuery(LastTHfWoexAcKeyQuery, { acDocType: type ?? '' }, unnoticed);
    return { lastKey: page?.nodes?.[0]?.acKey };
  }
  const { singleTHeMoveSortable: move } = await handledQuery(LastTHeMoveAcKeyQuery, { acDocType: type ?? '' }, unnoticed);
  return { lastKey: move?.acKey };
}

/** The number for the next document of this type from what the device knows, for the moment in which the document is issued. */
export async function nextKnownNumber(type: NumberedType, now = new Date()): Promise<number | undefined> {
  const { db } = localData();
  // In this order: a document that the server gets meanwhile counts twice rather than not at all.
  const next = await afterThoseThatWait(db, type, now);
  const lastKey = await getText(db, lastKeyPlace(type, yearOf(now)));
  if (lastKey) next.push(asCounter(lastKey));
  return next.length ? Math.max(...next) : undefined;
}

/** The number after that of each document that waits. */
async function afterThoseThatWait(db: Db, { id, type }: NumberedType, now: Date): Promise<number[]> {
  const waiting = await queuedDocuments(db);
  return waiting
    .filter(({ docType, userDocId }) => (docType ? docType === type : userDocId === id))
    .filter(({ printTime }) => !isDate(printTime) || readDateTime(printTime).getFullYear() === now.getFullYear())
    .flatMap(({ documentCounter, printedKey }) => {
      if (documentCounter !== undefined) return documentCounter + 1;
      // A damaged one must not hold back all others.
      return /^.{6}\d+$/.test(printedKey ?? '') ? asCounter(String(printedKey)) : [];
    });
}

/** Remembers the key that the server has given a document. A lower one than the last, as of a document that has waited, changes nothing. */
export async function rememberKey(db: Db, type: NumberedType, acKey: string) {
  const place = lastKeyPlace(type, readAcKey(acKey).year);
  const last = await getText(db, place);
  if (!last || last < acKey) await putText(db, place, acKey);
}
