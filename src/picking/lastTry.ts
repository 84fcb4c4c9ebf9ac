import { sentMoves } from '../offline/arrivedDocuments.ts';
import { whatCameOf } from '../offline/earlierTries.ts';
import { settledBy } from '../offline/settleTry.ts';
import { reportError } from '../reports/reports.ts';
import type { CreateGenericDocumentFromAnotherDtoInput as Input } from '../server/types.generated.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { roundToSensible } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { showInfo } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { type OrderLine, openQuantity } from './orderLines.ts';
import { sentQuantities } from './picking.ts';
import type { PickingDraft } from './pickingDraft.ts';

// What came of a conclusion that got no answer. The server may know its document; if not, the order tells what was taken of it, unless others have
// taken something too.

/** A document came of it, perhaps one whose key is known. */
interface Saved {
  isSaved: true;
  acKey?: string;
  /** The worker has said so, and may be wrong. */
  isChosen?: boolean;
}

/** What came of it isn't certain. `settle` asks the worker where they can tell; nothing when nobody can yet, and they know why. */
interface Open {
  isSaved: false;
  settle(): Promise<Saved | 'notSaved' | undefined>;
}

type Lines = readonly (Pick<OrderLine, 'anNo' | 'anQty' | 'anQtyDispDoc'> | null)[];

type Tried = Pick<PickingDraft, 'uid' | 'triedAt' | 'triedSubmittingGeneric' | 'thereBefore' | 'items'>;

/** Looks at the server's documents, and at the order as it is by now. */
export async function lookBack(sent: Input, draft: Tried, lines: Lines, to: DocumentType): Promise<Saved | Open> {
  const outcome = await withOverlay(() => endOf(sent, draft, to)).catch((failure) => {
    reportError(failure);
    return { state: 'underWay' } as const;
  });
  if (outcome.state === 'there') return { isSaved: true, acKey: outcome.name };
  const taken = takenOfOrder(sent, draft, lines);
  const options = outcome.state === 'undecided' ? outcome.options : [];
  if (taken === 'all') return { isSaved: true, acKey: (options.length === 1 && options[0]?.acKey) || undefined };
  // Nothing is missing from the order, so none of the documents that are like this one has come of it.
  const isUndecided = outcome.state === 'undecided' && taken === 'nothing';
  const known: typeof outcome = isUndecided ? { state: outcome.isUnderWay ? 'underWay' : 'missing' } : outcome;
  return {
    isSaved: false,
    async settle() {
      const settled = await settledBy(sentMoves, known);
      if (!settled?.name) return settled && 'notSaved';
      return { isSaved: true, acKey: settled.name, isChosen: settled.isChosen };
    },
  };
}

const endOf = (sent: Input, { uid = '', triedAt, thereBefore: before }: Tried, { type }: DocumentType) =>
  whatCameOf(sentMoves, {
    id: uid,
    sent: { docType: type ?? '', input: sent },
    triedAt: triedAt ?? sent.printTime ?? undefined,
    before,
  });

/** Whether a picking may be thrown away: not while the server may still be saving it. Of a document that it has made, the user reads. */
export async function mayDiscardPicking(draft: PickingDraft): Promise<boolean> {
  const { triedSubmittingGeneric: sent, docId } = draft;
  const to = documentTypes(currentUser()).find(({ id }) => id === docId);
  if (!sent || !to) return true;
  const outcome = await withOverlay(() => endOf(sent, draft, to)).catch((failure) => {
    reportError(failure);
    return { state: 'underWay' } as const;
  });
  if (outcome.state === 'there') await showInfo(byKey('document_is_saved_already'));
  const mayCome = outcome.state === 'underWay' || (outcome.state === 'undecided' && outcome.isUnderWay);
  return !mayCome || (await settledBy(sentMoves, { state: 'underWay' })) !== undefined;
}

/** How much of what was sent is missing from what the order still waits for: all of it, if the conclusion has succeeded and nobody else took any. */
export function takenOfOrder(sent: Input, { items = [] }: Pick<PickingDraft, 'items'>, lines: Lines): 'all' | 'nothing' | 'something' {
  const open = new Map(lines.flatMap((line) => (line ? [[line.anNo, openQuantity(line)]] : [])));
  const quantities = sentQuantities(sent);
  const isSame = (one: number | undefined, other: number) => one === roundToSensible(other);
  if (items.every(({ id, totalCount }) => isSame(open.get(id), totalCount))) return 'nothing';
  return items.every(({ id, totalCount }) => isSame(open.get(id), totalCount - (quantities.get(id) ?? 0))) ? 'all' : 'something';
}
