import { type ArchiveDocument, idOf, type Known } from '../../files/document/document.ts';
import { valueNamed } from '../../files/document/fields.ts';
import { readDocument } from '../../files/document/load.ts';
import { documentsChanged } from '../../files/document/save.ts';
import { ConfirmTMnDocumentsMutation, RejectTMnDocumentsMutation } from '../../files/documents.generated.ts';
import { failureText, NoAnswer } from '../../server/failure.ts';
import { handledMutation } from '../../server/handled.ts';
import { byKey } from '../../text/texts.ts';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { withOverlay } from '../../ui/overlay.ts';

export type Verdict = 'confirm' | 'reject';

const demanding = { mustBeDone: true, showUserHandlableErrors: true };

/** Confirms or rejects documents. Fails, after telling why, unless the server says that it was done. */
export async function decide(verdict: Verdict, anQIds: number[], message: string): Promise<void> {
  if (verdict === 'confirm') await handledMutation(ConfirmTMnDocumentsMutation, { anQIds, confirmationNote: message }, demanding);
  else await handledMutation(RejectTMnDocumentsMutation, { anQIds, message }, demanding);
}

/** How far a document has got on its way through approval. */
export const stageOf = ({ document, fields }: Known) => `${document?.acStatus} ${valueNamed(fields, 'anCurrentGroupOrUserIndex')}`;

/** Those whose last verdict got no answer: the server may have taken it, and another one would count for the next step. */
const unanswered = new WeakSet<ArchiveDocument>();

/** Decides on an open document. Answers whether it has got further, by this verdict or by an earlier one. */
export async function decideOn(document: ArchiveDocument, verdict: Verdict, message: string): Promise<boolean> {
  const { known } = document.state;
  const anQid = idOf(document.state);
  if (!known || !anQid) return false;
  try {
    if (!unanswered.has(document) || !(await hasMoved(anQid, known))) await decide(verdict, [anQid], message);
  } catch (failure) {
    if (failure instanceof NoAnswer) unanswered.add(document);
    return false;
  }
  documentsChanged();
  showToast(byKey(verdict === 'confirm' ? 'document_confirmed' : 'document_rejected'));
  return true;
}

async function hasMoved(anQid: number, before: Known): Promise<boolean> {
  try {
    return stageOf(await withOverlay(() => readDocument(anQid))) !== stageOf(before);
  } catch (failure) {
    await showError(failureText(failure));
    throw failure;
  }
}
