/*
 * Saves a batch of new documents one after the other and shows how each of them stands. A row's
 * status isn't stored: it is worked out on each drawing from the document's own state and from the
 * problems of the last run, which is why the page listens to the documents' stores. A row opens
 * its document as kept, so closing it there asks nothing, and what was changed is still in the
 * document when the next run saves it. While a run goes on, the page can't be left through the
 * back guard, no row opens and the button does nothing.
 */
import DoneIcon from '@mui/icons-material/CloudDoneOutlined';
import WaitingIcon from '@mui/icons-material/CloudUploadOutlined';
import FailedIcon from '@mui/icons-material/ErrorOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import { type ReactElement, useEffect, useReducer, useState } from 'react';
import { type ArchiveDocument, idOf, isUnsaved, openedAgain } from '../../files/document/document.ts';
import { save } from '../../files/document/save.ts';
import { registerFileReceiver } from '../../files/fileReceivers.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { confirmForPop, showToast } from '../../ui/dialogs/messages.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { open, type PageTable, useBackGuard } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { useUnsaved } from '../../ui/unsaved.ts';
import css from './BatchPage.module.css';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    archiveBatch: PageProps<{ type: DocumentType; documents: readonly ArchiveDocument[] }>;
  }
}

type Status = 'pending' | 'saving' | 'saved' | 'failed';

const icons: Record<Status, ReactElement> = {
  pending: <WaitingIcon color="info" />,
  saving: <CircularProgress size={24} />,
  saved: <DoneIcon color="success" />,
  failed: <FailedIcon color="error" />,
};

/** New documents, one of each file. The user describes those that need it, and saves all at once. */
export default function BatchPage({ type, documents }: PageTable['archiveBatch']) {
  // Taken once, at the first drawing, so that a row keeps its title when the document's files
  // change later. A document without files gets an empty one.
  const [titles] = useState(() => documents.map(({ now }) => now().files[0]?.name ?? ''));
  const [isRunning, setIsRunning] = useState(false);
  const [problems, setProblems] = useState<ReadonlyMap<ArchiveDocument, string>>(new Map());
  useEachOf(documents);
  // Files that are shared now go into a new document: the user sees none that could take them.
  useEffect(() => registerFileReceiver({ type, acceptsFiles: () => false, addFiles() {} }), [type]);

  // The order counts. A save under way hides everything else. Being saved comes before the
  // problems, so a document that failed here and was then saved on its own page counts as saved,
  // though its old problem is still in the map. One that is edited after it was saved is pending
  // again.
  const statusOf = (document: ArchiveDocument): Status => {
    if (document.now().saving) return 'saving';
    if (idOf(document.now()) && !isUnsaved(document.now())) return 'saved';
    return problems.has(document) ? 'failed' : 'pending';
  };
  const count = (status: Status) => documents.filter((document) => statusOf(document) === status).length;
  const areAllSaved = count('saved') === documents.length;

  useBackGuard(async () => {
    if (isRunning) return false;
    const question = byKey('tmn_document_has_unsaved_changes_are_you_sure');
    return confirmForPop(question, { skip: areAllSaved, destructive: true, mustBeYesToPop: true });
  });

  // With 3 of 5 documents saved, the name is made from 2 and 5. Nothing is reported once all are
  // saved.
  useUnsaved(() => {
    if (areAllSaved) return;
    const name = byKey('some_of_documents', documents.length - count('saved'), documents.length);
    return { name, openAgain: () => open('archiveBatch', { type, documents: documents.map(openedAgain) }) };
  });

  /** One after the other; one that fails doesn't keep the next from being saved. */
  const saveAll = async () => {
    setIsRunning(true);
    // Starts empty for each run, so old problems go once the first document has been tried. If B
    // and C failed before, C shows as pending while B has had its new try and C hasn't.
    const failed = new Map<ArchiveDocument, string>();
    try {
      for (const document of documents) {
        // Reads the documents as they are now, not as they were drawn, so a retry leaves out those
        // that are already on the server and unchanged.
        if (statusOf(document) === 'saved') continue;
        const problem = await problemWith(document);
        if (problem) failed.set(document, problem);
        // A copy, because React draws again only for another object, and this map goes on being
        // filled.
        setProblems(new Map(failed));
      }
      showToast(byKey(failed.size ? 'tmn_document_batch_some_failed' : 'tmn_document_batch_all_saved'));
    } finally {
      setIsRunning(false);
    }
  };

  // The map alone doesn't tell whether a retry is needed, since its documents may have been saved
  // elsewhere by now; hence the count.
  const action = isRunning ? 'saving' : problems.size && count('failed') ? 'retry_failed' : areAllSaved ? 'saved' : 'save_all';
  return (
    <PageFrame
      title={byKey('tmn_document_batch_title')}
      subtitle={byKey('tmn_document_batch_summary', count('saved'), count('failed'), documents.length)}
      data-testid="archive-batch"
      bottom={
        <BigMaterialButton
          text={byKey(`tmn_document_batch_${action}`)}
          onClick={isRunning || areAllSaved ? undefined : saveAll}
          data-testid="save-batch"
        />
      }
    >
      {documents.map((document, index) => {
        const status = statusOf(document);
        const anQid = idOf(document.now());
        const about =
          status === 'saved' ? byKey('tmn_document_batch_item_saved_with_id', anQid) : byKey(`tmn_document_batch_item_${status}`);
        return (
          <ListItem
            key={index}
            data-testid="batch-item"
            onClick={isRunning ? undefined : () => open('archiveDocument', { type, document, isKept: true })}
            body={
              <div className={css.item}>
                {icons[status]}
                <span>
                  {titles[index]}
                  <small>{(status === 'failed' && problems.get(document)) || about}</small>
                </span>
              </div>
            }
          />
        );
      })}
    </PageFrame>
  );
}

/** Saves it; answers why it, or one of its files, isn't saved. */
async function problemWith(document: ArchiveDocument): Promise<string | undefined> {
  // A save can end without a problem of its own and still leave a file behind, so the files are
  // asked next. Last, a document that has no number yet counts as failed too.
  const { problem } = await save(document);
  if (problem) return problem;
  const state = document.now();
  const failed = state.files.find((file) => file.problem);
  if (failed) return failed.problem;
  return idOf(state) ? undefined : byKey('tmn_document_batch_document_save_failed');
}

/** Draws the page again whenever one of them changes. */
function useEachOf(documents: readonly ArchiveDocument[]) {
  // The number itself is never read; it only has to differ for React to draw again.
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);
  useEffect(() => {
    const stops = documents.map(({ store }) => store.subscribe(drawAgain));
    return () => {
      for (const stop of stops) stop();
    };
  }, [documents]);
}
