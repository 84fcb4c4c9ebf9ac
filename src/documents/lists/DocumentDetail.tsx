/*
 * Shows the chosen document of a list and lets the user act on it, make a new document of it, or
 * remove its lines. The outer component draws the head from the row that it is given, while the
 * lines are queried separately. A count of changes links the two: it is part of the query's key,
 * so raising it after an action drops the old lines from view. Removing a single line goes another
 * way and fetches the same query again. Both ways also tell the list through onChange.
 */
import MoreIcon from '@mui/icons-material/MoreVert';
import Divider from '@mui/material/Divider';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import { useQuery } from '@tanstack/react-query';
import { Fragment, useState } from 'react';
import { failureText } from '../../server/failure.ts';
import type { DocumentType } from '../../session/user.ts';
import { asReadableKey } from '../../text/documentKey.ts';
import { truthy } from '../../text/strings.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, showActions } from '../../ui/actions.tsx';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { useColumns } from '../../ui/columns.ts';
import { showError } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PaneHint } from '../../ui/frames/PaneHint.tsx';
import { CardGrid } from '../../ui/lists/CardGrid.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { HeaderText, SpacedHorizontalText } from '../../ui/rows/textBlocks.tsx';
import { documentTypeTitle } from '../documentTypes.ts';
import { createFrom } from '../editor/opening/createFrom.ts';
import { warningsBySource } from '../editor/warningsBefore.ts';
import { creation } from './actions.ts';
import css from './DocumentDetail.module.css';
import type { DocumentKind, ListedDocument, SheetFigure } from './kind.ts';
import { type Listing, typeOf } from './listing.ts';
import { SavedLineCard } from './SavedLineCard.tsx';
import { UnsentSignature } from './UnsentSignature.tsx';

/** As much of a kind as one document needs. */
type KindOf<Row extends ListedDocument> = Pick<
  DocumentKind<Row, object, object, string>,
  'sheet' | 'lines' | 'removeLine' | 'keepsLines' | 'actions'
>;

interface DocumentDetailProps<Row extends ListedDocument> {
  kind: KindOf<Row>;
  list: Listing;
  /** None beside a list in which nothing is chosen yet. */
  document: Row | undefined;
  /** Something has changed on the server. */
  onChange: () => unknown;
}

/** The document that was chosen in the list: its figures, its lines, and what can be done with it. */
export function DocumentDetail<Row extends ListedDocument>({ kind, list, document, onChange }: DocumentDetailProps<Row>) {
  // Stands above the early return because hooks must run in the same order on each render, with or
  // without a document.
  const [changes, setChanges] = useState(0);
  const title = byKey('document_details');
  if (!document)
    return (
      <PageFrame title={title}>
        <PaneHint text={byKey('choose_document_in_list')} />
      </PageFrame>
    );

  const label = asReadableKey(document.acKey, list.user?.companySettings);
  /** Until the new lines are there, nobody can touch an old one: under its number there may be another article by now. */
  const renew = async () => {
    // The list is renewed first and the count is raised only afterwards. If onChange fails, the
    // count stays as it was and the lines aren't loaded anew.
    await withOverlay(async () => onChange());
    setChanges((times) => times + 1);
  };
  const act = () => {
    // Only actions marked as changing something are followed by a renewal; the others run as they
    // are.
    const actions = kind.actions(document, list).map((action) => (action.changes ? withNextStep(renew, action) : action));
    return showActions(label, actions, { mapToKey: ({ id, label }) => label ?? id });
  };
  const create = async () => {
    // A falsy result of createFrom leaves the document and its lines as they are. A key of null is
    // passed on as an empty string.
    if (await createFrom(creation(list, { from: typeOf(document, list), acKeys: [document.acKey ?? ''] }))) await renew();
  };
  const { title: subject, figures, notes } = kind.sheet(document, list);
  return (
    <PageFrame
      data-testid="document-detail"
      title={title}
      subtitle={label}
      actions={
        <>
          <UnsentSignature acKey={document.acKey} />
          <IconButton color="inherit" aria-label={byKey('document_actions')} data-testid="document-actions" onClick={act}>
            <MoreIcon />
          </IconButton>
        </>
      }
      bottom={list.to && <CreateButton to={list.to} list={list} onClick={create} />}
    >
      <HeaderText text={subject?.trim() || ' - '} />
      {figures.map((group, index) => (
        <Fragment key={index}>
          {index > 0 && <Divider />}
          {group.map((figure) => (
            <SheetLine key={figure.label} {...figure} />
          ))}
        </Fragment>
      ))}
      {notes.some(truthy) && (
        <div className={css.notes}>{notes.map((note, index) => truthy(note) && <p key={index}>{note.trim()}</p>)}</div>
      )}
      <Lines key={document.acKey} kind={kind} list={list} document={document} onChange={onChange} changes={changes} />
    </PageFrame>
  );
}

/** The button that makes a new document, and says of which type. */
export const CreateButton = ({ to, list, onClick }: { to: DocumentType; list: Listing; onClick?: () => unknown }) => (
  <BigMaterialButton
    data-testid="create-document"
    text={byKey(isPicked(list) ? 'pick' : 'create', documentTypeTitle(to, list.user?.mobileSettings))}
    onClick={onClick}
  />
);

/** The goods of an order are scanned, and the document comes of that. */
const isPicked = ({ pair, link }: Listing) => (pair ?? link)?.functionality === 'PICKING';

/**
 * Wraps an action so that the next step follows its run, and keeps the action's other properties.
 */
const withNextStep = (next: () => unknown, { run, ...action }: Action): Action => ({
  ...action,
  run: async () => {
    // Starts as true so that a run that throws counts as a change too, since it may have got part
    // of the way. Only a result of exactly false skips the next step: an action that returns
    // nothing is still followed by it.
    let isChanged = true;
    try {
      isChanged = (await run()) !== false;
    } finally {
      // Runs before the error of a failed action reaches the caller, which still gets it
      // afterwards.
      if (isChanged) await next();
    }
  },
});

const tones = { error: 'var(--mui-palette-error-main)', success: 'var(--mui-palette-success-main)' };

/**
 * A line can be clicked whenever details are defined, even if they are empty; the click shows them
 * in the error dialog.
 */
const SheetLine = ({ label, value, isBold, tone, details }: SheetFigure) => (
  <SpacedHorizontalText
    label={label}
    value={value}
    bold={isBold ? 'both' : undefined}
    valueColor={tone && tones[tone]}
    onClick={details === undefined ? undefined : () => showError(details)}
  />
);

interface LinesProps<Row extends ListedDocument> extends DocumentDetailProps<Row> {
  document: Row;
  /** How often the document was changed here. What it had before is never shown again. */
  changes: number;
}

function Lines<Row extends ListedDocument>({ kind, list, document, onChange, changes }: LinesProps<Row>) {
  const { ref: measure, columns } = useColumns<HTMLDivElement>();
  // Held as state and not as a ref, because the surrounding main element can be looked up only
  // once the div is mounted. Setting it renders again, and the grid then gets its scroller.
  const [place, setPlace] = useState<HTMLDivElement | null>(null);
  const { acKey } = document;
  const load = () => kind.lines(document, list);
  // The count in the key makes each change a new query, which has no data until its answer comes,
  // so the progress bar replaces the old lines. With a gcTime of 0, lines that are no longer shown
  // aren't kept in the cache.
  const { data, error, refetch } = useQuery({
    queryKey: ['lines of a document', acKey, list.settings.id, changes],
    queryFn: load,
    gcTime: 0,
  });
  const remove = async (anNo: number) => {
    try {
      await kind.removeLine?.({ acKey: acKey ?? '', anNo, docType: typeOf(document, list).id });
    } finally {
      // Runs after a failed removal too, so that the screen shows what the server has now; the
      // error still goes on to the caller. The key stays the same here, and the overlay covers the
      // old lines during the fetch.
      await Promise.all([withOverlay(refetch), onChange()]);
    }
  };
  const beforeDeleting = async () => {
    const change = { type: typeOf(document, list), now: () => ({ items: [], updateExisting: true }) };
    return [...(await warningsBySource([acKey ?? ''], change)).values()].flat();
  };
  // After a failed fetch the query can still hold earlier data. It is hidden, so that the error
  // box appears in place of lines that may be outdated.
  const lines = error ? undefined : data;
  // Needs both a kind that can remove lines and a document that doesn't keep them. Otherwise the
  // cards get no onDelete.
  const mayRemove = kind.removeLine && !kind.keepsLines?.(document, list);
  // An index without a line draws nothing.
  const draw = (index: number) => {
    const line = lines?.[index];
    return line && <SavedLineCard line={line} onDelete={mayRemove ? () => remove(line.anNo) : undefined} beforeDeleting={beforeDeleting} />;
  };
  return (
    <div ref={setPlace} className={css.lines}>
      <div ref={measure}>
        {!!lines?.length && (
          <CardGrid
            count={lines.length}
            columns={columns}
            scroller={place?.closest('main') ?? null}
            keyOf={(index) => lines[index]?.anNo ?? index}
          >
            {draw}
          </CardGrid>
        )}
      </div>
      {lines?.length === 0 && <ErrorBox text={byKey('no_items')} warning onRetry={refetch} />}
      {!lines && (error ? <ErrorBox text={failureText(error)} onRetry={refetch} /> : <LinearProgress aria-label={byKey('loading')} />)}
    </div>
  );
}
