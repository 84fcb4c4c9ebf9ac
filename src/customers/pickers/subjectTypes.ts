import { handledQuery } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType } from '../../session/user.ts';
import { codesIn } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { AllSubjektSKISQuery, GetSubjektSKISQuery } from '../customers.generated.ts';

/** Lets the user choose one of the kinds of customers that a document type allows; answers its code. */
export async function pickSubjectType(type: Pick<DocumentType, 'customerCodeAllowedKeys'> | undefined): Promise<string | undefined> {
  const codes = codesIn(type?.customerCodeAllowedKeys, ';');
  const isHere = stayingHere();
  // Asked for no codes, the server answers none.
  const { subjektski } = await (codes.length ? handledQuery(GetSubjektSKISQuery, { codes }) : handledQuery(AllSubjektSKISQuery));
  if (!isHere()) return;
  const kinds = withoutNulls(subjektski);
  if (!kinds.length) {
    await showError(byKey('no_items'));
    return;
  }
  const picked = await showOptionPicker(byKey('subjectType'), kinds, ({ naziv }) => naziv);
  return picked?.skis ?? undefined;
}
