import { handledQuery, toldByCaller } from '../../server/handled.ts';
import { loadedHere } from '../../server/loaded.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType } from '../../session/user.ts';
import { codesIn } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { AllSubjektSKISQuery, GetSubjektSKISQuery } from '../customers.generated.ts';

/** Lets the user choose one of the kinds of customers that a document type allows; answers its code. */
export async function pickSubjectType(type: Pick<DocumentType, 'customerCodeAllowedKeys'> | undefined): Promise<string | undefined> {
  const codes = codesIn(type?.customerCodeAllowedKeys, ';');
  // Asked for no codes, the server answers none.
  const answer = await loadedHere(() =>
    codes.length ? handledQuery(GetSubjektSKISQuery, { codes }, toldByCaller) : handledQuery(AllSubjektSKISQuery, {}, toldByCaller),
  );
  if (!answer) return;
  const kinds = withoutNulls(answer.subjektski);
  if (!kinds.length) {
    await showError(byKey('no_items'));
    return;
  }
  const picked = await showOptionPicker(byKey('subjectType'), kinds, ({ naziv }) => naziv);
  return picked?.skis ?? undefined;
}
