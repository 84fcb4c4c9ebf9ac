import { useEffect } from 'react';
import { reportError } from '../reports/reports.ts';
import { currentUser } from '../session/session.ts';
import { type DocumentType, documentTypes, type User } from '../session/user.ts';
import { byKey, type TextKey } from '../text/texts.ts';
import { showSnackBar } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';
import { showNotAvailable } from '../ui/notAvailable.ts';
import { type OpenDocument, openDocumentAcceptingFiles } from './openDocuments.ts';
import { nextBatch, useShareInbox } from './shareInbox.ts';

/** Where shared files can go. */
interface Way {
  label: TextKey;
  subtitle?: string | null;
  run(files: File[]): unknown;
}

export function waysFor(user: User | undefined, openDocument: OpenDocument | undefined): Way[] {
  const types = documentTypes(user).filter(({ functionality, create }) => functionality === 'TMN_DOCUMENTS_DIRECT' && create);
  const intoOpenDocument = openDocument && {
    label: 'share_inbox_add_to_open' as const,
    subtitle: openDocument.type.acName,
    run: (files: File[]) => addTo(openDocument, files),
  };
  const intoNewOne = types.length > 0 && {
    label: 'share_inbox_new_document' as const,
    run: (files: File[]) => createDocument(types, files),
  };
  return [intoOpenDocument, intoNewOne].filter((way) => !!way);
}

function addTo(document: OpenDocument, files: File[]) {
  document.addFiles(files);
  showSnackBar(byKey('share_inbox_files_added', files.length));
}

async function createDocument(types: DocumentType[], files: File[]) {
  const text = byKey('share_inbox_title', files.length);
  const choose = () => showOptionPicker(byKey('select_document_type'), types, ({ acName }) => acName, { text });
  const type = types.length === 1 ? types[0] : await choose();
  if (type) await showNotAvailable();
}

async function takeCareOf(files: File[]) {
  if (!files.length) return showSnackBar(byKey('share_inbox_no_files'));
  const ways = waysFor(currentUser(), openDocumentAcceptingFiles());
  if (!ways.length) return showSnackBar(byKey('share_inbox_no_dms_types'));
  const way =
    ways.length === 1 && ways[0]?.label === 'share_inbox_new_document'
      ? ways[0]
      : await showOptionPicker(byKey('share_inbox_title', files.length), ways, ({ label }) => byKey(label), {
          mapToSubtitle: ({ subtitle }) => subtitle,
          mapToKey: ({ label }) => label,
        });
  await way?.run(files);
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
        await takeCareOf(batch.files).catch(reportError);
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
