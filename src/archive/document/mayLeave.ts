import { type ArchiveDocument, isUnsaved } from '../../files/document/document.ts';
import { byKey } from '../../text/texts.ts';
import { confirmForPop } from '../../ui/dialogs/messages.tsx';

/** Asks before a document closes that has something unsaved, such as a file that failed. */
export const mayLeave = ({ now }: ArchiveDocument): Promise<boolean> =>
  confirmForPop(byKey('tmn_document_has_unsaved_changes_are_you_sure'), {
    skip: !isUnsaved(now()),
    destructive: true,
    mustBeYesToPop: true,
  });
