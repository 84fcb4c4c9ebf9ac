/*
 * Shows a searchable list of archive documents, with the chosen one in a detail pane. The page
 * picks either a partner's list or the whole one with filters and joint decisions, and both hand
 * their rows to ArchiveList. There the ref `shown` holds what is open and is shared by the list,
 * the pane and code that is still waiting, so it has to be kept in step with each move of the
 * pane. Before an open document gives way to another or to the list, mayLeave asks about unsaved
 * changes. In a queue on a tablet, a finished document is followed by the next one.
 */
import DownloadIcon from '@mui/icons-material/CloudDownloadOutlined';
import SelectIcon from '@mui/icons-material/DoneAll';
import { useRef, useState } from 'react';
import { documentTypeTitle } from '../../documents/documentTypes.ts';
import { findByNumber } from '../../documents/findByNumber.ts';
import { downloadEInvoices } from '../../einvoices/downloadEInvoices.ts';
import { type ArchiveDocument, isQueue, isUnsaved, storedDocument } from '../../files/document/document.ts';
import { extensionOf } from '../../files/document/documentFiles.ts';
import { loadDocument, reloadFiles } from '../../files/document/load.ts';
import { refreshDocuments } from '../../files/document/save.ts';
import { tellFailure } from '../../server/tellFailure.ts';
import { useUser } from '../../session/session.ts';
import type { DocumentType } from '../../session/user.ts';
import { concat } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, ActionButtons } from '../../ui/actions.tsx';
import { showOptionPicker } from '../../ui/dialogs/optionPicker.tsx';
import { MasterDetail, type MasterDetailController } from '../../ui/frames/MasterDetail.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { useFilters } from '../../ui/lists/filters.ts';
import type { SearchListController } from '../../ui/lists/SearchList.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import { open, type PageTable, stayingHere, useBackGuard } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { needsApproval } from '../approval/verdict.ts';
import { DocumentView } from '../document/DocumentView.tsx';
import { mayLeave, useUnsavedDocument } from '../document/mayLeave.ts';
import { ArchiveCard } from './ArchiveCard.tsx';
import { archiveFilters, archiveLimits } from './archiveFilters.ts';
import { type ArchiveRow, type ArchiveRows, archiveRows, type OfPartner } from './archiveRows.ts';
import { useCheckedRows } from './checkedRows.ts';
import { VerdictBar } from './VerdictBar.tsx';

/**
 * Adds this page's parameters to the shared table of pages, so that opening 'archiveList' is
 * checked against them.
 */
declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** The documents of the first type, or only those of a partner. */
    archiveList: PageProps<{ types: DocumentType[]; partner?: OfPartner }, string>;
  }
}

/** Documents of the archive, with the chosen one beside them or in their place. */
export default function ArchiveListPage({ types, partner }: PageTable['archiveList']) {
  // Only the first type counts. The cast doesn't check anything, so callers have to pass at least
  // one.
  const type = types[0] as DocumentType;
  return partner ? <PartnerList type={type} partner={partner} /> : <WholeList type={type} />;
}

/** The documents of one supplier, to compare: nothing here is filtered or decided. */
function PartnerList({ type, partner }: { type: DocumentType; partner: OfPartner }) {
  const { documentTypeId, dmsAcStatusIn } = archiveLimits(type);
  const acSubject = partner.acSubject.trim();
  // Types that can be confirmed are listed in ascending order, the others in descending order.
  const sortDirection = type.allowDMSConfirmation ? 'ASC' : 'DESC';
  return (
    <ArchiveList
      type={type}
      rows={archiveRows({ documentTypeId, dmsAcStatusIn, sortDirection, acSubject }, partner)}
      about={`${byKey('subject')}: ${acSubject}`}
    />
  );
}

function WholeList({ type }: { type: DocumentType }) {
  // Built once when the list mounts, so useFilters gets the same set of filters at each render.
  const [filters] = useState(() => archiveFilters(type));
  const chosen = useFilters(filters);
  const choice = useCheckedRows();
  const actions: Action[] = [
    {
      id: 'pull_dms_einvoices',
      icon: <DownloadIcon />,
      when: !!type.allowPullingDMSEInvoicesFromService,
      // The refresh is passed along as a callback, not called here.
      run: () => downloadEInvoices(refreshDocuments),
    },
    {
      id: 'select_documents',
      icon: <SelectIcon color={choice.checked && 'primary'} />,
      when: needsApproval(type),
      run: choice.checked ? choice.stop : choice.start,
    },
  ];
  // The chosen filters are spread last, so they replace a limit of the type that has the same
  // name.
  return (
    <ArchiveList
      type={type}
      rows={archiveRows({ ...archiveLimits(type), ...chosen.variables })}
      filters={chosen}
      actions={<ActionButtons actions={actions} />}
      choice={choice}
    />
  );
}

interface ArchiveListProps extends Partial<Pick<Parameters<typeof SearchPage<ArchiveRow>>[0], 'actions' | 'filters'>> {
  type: DocumentType;
  rows: ArchiveRows;
  /** To what the list is limited, beside its document type. */
  about?: string;
  /** Several documents can be chosen, to decide on them together. */
  choice?: ReturnType<typeof useCheckedRows>;
}

/**
 * Also serves as a token: show() makes a new object each time, and comparing with === tells
 * whether the same opening is still in place, even if the same document was opened twice.
 */
interface Opened {
  document: ArchiveDocument;
  anQid: number;
}

function ArchiveList({ type, about, choice, ...list }: ArchiveListProps) {
  const settings = useUser()?.mobileSettings;
  const rows = useRef<SearchListController<ArchiveRow>>(null);
  const pane = useRef<MasterDetailController<Opened>>(null);
  /** What is open now, also for code that began earlier. */
  const shown = useRef<Opened>(undefined);

  // `shown` is set before the pane moves, so code running from then on already sees the new
  // document. Without a second argument the document is made from its id; goOn passes one that is
  // already loading.
  const show = ({ document: { anQid } }: ArchiveRow, document = storedDocument(type, anQid)) => {
    shown.current = { document, anQid };
    pane.current?.goToDetail(shown.current);
  };
  // Once `shown` is empty, the mayLeave of the MasterDetail below has nothing to ask about.
  // Callers that need the question ask it before they close.
  const close = () => {
    shown.current = undefined;
    pane.current?.goToMaster();
  };
  const choose = async (row: ArchiveRow, selected: Opened | undefined) => {
    // A tap on the row that is already open does nothing, so its entries stay and no question
    // comes up.
    if (row.document.anQid === selected?.anQid) return;
    if (!selected || (await mayLeave(selected.document))) show(row);
  };
  /** The next one in the queue, as the user has searched and filtered it. Most often it is the next in sight, which is read meanwhile. */
  const goOn = async (done: Opened) => {
    // A guess from the rows in sight. With 11, 12 and 13 listed and 12 done, the index is 1 and
    // the neighbour is 13. After the last row there is none. If the finished document is no longer
    // listed, findIndex gives -1 and the neighbour is the first row.
    const listed = rows.current?.shown() ?? [];
    const neighbour = listed[listed.findIndex(({ document }) => document.anQid === done.anQid) + 1];
    const expected = neighbour && storedDocument(type, neighbour.document.anQid);
    // The server is asked for the next row while the guessed document is already loading, so a
    // right guess saves a wait. If asking fails, the neighbour is taken instead.
    const [next] = await Promise.all([
      list.rows.next(done.anQid, rows.current?.searched() ?? '').catch(() => neighbour),
      expected && loadDocument(expected),
    ]);
    // The user has chosen something else meanwhile, or entered something more.
    if (shown.current !== done || isUnsaved(done.document.now())) return;
    // The document loaded in advance is used only if the guess was right. Otherwise show() makes
    // the right one, and if nothing is left the pane closes.
    if (next) show(next, next.document.anQid === expected?.anQid ? expected : undefined);
    else close();
  };

  return (
    <MasterDetail<Opened>
      side="wide"
      ref={pane}
      mayLeave={async () => {
        // A refusal returns before `shown` is cleared, so the open document stays known as such.
        // With nothing open, leaving needs no question.
        if (shown.current && !(await mayLeave(shown.current.document))) return false;
        shown.current = undefined;
        return true;
      }}
      master={(_, selected) => (
        <SearchPage
          {...list}
          ref={rows}
          rows={findByNumber(list.rows)}
          data-testid="archive-list"
          title={byKey('topFiles')}
          subtitle={concat([documentTypeTitle(type, settings), about], ' · ')}
          hint={byKey('searchByFileNameNoteOrAcKey')}
          codebook="TMnDocuments"
          bottom={
            !!choice?.checked?.length && (
              <VerdictBar checked={choice.checked} uncheck={choice.uncheck} opened={() => shown.current?.document} closeOpened={close} />
            )
          }
        >
          {(row) => (
            <ArchiveCard
              row={row}
              selected={row.document.anQid === selected?.anQid}
              checked={choice?.checked?.some((each) => each.row.document.anQid === row.document.anQid)}
              onCheck={() => choice?.toggle(row, shown.current?.document)}
              onClick={() => choose(row, selected)}
              onFiles={() => showFiles(type, row)}
            />
          )}
        </SearchPage>
      )}
      detail={(selected, isTablet) =>
        selected ? (
          <Beside
            key={selected.anQid}
            opened={selected}
            // Another document may stand in its place by then.
            close={() => shown.current === selected && close()}
            onClassified={isTablet && isQueue(type) ? () => goOn(selected) : undefined}
          />
        ) : (
          <PaneHint text={byKey('choose_document_in_list')} />
        )
      }
    />
  );
}

interface BesideProps {
  opened: Opened;
  close: () => void;
  /**
   * Set only on a tablet and for a queue, where the view moves on to the next document instead of
   * staying with the finished one.
   */
  onClassified?: () => Promise<void>;
}

/** The way back closes the document before it leaves the list. */
function Beside({ opened: { document }, close, onClassified }: BesideProps) {
  // The guard answers false in both cases, so the step back itself doesn't happen. If the user
  // agrees, the document closes and the list remains; if not, nothing changes. With the document
  // closed this guard is gone, and the next step back can leave the list.
  useBackGuard(async () => {
    if (await mayLeave(document)) close();
    return false;
  });
  useUnsavedDocument(document);
  return <DocumentView document={document} close={close} onClassified={onClassified} />;
}

/** The files of a document, without opening it. */
async function showFiles(type: DocumentType, { document: { anQid } }: ArchiveRow) {
  // A document object made just for this look at the files; it isn't put into `shown`, so what is
  // open in the pane stays untouched.
  const document = storedDocument(type, anQid);
  // Taken before the files are loaded, so that a user who has left meanwhile doesn't get a picker
  // on another page.
  const isHere = stayingHere();
  try {
    await withOverlay(() => reloadFiles(document, anQid));
  } catch (failure) {
    return tellFailure(failure);
  }
  if (!isHere()) return;
  const file = await showOptionPicker(byKey('documents'), document.now().files, ({ name }) => name, {
    // The extension stands below the name, which helps to tell apart files such as an invoice.xml
    // and an invoice.pdf.
    mapToSubtitle: ({ name }) => extensionOf(name),
    emptyText: byKey('document_has_no_files'),
  });
  // The same document object goes to the file page, as it holds the files just loaded. Closing the
  // picker without a choice opens nothing.
  if (file) await open('archiveFile', { document, file: file.id, isOnlyShown: true });
}
