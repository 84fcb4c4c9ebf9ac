import { type ArchiveDocument, idOf, isQueue, type Known } from '../../files/document/document.ts';
import { fieldValue } from '../../files/document/fields.ts';
import { readDocument } from '../../files/document/load.ts';
import { documentsChanged } from '../../files/document/save.ts';
import { ConfirmTMnDocumentsMutation, RejectTMnDocumentsMutation } from '../../files/documents.generated.ts';
import { failureText, NoAnswer } from '../../server/failure.ts';
import { handledMutation } from '../../server/handled.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';

/** The users of this document type confirm or reject its documents. In the queue they only classify. */
export const needsApproval = (type: Pick<DocumentType, 'allowDMSConfirmation' | 'functionality'>) =>
  !!type.allowDMSConfirmation && !isQueue(type);

export type Verdict = 'confirm' | 'reject';

/** The step that a document has reached on its way through approval. */
const stageOf = ({ document, fields }: Known) => `${document?.acStatus} ${fieldValue(fields, 'anCurrentGroupOrUserIndex')}`;

/**
 * Those whose last verdict got no answer, with how far each had got before it: the server may have taken it, and another one would count for the
 * next step.
 */
const unanswered = new Map<number, { verdict: Verdict; stage: string }>();

/** Decides on documents that had got so far. Answers whether all have got further, by this verdict or by an earlier one; if not, the user knows. */
async function decide(verdict: Verdict, stages: ReadonlyMap<number, string>, message: string | undefined): Promise<boolean> {
  const anQIds: number[] = [];
  try {
    for (const anQid of stages.keys()) {
      const earlier = unanswered.get(anQid);
      if (!earlier || earlier.stage === (await readStage(anQid))) anQIds.push(anQid);
      else if (earlier.verdict !== verdict) {
        unanswered.delete(anQid);
        await showError(byKey('document_was_decided_on'));
        return false;
      }
    }
    if (anQIds.length) await send(verdict, anQIds, message);
    // The next step needs a verdict of its own.
    for (const anQid of stages.keys()) unanswered.delete(anQid);
    return true;
  } catch (failure) {
    if (failure instanceof NoAnswer) for (const anQid of anQIds) unanswered.set(anQid, { verdict, stage: stages.get(anQid) ?? '' });
    return false;
  } finally {
    documentsChanged();
  }
}

const send = (verdict: Verdict, anQIds: number[], message: string | undefined) =>
  verdict === 'confirm'
    ? handledMutation(ConfirmTMnDocumentsMutation, { anQIds, confirmationNote: message }, { mustBeDone: true })
    : handledMutation(RejectTMnDocumentsMutation, { anQIds, message }, { mustBeDone: true });

async function readStage(anQid: number): Promise<string> {
  try {
    return stageOf(await withOverlay(() => readDocument(anQid)));
  } catch (failure) {
    await showError(failureText(failure));
    throw new Error('Stage not read', { cause: failure });
  }
}

/** Decides on an open document. */
export async function decideOn(document: ArchiveDocument, verdict: Verdict, message: string): Promise<boolean> {
  const { known } = document.now();
  const anQid = idOf(document.now());
  if (!known || !anQid || !(await decide(verdict, new Map([[anQid, stageOf(known)]]), message))) return false;
  showToast(byKey(verdict === 'confirm' ? 'document_confirmed' : 'document_rejected'));
  return true;
}

/** Decides on documents of a list, which doesn't know how far each has got. */
export async function decideOnListed(verdict: Verdict, anQIds: readonly number[], message: string | undefined): Promise<boolean> {
  try {
    const stages = await Promise.all(
      anQIds.map(async (anQid) => [anQid, unanswered.get(anQid)?.stage ?? (await readStage(anQid))] as const),
    );
    return await decide(verdict, new Map(stages), message);
  } catch {
    // The user has heard why.
    return false;
  }
}
