import { type ArchiveDocument, idOf, stepOf, useDocument, withKnown } from '../../files/document/document.ts';
import { currentUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { showInfo, showToast } from '../../ui/dialogs/messages.tsx';
import { mayLeave } from '../document/mayLeave.ts';
import { nameOfDocument } from '../documentNames.ts';
import { sendWithNote } from './sendWithNote.tsx';
import css from './VerdictButtons.module.css';
import { decideOnOpen, needsApproval, type Verdict } from './verdict.ts';

/** Two buttons with which the user confirms or rejects the document, in types that need approval. */
export function VerdictButtons({ document, close }: { document: ArchiveDocument; close: () => void }) {
  const isStored = useDocument(document, (state) => !!idOf(state));
  // What the server has made of a save, such as the step that was reached, counts for a verdict too.
  const isSaving = useDocument(document, ({ saving }) => !!saving);
  if (!isStored || !needsApproval(document.type)) return null;
  const decideBy = (verdict: Verdict) => (isSaving ? undefined : () => judge(document, verdict, close));
  return (
    <div className={css.buttons}>
      <BigMaterialButton text={byKey('reject')} color="error" data-testid="reject_document" onClick={decideBy('reject')} />
      <BigMaterialButton text={byKey('confirm_document')} data-testid="confirm_document" onClick={decideBy('confirm')} />
    </div>
  );
}

/** The document closes once it is decided on, or has got further before: its next step is for others to decide. If it had only changed, it shows that. */
async function judge(document: ArchiveDocument, verdict: Verdict, close: () => void) {
  const { known } = document.now();
  const anQid = idOf(document.now());
  // The server decides on what it has, not on what the screen shows.
  if (!known || !anQid || !(await mayLeave(document))) return;
  const leaveToOthers = async () => {
    await showInfo(byKey('document_got_further'));
    close();
  };
  if (document.now().isOvertaken) return leaveToOthers();
  const name = nameOfDocument({ known }, currentUser()?.companySettings);
  const decision = await sendWithNote(verdict, name, (note) => decideOnOpen(verdict, document, { anQid, known }, note));
  if (!decision) return;
  if (decision.decided.length) {
    showToast(byKey(verdict === 'confirm' ? 'document_confirmed' : 'document_rejected'));
    return close();
  }
  const now = decision.moved.get(anQid);
  if (!now) return showInfo(byKey('archive_document_is_gone'));
  if (stepOf(now) !== stepOf(known)) return leaveToOthers();
  document.change((state) => withKnown(state, now));
  await showInfo(byKey('document_has_changed'));
}
