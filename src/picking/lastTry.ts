import { sentMoves } from '../offline/lostAnswers/arrivedDocuments.ts';
import { type Outcome, stillMissing, whatCameOf } from '../offline/lostAnswers/earlierTries.ts';
import { settledBy } from '../offline/lostAnswers/settleTry.ts';
import { underWayUntil } from '../offline/lostAnswers/tries.ts';
import { reportError } from '../reports/reports.ts';
import { failureText } from '../server/failure.ts';
import type { CreateGenericDocumentFromAnotherDtoInput as Input } from '../server/types.generated.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes } from '../session/user.ts';
import { roundToSensible } from '../text/round.ts';
import { byKey } from '../text/texts.ts';
import { showError, showInfo } from '../ui/dialogs/messages.tsx';
import { withOverlay } from '../ui/overlay.ts';
import { lineKey, type OrderLine, openQuantity } from './orderLines.ts';
import type { PickingDraft, PickingLine } from './pickingDraft.ts';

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

type Lines = readonly (Pick<OrderLine, 'anNo' | 'acIdent' | 'anQty' | 'anQtyDispDoc'> | null)[];

type Tried = Pick<PickingDraft, 'uid' | 'lastTryEndedAt' | 'triedSubmittingGeneric' | 'thereBefore' | 'items'>;

/** Looks at the server's documents, and at the order as it is by now. */
export async function lookBack(sent: Input, draft: Tried, lines: Lines, to: DocumentType): Promise<Saved | Open> {
  const outcome = await endOf(sent, draft, to).catch((failure: Error) => failure);
  const taken = takenOfOrder(sent, draft, lines);
  const answer = outcome instanceof Error ? undefined : outcome;
  if (answer?.state === 'there') return { isSaved: true, acKey: answer.name };
  const [only, ...others] = answer?.state === 'undecided' ? answer.options : [];
  if (taken === 'all') return { isSaved: true, acKey: (!others.length && only?.acKey) || undefined };
  return {
    isSaved: false,
    async settle() {
      // When nothing is missing from the order, none of the documents that are like this one has come of it.
      const known = taken === 'nothing' ? (answer ? withoutAny(answer) : byTime(sent, draft)) : outcome;
      if (known instanceof Error) return void (await showError(`${byKey('last_try_got_no_answer')} ${failureText(known)}`));
      const settled = await settledBy(sentMoves, known);
      if (!settled?.name) return settled && 'notSaved';
      return { isSaved: true, acKey: settled.name, isChosen: settled.isChosen };
    },
  };
}

const timeOf = (sent: Input, { lastTryEndedAt }: Tried) => lastTryEndedAt ?? sent.printTime ?? undefined;

/** None of the documents that agree has come of it. */
const withoutAny = (outcome: Outcome<unknown>) => stillMissing('until' in outcome ? outcome.until : undefined);

/** That nothing has come of it, as far as the time tells that. */
const byTime = (sent: Input, draft: Tried) => stillMissing(underWayUntil({ triedAt: timeOf(sent, draft) }));

const endOf = (sent: Input, draft: Tried, { type }: DocumentType) =>
  withOverlay(() =>
    whatCameOf(sentMoves, {
      id: draft.uid ?? '',
      sent: { docType: type ?? '', input: sent },
      triedAt: timeOf(sent, draft),
      before: draft.thereBefore,
    }),
  );

/** Whether a picking may be thrown away: not while the server may still be saving it. Of a document that it has made, the user reads. */
export async function mayDiscardPicking(draft: PickingDraft): Promise<boolean> {
  const { triedSubmittingGeneric: sent, docId } = draft;
  if (!sent) return true;
  const to = documentTypes(currentUser()).find(({ id }) => id === docId);
  const outcome = (to && (await endOf(sent, draft, to).catch(reportError))) ?? byTime(sent, draft);
  if (outcome.state === 'there') await showInfo(byKey('document_is_saved_already'));
  return !!(await settledBy(sentMoves, withoutAny(outcome)));
}

/** How much of what was sent is missing from what the order still waits for: all of it, if the conclusion has succeeded and nobody else took any. */
export function takenOfOrder(sent: Input, { items = [] }: Pick<PickingDraft, 'items'>, lines: Lines): 'all' | 'nothing' | 'something' {
  const open = new Map(lines.flatMap((line) => (line ? [[lineKey(line.anNo, line.acIdent), openQuantity(line)]] : [])));
  const quantities = new Map(sent.items?.map((line) => [line?.originPantheonAnNo, line?.quantity ?? 0]));
  const isLeft = ({ id, code }: PickingLine, quantity: number) => open.get(lineKey(id, code)) === roundToSensible(quantity);
  if (items.every((line) => isLeft(line, line.totalCount))) return 'nothing';
  return items.every((line) => isLeft(line, line.totalCount - (quantities.get(line.id) ?? 0))) ? 'all' : 'something';
}
