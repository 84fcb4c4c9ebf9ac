import { type ArchiveDocument, idOf, useDocument } from '../../files/document/document.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { mayLeave } from '../document/mayLeave.ts';
import { askForNote } from './askForNote.tsx';
import css from './VerdictButtons.module.css';
import { decideOn, needsApproval, type Verdict } from './verdict.ts';

/** Two buttons with which the user confirms or rejects the document, in types that need approval. */
export function VerdictButtons({ document, close }: { document: ArchiveDocument; close: () => void }) {
  const isStored = useDocument(document, (state) => !!idOf(state));
  if (!isStored || !needsApproval(document.type)) return null;
  const ask = async (verdict: Verdict) => {
    // The server decides on what it has, not on what the screen shows.
    if (!(await mayLeave(document))) return;
    const message = await askForNote(verdict, (text) => decideOn(document, verdict, text));
    if (message !== undefined) close();
  };
  return (
    <div className={css.buttons}>
      <BigMaterialButton text={byKey('reject')} color="error" data-testid="reject_document" onClick={() => ask('reject')} />
      <BigMaterialButton text={byKey('confirm_document')} data-testid="confirm_document" onClick={() => ask('confirm')} />
    </div>
  );
}
