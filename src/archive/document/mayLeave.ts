import { type ArchiveDocument, isUnsaved, openedAgain } from '../../files/document/document.ts';
import { useUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { confirmForPop } from '../../ui/dialogs/messages.tsx';
import { open } from '../../ui/navigation.tsx';
import { useUnsaved } from '../../ui/unsaved.ts';
import { nameOfDocument } from '../documentNames.ts';

/** Asks before a document closes that has something unsaved, such as a file that failed. */
export const mayLeave = ({ now }: ArchiveDocument): Promise<boolean> =>
  confirmForPop(byKey('tmn_document_has_unsaved_changes_are_you_sure'), {
    skip: !isUnsaved(now()),
    destructive: true,
    mustBeYesToPop: true,
  });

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
