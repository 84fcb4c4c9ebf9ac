import { type ArchiveDocument, isQueue, type Known, standOf } from '../../files/document/document.ts';
import { type DocumentFile, fileOf, isUnsent, withServerFiles } from '../../files/document/documentFiles.ts';
import { findDocument, readFiles } from '../../files/document/load.ts';
import { refreshDocuments } from '../../files/document/save.ts';
import { ConfirmTMnDocumentsMutation, RejectTMnDocumentsMutation } from '../../files/documents.generated.ts';
import { handledMutation } from '../../server/handled.ts';
import { loaded } from '../../server/loaded.ts';
import { turns } from '../../server/turns.ts';
import type { DocumentType } from '../../session/user.ts';
import { withOverlay } from '../../ui/overlay.ts';

/** The users of this document type confirm or reject its documents. In the queue they only classify. */
export const needsApproval = (type: Pick<DocumentType, 'allowDMSConfirmation' | 'functionality'>) =>
  !!type.allowDMSConfirmation && !isQueue(type);

export type Verdict = 'confirm' | 'reject';

/** The documents that a verdict is about, by their numbers, each with what tells whether it is still as the user saw it. */
export type Seen = ReadonlyMap<number, (now: Known) => boolean>;

export interface Decision {
  /** The documents for which the server has taken the verdict. */
  decided: readonly number[];
  /** The documents that a colleague had changed before, or brought to another step, as they are now; nothing for one that is gone. */
  moved: ReadonlyMap<number, Known | undefined>;
}

const inTurn = turns();

/**
 * Confirms or rejects documents, but for those that stand otherwise than the user saw them: at another step the verdict would count for that one, and
 * nobody has approved an amount that was entered since.
 * Answers nothing after a failure, of which the user knows. Each verdict waits for the one before it, and so sees what that one has done.
 */
export const decide = (verdict: Verdict, seen: Seen, note?: string): Promise<Decision | undefined> =>
  inTurn(() => withOverlay(() => decideNow(verdict, seen, note)));

/**
 * Confirms or rejects the document that the user has open, as it stood when they began: its files count too, since nobody has read yet what a colleague
 * has put in their place.
 */
export async function decideOnOpen(
  verdict: Verdict,
  document: ArchiveDocument,
  { anQid, known }: { anQid: number; known: Known },
  note?: string,
): Promise<Decision | undefined> {
  const onServer = await loaded(() => withOverlay(() => readFiles(document.type, anQid)));
  if (!onServer) return;
  const isAsSeen = (now: Known) => standOf(now) === standOf(known);
  if (areAsShown(onServer.map(fileOf), document.now().files)) return decide(verdict, new Map([[anQid, isAsSeen]]), note);
  // What the user has added and not saved stays.
  const ofServer = document.now().files.filter(({ anQid }) => anQid);
  document.change(({ files }) => ({ files: withServerFiles(files, ofServer, onServer) }));
  return { decided: [], moved: new Map([[anQid, known]]) };
}

/** What the user has done to files and not saved tells nothing of colleagues. */
const areAsShown = (present: readonly DocumentFile[], shown: readonly DocumentFile[]) =>
  present.length === shown.filter(({ anQid }) => anQid).length &&
  present.every((now) => shown.some((file) => file.anQid === now.anQid && (isUnsent(file) || isSameFile(file, now))));

const isSameFile = (seen: DocumentFile, now: DocumentFile) =>
  seen.name === now.name && seen.size === now.size && (!seen.changed || seen.changed === now.changed);

/** Those of the documents that aren't any more as the user saw them, as they are now. */
export async function findMoved(seen: Seen): Promise<Decision['moved']> {
  const present = await Promise.all([...seen.keys()].map(async (anQid) => [anQid, await findDocument(anQid)] as const));
  return new Map(present.filter(([anQid, now]) => !now || !seen.get(anQid)?.(now)));
}

async function decideNow(verdict: Verdict, seen: Seen, note: string | undefined): Promise<Decision | undefined> {
  const moved = await loaded(() => findMoved(seen));
  if (!moved) return;
  const decided = [...seen.keys()].filter((anQid) => !moved.has(anQid));
  try {
    if (decided.length) await send(verdict, decided, note);
    return { decided, moved };
  } catch {
    // The user has read why.
  } finally {
    refreshDocuments();
  }
}

const send = (verdict: Verdict, anQIds: number[], note: string | undefined) =>
  verdict === 'confirm'
    ? handledMutation(ConfirmTMnDocumentsMutation, { anQIds, confirmationNote: note }, { mustBeDone: true })
    : handledMutation(RejectTMnDocumentsMutation, { anQIds, message: note }, { mustBeDone: true });
