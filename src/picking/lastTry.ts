import { concludedKinds, type Found } from '../documents/concluding/concludedKinds.ts';
import { findEarlierTry } from '../documents/concluding/earlierTry.ts';
import { findSentMove, isForOneOf } from '../offline/arrivedDocuments.ts';
import { mayBeUnderWay } from '../offline/tries.ts';
import { reportError } from '../reports/reports.ts';
import { clockTolerance } from '../server/silence.ts';
import type { CreateGenericDocumentFromAnotherDtoInput as Input } from '../server/types.generated.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { readDateTime } from '../text/dates.ts';
import { roundToSensible } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { type OrderLine, openQuantity } from './orderLines.ts';
import { sentQuantities } from './picking.ts';
import type { PickingDraft } from './pickingDraft.ts';

// What came of a conclusion that got no answer. The server may know its document; if not, the order tells what was taken of it, unless others have
// taken something too.

interface End {
  isSaved: boolean;
  /** When it is clear which document it is. */
  acKey?: string;
}

type Lines = readonly (Pick<OrderLine, 'anNo' | 'anQty' | 'anQtyDispDoc'> | null)[];

/** The document that certainly came of it; nothing when there may be none. */
export async function findSaved(sent: Input, draft: PickingDraft, lines: Lines, to: DocumentType): Promise<End | undefined> {
  const { acKey, since } = await lookFor(sent, to);
  if (acKey) return { isSaved: true, acKey };
  if (whatCameOf(sent, draft, lines) !== 'saved') return;
  return { isSaved: true, acKey: since.length === 1 ? since[0]?.acKey : undefined };
}

/**
 * The end of a conclusion of which no document was found. Where others have changed the order too, the worker says it; nothing when they can't say
 * yet.
 */
export async function askWhatCame(sent: Input, draft: PickingDraft, lines: Lines, to: DocumentType): Promise<End | undefined> {
  if (whatCameOf(sent, draft, lines) === 'notSaved') return (await isUnderWay(draft)) ? undefined : { isSaved: false };
  const tried = {
    triedAt: sent.printTime ?? undefined,
    triedSubmittingGeneric: sent,
    docType: to.type ?? '',
    customer: { acSubject: sent.pantheonReceiverAcSubject ?? null, acPayer: sent.pantheonPayerAcSubject ?? null },
  };
  const found = await findEarlierTry(tried, concludedKinds.Move.find, currentUser());
  return found && { isSaved: !!found.acKey, acKey: found.acKey };
}

/** Whether a picking may be thrown away: not while the server may still be saving it. Of a document that it has made, the user reads. */
export async function mayDiscardPicking(draft: PickingDraft): Promise<boolean> {
  const { triedSubmittingGeneric: sent, docId } = draft;
  const to = documentTypes(currentUser()).find(({ id }) => id === docId);
  if (!sent || !to || !(await lookFor(sent, to)).acKey) return !(await isUnderWay(draft));
  await showInfo(byKey('document_is_saved_already'));
  return true;
}

async function isUnderWay({ triedSubmittingGeneric: tried }: PickingDraft): Promise<boolean> {
  const isBusy = mayBeUnderWay({ triedAt: tried?.printTime ?? undefined });
  if (isBusy) await showInfo(byKey('server_may_still_save_document'));
  return isBusy;
}

/** Looks among what this user has entered for the same customer since. A server that can't be asked, or doesn't tell enough, knows no key. */
async function lookFor(sent: Input, { type }: DocumentType): Promise<{ acKey?: string; since: Found[] }> {
  const triedAt = sent.printTime ? readDateTime(sent.printTime).getTime() : Date.now();
  const enteredAt = ({ time }: Found) => (time ? readDateTime(time).getTime() : 0);
  const userNumber = currentUser()?.pantheonUser?.pantheonAnUserId ?? undefined;
  try {
    return await withOverlay(async () => {
      const from = new Date(triedAt - clockTolerance).toISOString();
      const found = await concludedKinds.Move.find({ docType: type ?? '', from, userNumber });
      const moves = found.filter(
        (each) => enteredAt(each) >= triedAt - clockTolerance && isForOneOf(each.partners, [sent.pantheonReceiverAcSubject]),
      );
      return { acKey: await findSentMove(sent, moves), since: moves.filter((each) => enteredAt(each) >= triedAt) };
    });
  } catch (error) {
    reportError(error);
    return { since: [] };
  }
}

/** If it succeeded, just what was sent is missing from what the order still waits for. */
export function whatCameOf(sent: Input, { items = [] }: PickingDraft, lines: Lines): 'saved' | 'notSaved' | 'changed' {
  const open = new Map(lines.flatMap((line) => (line ? [[line.anNo, openQuantity(line)]] : [])));
  const quantities = sentQuantities(sent);
  const isSame = (one: number | undefined, other: number) => one === roundToSensible(other);
  if (items.every(({ id, totalCount }) => isSame(open.get(id), totalCount))) return 'notSaved';
  return items.every(({ id, totalCount }) => isSame(open.get(id), totalCount - (quantities.get(id) ?? 0))) ? 'saved' : 'changed';
}
