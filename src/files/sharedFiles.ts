import { useEffect } from 'react';
import { sharedFiles } from '../device/sharing/sharedFiles.ts';
import { reportError } from '../reports/reports.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes, type User } from '../session/user.ts';
import { byKey } from '../text/texts.ts';
import { type Action, offered, showActions } from '../ui/actions.tsx';
import { showSnackBar } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { createDocuments } from './document/newDocuments.ts';
import { type FileReceiver, openDocumentAcceptingFiles } from './fileReceivers.ts';
import { type Batch, nextBatch, useShareInbox } from './shareInbox.ts';

/** Where shared files can go. */
export function waysFor(files: File[], user: User | undefined, openDocument: FileReceiver | undefined): Action[] {
  const types = documentTypes(user).filter(({ functionality, create }) => functionality === 'TMN_DOCUMENTS_DIRECT' && create);
  return offered([
    {
      id: 'share_inbox_add_to_open',
      subtitle: openDocument?.type.acName,
      when: !!openDocument,
      run: () => openDocument && addTo(openDocument, files),
    },
    { id: 'share_inbox_new_document', when: types.length > 0, run: () => createDocument(types, files) },
  ]);
}

function addTo(document: FileReceiver, files: File[]) {
  document.addFiles(files);
  showSnackBar(byKey('share_inbox_files_added', files.length));
}

async function createDocument(types: DocumentType[], files: File[]) {
  const text = byKey('share_inbox_title', files.length);
  const choose = () => showOptionPicker(byKey('select_document_type'), types, ({ acName }) => acName, { text });
  const type = types.length === 1 ? types[0] : await choose();
  if (type) await createDocuments(type, files);
}

/** Once he has chosen what becomes of them, or has closed the question, they are his business. */
async function takeCareOf({ id, files }: Batch) {
  const decided = () => sharedFiles.forget(id);
  try {
    await askAbout(files, decided);
  } finally {
    decided();
  }
}

async function askAbout(files: File[], decided: () => void) {
  if (!files.length) return showSnackBar(byKey('share_inbox_no_files'));
  const ways = waysFor(files, currentUser(), openDocumentAcceptingFiles()).map((way) => ({
    ...way,
    run: () => {
      decided();
      return way.run();
    },
  }));
  const [first, ...others] = ways;
  if (!first) return showSnackBar(byKey('share_inbox_no_dms_types'));
  if (first.id === 'share_inbox_new_document' && !others.length) await first.run();
  else await showActions(byKey('share_inbox_title', files.length), ways, { mapToKey: ({ id }) => id });
}

/** As long as the page is there, the user is asked about each batch of shared files, one after the other. */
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
        await takeCareOf(batch).catch(reportError);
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
