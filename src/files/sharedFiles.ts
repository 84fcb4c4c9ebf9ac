import { useEffect } from 'react';
import { sharedFiles } from '../device/sharing/sharedFiles.ts';
import { reportError } from '../reports/reports.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes, type User } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { type Action, actionName, offered } from '../ui/actions.tsx';
import { showSnackBar } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { createDocuments } from './document/newDocuments.ts';
import { type FileReceiver, nextOpenDocument, openDocumentAcceptingFiles } from './fileReceivers.ts';
import { type Batch, nextBatch, useShareInbox } from './shareInbox.ts';

/** The places where shared files can go. `decided` is called once the user has chosen one, or has closed the question. */
export function waysFor(files: File[], user: User | undefined, openDocument: FileReceiver | undefined, decided = () => {}): Action[] {
  const types = documentTypes(user).filter(({ functionality, create }) => functionality === 'TMN_DOCUMENTS_DIRECT' && create);
  return offered([
    {
      id: 'share_inbox_add_to_open',
      subtitle: openDocument?.type.acName,
      when: !!openDocument,
      run: () => {
        openDocument?.addFiles(files);
        showSnackBar(byKey('share_inbox_files_added', files.length));
        decided();
      },
    },
    { id: 'share_inbox_new_document', when: types.length > 0, run: () => createDocument(types, files, decided) },
  ]);
}

async function createDocument(types: DocumentType[], files: File[], decided: () => void) {
  const text = byKey('share_inbox_title', files.length);
  const choose = () => showOptionPicker(byKey('select_document_type'), types, ({ acName }) => acName, { text });
  const type = types.length === 1 ? types[0] : await choose();
  if (type) await createDocuments(type, files, decided);
  else decided();
}

/**
 * Answers when the user can be asked about the next ones: they may also go into the document that was made from these. Shared files stay on the
 * device until the user has decided about them, so that neither a reload nor a lost connection takes them away.
 */
const takeCareOf = ({ id, files }: Batch) =>
  Promise.race([askAbout(files, () => sharedFiles.forget(id)).catch(reportError), nextOpenDocument()]);

async function askAbout(files: File[], decided: () => void) {
  const ways = waysFor(files, currentUser(), openDocumentAcceptingFiles(), decided);
  const [first, ...others] = ways;
  if (!files.length || !first) {
    decided();
    return showSnackBar(byKey(files.length ? 'share_inbox_no_dms_types' : 'share_inbox_no_files'));
  }
  if (first.id === 'share_inbox_new_document' && !others.length) return first.run();
  const way = await showOptionPicker(byKey('share_inbox_title', files.length), ways, actionName, {
    mapToSubtitle: ({ subtitle }) => subtitle,
    mapToKey: ({ id }) => id,
  });
  if (way) await way.run();
  else decided();
}

/** Asks the user about each batch of shared files, one after the other, while the page is there. */
export function useSharedFiles() {
  useEffect(() => {
    let isBusy = false;
    let isGone = false;
    const work = async () => {
      if (isBusy) return;
      isBusy = true;
      while (!isGone) {
        const batch = nextBatch();
        if (!batch) break;
        await takeCareOf(batch);
      }
      isBusy = false;
    };
    void work();
    const unsubscribe = useShareInbox.subscribe(work);
    return () => {
      isGone = true;
      unsubscribe();
    };
  }, []);
}
