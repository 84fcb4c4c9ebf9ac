/*
 * Shows one archive document in tabs and lets the user add files to it, save it and close it. The
 * data is kept in the document object, which the parts read through `useDocument`, so that they
 * follow each change without handing it to each other. Until `known` is there, `Opening` loads the
 * document and nothing else fills the frame. Then the measured width decides whether the form
 * stands beside the tabs or is one of them. Files that are picked and files that are shared into
 * the app take the same way, through `addTo`.
 */
import AddIcon from '@mui/icons-material/Add';
import CloseIcon from '@mui/icons-material/Close';
import SaveIcon from '@mui/icons-material/DoneAll';
import MoreIcon from '@mui/icons-material/MoreVert';
import Fab from '@mui/material/Fab';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import { use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { type ArchiveDocument, canSave, type DocumentState, idOf, isUnsaved, useDocument, useFields } from '../files/document/document.ts';
import { newFile } from '../files/document/documentFiles.ts';
import { valueNamed } from '../files/document/fields.ts';
import { load } from '../files/document/load.ts';
import { save } from '../files/document/save.ts';
import { documentOpened } from '../files/fileReceivers.ts';
import { pickAnyFiles } from '../files/pickAnyFiles.tsx';
import { currentUser, useUser } from '../session/session.ts';
import { asAcKey } from '../text/documentKey.ts';
import { concat } from '../text/strings.ts';
import { byKey } from '../text/texts.ts';
import { ActionButtons, offered, showActions } from '../ui/actions.tsx';
import { useAppearance } from '../ui/appearance.ts';
import { showError, showToast } from '../ui/dialogs/messages.tsx';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { sideWidth } from '../ui/frames/panes.ts';
import { TabBar } from '../ui/frames/TabBar.tsx';
import { HasWayBack } from '../ui/frames/wayBack.ts';
import { stayingHere } from '../ui/navigation.tsx';
import { useWidth } from '../ui/zoom/useWidth.ts';
import { DocumentForm } from './DocumentForm.tsx';
import css from './DocumentView.module.css';
import { documentActions } from './documentActions.tsx';
import { documentTabs, filesTab } from './documentTabs.tsx';
import { mayLeave } from './mayLeave.ts';

interface DocumentViewProps {
  document: ArchiveDocument;
  /** Closes the page or the pane, without a question. */
  close: () => void;
  /** What follows once the document is classified and nothing of it is unsaved; else it closes. */
  onClassified?: () => unknown;
}

/**
 * A document of the archive, to look at and to work on: as a page, or beside a list. Whoever shows it keeps the document, asks `mayLeave` before he
 * shows another one in its place, and gives each a `key` of its own.
 */
export function DocumentView({ document, close, onClassified }: DocumentViewProps) {
  const { type } = document;
  // A tab without a `when` is there for every type.
  const tabs = documentTabs.filter(({ when }) => when?.(type) ?? true);
  const [tab, setTab] = useState(tabs[0]?.id);
  const saving = useDocument(document, (state) => state.saving);
  const isLoaded = useDocument(document, (state) => !!state.known);
  const isNew = useDocument(document, (state) => !!state.known && !idOf(state));
  const frame = useRef<HTMLDivElement>(null);
  const isWide = useIsWide(frame);
  useTakesFiles(document, () => setTab('files'));
  useAsksBeforeUnload(document);
  // `saving` names the tab whose part is being saved, so the user sees what is going on. When it
  // ends the value is empty, and the tab stays where it is.
  useEffect(() => {
    if (saving) setTab(saving);
  }, [saving]);

  const saveAll = async () => {
    // Taken before the save, for it has to remember where the user was. If they have gone
    // elsewhere meanwhile, they still get the message, but nothing closes or changes under them.
    const isHere = stayingHere();
    const { problem, isNothing } = await save(document);
    if (problem) return showError(problem);
    if (isNothing) return showToast(byKey('nothing_to_save'));
    // Read only after the save, so that it has the outcome for each file. The values from
    // rendering would be those from before.
    const { state } = document;
    if (state.files.some((file) => file.problem)) return showToast(byKey('saving_files_failed'));
    showToast(byKey('document_saved'));
    if (!isHere()) return;
    // Something entered while the save was running makes the document unsaved again, so it stays
    // open on its files instead of closing over that work. The same goes for one that isn't
    // classified yet.
    if (state.isClassified && !isUnsaved(state)) await (onClassified ?? close)();
    else setTab('files');
  };

  // In two panes the form has a place of its own, so its tab would show it twice. If that tab was
  // selected, as it is while the fields are being saved, no shown tab matches and the files take
  // its place.
  const shown = isWide ? tabs.filter(({ id }) => id !== 'document') : tabs;
  const { id, Body } = shown.find((each) => each.id === tab) ?? filesTab;
  const body = { document, save: saveAll, close };
  const add = (
    <Fab color="primary" aria-label={byKey('add_files')} data-testid="add-files" onClick={() => addFiles(document, () => setTab('files'))}>
      <AddIcon />
    </Fab>
  );
  return (
    <PageFrame
      wide
      data-testid="archive-document"
      title={byKey(isNew ? 'new_tmn_document' : 'document')}
      subtitle={useSubtitle(document)}
      leading={<CloseCross document={document} close={close} />}
      actions={
        <>
          <SaveButton document={document} save={saveAll} />
          <More document={document} isWide={isWide} />
        </>
      }
      strip={saving && <LinearProgress aria-label={byKey('saving')} />}
    >
      <div ref={frame} className={css.panes}>
        {!isLoaded && <Opening document={document} />}
        {isLoaded && isWide && (
          <section className={css.form}>
            <DocumentForm {...body} />
          </section>
        )}
        {isLoaded && isWide !== undefined && (
          <section className={css.tab}>
            <div className={css.body} key={id}>
              <Body {...body} />
            </div>
            <TabBar
              tabs={shown.map((each) => ({
                label: byKey(each.label),
                icon: each.icon,
                selected: each.id === id,
                onClick: () => setTab(each.id),
                'data-testid': `${each.id}-tab`,
              }))}
              middle={add}
            />
          </section>
        )}
      </div>
    </PageFrame>
  );
}

/** The user's choice of one pane or two is about the whole screen. Beside a list, only the room that is left decides. */
function useIsWide(frame: React.RefObject<HTMLDivElement | null>): boolean | undefined {
  const settings = useAppearance();
  const isPage = use(HasWayBack);
  const width = useWidth(frame);
  // Before the frame is measured the answer is undefined, which is not the same as one pane: the
  // caller then shows neither form nor tabs, instead of a layout that might change at once.
  if (!width) return;
  return sideWidth(width, isPage ? settings : { useWiderColumns: false }) !== 'none';
}

/** As long as it is shown, files that are shared into the app can go into it. */
function useTakesFiles(document: ArchiveDocument, onAdded: () => void) {
  // This calls the `onAdded` of the latest render, so the effect can depend on the document alone
  // and needn't register again each time the view renders.
  const added = useEffectEvent(onAdded);
  useEffect(() => {
    const { type } = document;
    return documentOpened({
      type,
      // A function, because the answer changes while the document is open: no files before it is
      // loaded, then `type.create` decides for a new document and `type.update` for one that has
      // an id.
      acceptsFiles: () => !!document.state.known && !!(idOf(document.state) ? type.update : type.create),
      addFiles: (files) => {
        addTo(document, files);
        added();
      },
    });
  }, [document]);
}

function addTo(document: ArchiveDocument, added: readonly File[]) {
  const me = currentUser()?.pantheonUser?.pantheonAnUserId;
  // The change starts from the files of that moment, not from those that were rendered, so files
  // added in quick succession don't push each other out. New ones go to the end.
  document.change(({ files }) => ({ files: [...files, ...added.map((file) => newFile(file, me))] }));
}

async function addFiles(document: ArchiveDocument, onAdded: () => void) {
  const files = await pickAnyFiles();
  // Nothing picked leaves the document and the selected tab alone.
  if (!files.length) return;
  addTo(document, files);
  onAdded();
}

function useAsksBeforeUnload(document: ArchiveDocument) {
  useEffect(() => {
    // The state is looked at when the page is about to go, so one listener serves for as long as
    // the document is shown. Preventing the default is what makes the browser ask.
    const ask = (event: BeforeUnloadEvent) => isUnsaved(document.state) && event.preventDefault();
    addEventListener('beforeunload', ask);
    return () => removeEventListener('beforeunload', ask);
  }, [document]);
}

/** The document's key with the number of the invoice, and how it stands. */
function useSubtitle(document: ArchiveDocument): string | undefined {
  const company = useUser()?.companySettings;
  const known = useDocument(document, (state) => state.known);
  const number = valueNamed(useFields(document), 'acDoc1');
  // This return has to stay below the hooks, since React needs the same ones in each render.
  if (!known?.document) return;
  const { acKey, acStatus } = known.document;
  // The number may be the word "none" in any spelling of capitals, which counts as no number:
  // "None" adds nothing, "123" adds "(123)". Without an `acKey` the number is left out too.
  const invoice = number && number.toLowerCase() !== 'none' ? `(${number})` : undefined;
  const key = acKey && concat([asAcKey(acKey, company), invoice]);
  return concat([key, concat([known.statusName, acStatus && `(${acStatus})`])], ' - ');
}

/** Beside its list a document has no way back, but it can be closed. */
function CloseCross({ document, close }: Pick<DocumentViewProps, 'document' | 'close'>) {
  // The question has to be asked here, because `close` itself asks nothing.
  const isPage = use(HasWayBack);
  if (isPage) return null;
  return (
    <IconButton color="inherit" aria-label={byKey('close')} onClick={async () => (await mayLeave(document)) && close()}>
      <CloseIcon />
    </IconButton>
  );
}

function SaveButton({ document, save }: { document: ArchiveDocument; save: () => Promise<unknown> }) {
  const isReady = useDocument(document, (state: DocumentState) => canSave(state, document.type));
  return (
    <IconButton color="inherit" aria-label={byKey('save_changes')} title={byKey('save_changes')} disabled={!isReady} onClick={save}>
      <SaveIcon />
    </IconButton>
  );
}

function More({ document, isWide }: { document: ArchiveDocument; isWide?: boolean }) {
  const known = useDocument(document, (state) => state.known);
  const actions = offered(documentActions(document, { known }));
  if (!actions.length) return null;
  if (isWide) return <ActionButtons actions={actions} />;
  // One button stands for all actions while there is one pane, and also while the width isn't
  // known yet.
  return <ActionButtons actions={[{ id: 'more_actions', icon: <MoreIcon />, run: () => showActions(byKey('document'), actions) }]} />;
}

/**
 * `load` answers with the text of a failure, or with nothing. After a success this needs no step
 * of its own: `known` is set, and the view stops showing it. A retry raises `tries`, say from 1 to
 * 2, which runs the effect again.
 */
function Opening({ document }: { document: ArchiveDocument }) {
  const [failure, setFailure] = useState<string>();
  const [tries, setTries] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try loads it once.
  useEffect(() => {
    // Cleared first, so that a retry shows the progress bar again instead of the old failure.
    setFailure(undefined);
    void load(document).then(setFailure);
  }, [document, tries]);
  if (failure) return <ErrorBox text={failure} onRetry={() => setTries(tries + 1)} />;
  return <LinearProgress className={css.opening} aria-label={byKey('loading')} />;
}
