import AddIcon from '@mui/icons-material/Add';
import LinearProgress from '@mui/material/LinearProgress';
import { type RefObject, use, useEffect, useEffectEvent, useRef, useState } from 'react';
import { type ArchiveDocument, idOf, isUnsaved, useDocument } from '../../files/document/document.ts';
import { newFile } from '../../files/document/documentFiles.ts';
import { loadDocument } from '../../files/document/load.ts';
import { usePickLists } from '../../files/document/pickLists.ts';
import { save } from '../../files/document/save.ts';
import { registerFileReceiver } from '../../files/fileReceivers.ts';
import { pickAnyFiles } from '../../files/pickAnyFiles.tsx';
import { currentUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { useAppearance } from '../../ui/appearance.ts';
import { VamoFloatingActionButton } from '../../ui/buttons.tsx';
import { showError, showToast } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { sideWidth } from '../../ui/frames/panes.ts';
import { TabBar } from '../../ui/frames/TabBar.tsx';
import { HasWayBack } from '../../ui/frames/wayBack.tsx';
import { stayingHere } from '../../ui/navigation.tsx';
import { useWidth } from '../../ui/zoom/useWidth.ts';
import { needsApproval } from '../approval/verdict.ts';
import { DocumentForm } from './DocumentForm.tsx';
import css from './DocumentView.module.css';
import { CloseCross, More, SaveButton, useSubtitle } from './documentBar.tsx';
import { documentTabs, filesTab } from './documentTabs.tsx';

interface DocumentViewProps {
  document: ArchiveDocument;
  /** Closes the page or the pane, without a question. */
  close: () => void;
  /** Called once the document is classified and nothing of it is unsaved. Without it the document closes then. */
  onClassified?: () => unknown;
}

/**
 * A document of the archive, to look at and to work on: as a page, or beside a list. The component that shows it keeps the document, asks `mayLeave`
 * before it shows another one in its place, and gives each a `key` of its own.
 */
export function DocumentView({ document, close, onClassified }: DocumentViewProps) {
  const { type } = document;
  const tabs = documentTabs.filter(({ when }) => when?.(type) ?? true);
  const [tab, setTab] = useState(tabs[0]?.id);
  const saving = useDocument(document, (state) => state.saving);
  const [isGoingOn, setGoingOn] = useState(false);
  const isLoaded = useDocument(document, (state) => !!state.known);
  const isNew = useDocument(document, (state) => !!state.known && !idOf(state));
  const hasLog = useDocument(document, ({ known }) => !!known?.document?.tMnDocumentChatLogs?.length);
  const frame = useRef<HTMLDivElement>(null);
  const isWide = useIsWide(frame);
  const isShown = useIsShown();
  useTakesFiles(document, () => setTab('files'));
  // Another classification may need them at any time.
  usePickLists();
  useEffect(() => {
    if (saving === 'files') setTab('files');
  }, [saving]);

  const saveAll = async () => {
    const isHere = stayingHere();
    const { problem, isNothing } = await save(document);
    if (problem) return showError(problem);
    if (isNothing) return showToast(byKey('nothing_to_save'));
    const state = document.now();
    if (state.files.some((file) => file.problem)) return showToast(byKey('saving_files_failed'));
    showToast(byKey('document_saved'));
    if (!state.isClassified || isUnsaved(state) || !isHere() || !isShown()) return;
    setGoingOn(true);
    await (onClassified ?? close)();
    setGoingOn(false);
  };

  const shown = isWide ? tabs.filter(({ id }) => id !== 'document') : tabs;
  const { id, Body } = shown.find((each) => each.id === tab) ?? filesTab;
  const more = <More document={document} isWide={isWide} />;
  // On a phone, users who only approve documents have more room to read them: what colleagues said last takes the bar's place.
  const hasBar = isWide || id !== 'overview' || !onlyApproves(type) || !hasLog;
  const body = { document, save: saveAll, close, bar: hasBar ? undefined : more };
  const add = {
    tooltip: byKey('add_files'),
    'data-testid': 'add-files',
    onClick: () => addFiles(document, () => setTab('files')),
  };
  return (
    <PageFrame
      wide
      data-testid="archive-document"
      title={hasBar ? byKey(isNew ? 'new_tmn_document' : 'document') : undefined}
      subtitle={useSubtitle(document)}
      leading={<CloseCross document={document} close={close} />}
      actions={
        <>
          <SaveButton document={document} save={saveAll} />
          {more}
        </>
      }
      strip={(saving || isGoingOn) && <LinearProgress aria-label={byKey(saving ? 'saving' : 'loading')} />}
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
            {shown.length < 2 ? (
              <VamoFloatingActionButton icon={<AddIcon />} {...add} />
            ) : (
              <TabBar
                tabs={shown.map((each) => ({
                  label: byKey(each.label),
                  icon: each.icon,
                  selected: each.id === id,
                  onClick: () => setTab(each.id),
                  'data-testid': `${each.id}-tab`,
                }))}
                add={add}
              />
            )}
          </section>
        )}
      </div>
    </PageFrame>
  );
}

const onlyApproves = (type: DocumentType) =>
  needsApproval(type) && !type.create && !type.update && !type.delete && !type.allowDMSReclassification;

/** The user's choice of one pane or two is about the whole screen. Beside a list, only the room that is left decides. */
function useIsWide(frame: RefObject<HTMLDivElement | null>): boolean | undefined {
  const settings = useAppearance();
  const isPage = use(HasWayBack);
  const width = useWidth(frame);
  if (!width) return;
  return sideWidth(width, isPage ? settings : { useWiderColumns: false }) !== 'none';
}

/** Files that are shared into the app can go into the document while it is shown. */
function useTakesFiles(document: ArchiveDocument, onAdded: () => void) {
  const added = useEffectEvent(onAdded);
  useEffect(() => {
    const { type } = document;
    return registerFileReceiver({
      type,
      acceptsFiles: () => !!document.now().known && !!(idOf(document.now()) ? type.update : type.create),
      addFiles: (files) => {
        addTo(document, files);
        added();
      },
    });
  }, [document]);
}

function addTo(document: ArchiveDocument, added: readonly File[]) {
  const me = currentUser()?.pantheonUser?.pantheonAnUserId;
  document.change(({ files }) => ({ files: [...files, ...added.map((file) => newFile(file, me))] }));
}

async function addFiles(document: ArchiveDocument, onAdded: () => void) {
  const files = await pickAnyFiles();
  if (!files.length) return;
  addTo(document, files);
  onAdded();
}

/** Beside a list another document may stand in its place by now. */
function useIsShown(): () => boolean {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return () => isShown.current;
}

function Opening({ document }: { document: ArchiveDocument }) {
  const [failure, setFailure] = useState<string>();
  const [tries, setTries] = useState(1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each try loads it once.
  useEffect(() => {
    setFailure(undefined);
    void loadDocument(document).then(setFailure);
  }, [document, tries]);
  if (failure) return <ErrorBox text={failure} onRetry={() => setTries(tries + 1)} />;
  return <LinearProgress className={css.opening} aria-label={byKey('loading')} />;
}
