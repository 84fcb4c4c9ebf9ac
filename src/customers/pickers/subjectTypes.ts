import { handledQuery } from '../../server/handled.ts';
import { withoutNulls } from '../../server/withoutNulls.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { GetSubjektSKISQuery } from '../customers.generated.ts';

/** Lets the user choose one of the kinds of customers that a document type allows; answers its code. */
export async function pickSubjectType(type: Pick<DocumentType, 'customerCodeAllowedKeys'> | undefined): Promise<string | undefined> {
  const codes = type?.customerCodeAllowedKeys?.split(';') ?? [];
  const { subjektski } = await handledQuery(GetSubjektSKISQuery, { codes });
  const kinds = withoutNulls(subjektski);
  if (!kinds.length) {
    await showError(byKey('no_items'));
    return;
  }
  const picked = await showOptionPicker(byKey('subjectType'), kinds, ({ naziv }) => naziv);
  return picked?.skis ?? undefined;
}
