import { type ArchiveDocument, type DocumentState, isUnsaved, openedAgain } from '../../files/document/document.ts';
import { fieldValue } from '../../files/document/fields.ts';
import { useUser } from '../../session/session.ts';
import type { CompanySettings } from '../../session/user.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { confirmForPop } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { useUnsaved } from '../../ui/unsaved.ts';

/** Asks before a document closes that has something unsaved, such as a file that failed. */
export const mayLeave = ({ now }: ArchiveDocument): Promise<boolean> =>
  confirmForPop(byKey('tmn_document_has_unsaved_changes_are_you_sure'), {
    skip: !isUnsaved(now()),
    destructive: true,
    mustBeYesToPop: true,
  });

/** The document's key with the number of the invoice; nothing for one that the server doesn't have. */
export function nameOfDocument({ known }: Pick<DocumentState, 'known'>, company: CompanySettings | null | undefined): string | undefined {
  const { acKey } = known?.document ?? {};
  const number = fieldValue(known?.fields ?? [], 'acDoc1');
  const invoice = number && number.toLowerCase() !== 'none' ? `(${number})` : undefined;
  return acKey ? concat([asReadableKey(acKey, company), invoice]) : undefined;
}

/** While the document is open it counts as unsaved, if it is. After its session has ended, its user can go on with it. */
export function useUnsavedDocument(document: ArchiveDocument, { isKept }: { isKept?: boolean } = {}) {
  const company = useUser()?.companySettings;
  useUnsaved(() => {
    const state = document.now();
    if (isKept || !isUnsaved(state)) return;
    const name = nameOfDocument(state, company) ?? state.files.map((file) => file.name).join(', ');
    const openAgain = () => {
      const again = openedAgain(document);
      return open('archiveDocument', { type: again.type, document: again });
    };
    return { name, openAgain };
  });
}
