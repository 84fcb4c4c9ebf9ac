import MoreIcon from '@mui/icons-material/MoreVert';
import Badge from '@mui/material/Badge';
import Checkbox from '@mui/material/Checkbox';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { useRuns } from '../../offline/runs.ts';
import { countEntries, listEntries, selectEntries } from '../../storage/drafts/keyValues.ts';
import { localData } from '../../storage/localData.ts';
import { useLive, useLiveCount } from '../../storage/useLive.ts';
import { byKey } from '../../text/texts.ts';
import { useColumns } from '../../ui/columns.ts';
import { SearchField } from '../../ui/fields/SearchField.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { TitleAndSubtitle } from '../../ui/frames/PageBar.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { showDraftActions } from './actions.ts';
import { DraftRow } from './DraftRow.tsx';
import css from './DraftsPage.module.css';
import type { DraftList } from './drafts.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** Those of this type, to go on with. `inBin`: it begins with those that were thrown away. */
    drafts: PageProps<DraftList & { inBin?: boolean }>;
  }
}

type Entry = { id: string | null; key: string; revision: string };

/** The documents of one type that were begun on this device, and those that still wait for the server. */
export default function DraftsPage({ type, context, close, ...begun }: PageTable['drafts']) {
  const [inBin, setInBin] = useState(!!begun.inBin);
  const [search, setSearch] = useState('');
  const drafts = { context, userDocId: type.id };
  const entries = useLive((db) => listEntries(db, { ...drafts, inBin }));
  const deleted = useLiveCount((db) => countEntries(db, { ...drafts, inBin: true }));
  const isSending = useRuns(({ documents }) => documents);
  const { ref, columns } = useColumns<HTMLDivElement>();
  const found = useFound(entries, { ...drafts, inBin }, search);
  return (
    <PageFrame
      wide
      data-testid="drafts-page"
      title={
        <Badge badgeContent={inBin ? 0 : entries?.length} color="primary" className={css.count}>
          <div>
            <TitleAndSubtitle title={byKey(inBin ? 'trash' : 'open_documents')} subtitle={type.acName} />
          </div>
        </Badge>
      }
      actions={
        <IconButton color="inherit" aria-label={byKey('options')} onClick={() => showDraftActions({ type, context }, inBin)}>
          <MoreIcon />
        </IconButton>
      }
    >
      <div className={css.search}>
        <SearchField hint={byKey('search')} onChange={setSearch} />
        <label>
          <Checkbox checked={inBin} onChange={(event) => setInBin(event.target.checked)} />
          <Badge badgeContent={deleted} color="warning" className={css.count}>
            {byKey('show_deleted_unfinished_documents')}
          </Badge>
        </label>
      </div>
      {!found && <LinearProgress aria-label={byKey('loading')} />}
      {entries?.length === 0 && <ErrorBox warning text={byKey(inBin ? 'no_deleted_open_documents' : 'no_open_documents')} />}
      <div ref={ref} className={css.list} style={{ columns }}>
        {found?.map((entry) => (
          <DraftRow key={`${inBin} ${entry.id ?? entry.key}`} entry={entry} type={type} context={context} inBin={inBin} onOpen={close} />
        ))}
      </div>
      {isSending && <LinearProgress aria-label={byKey('loading')} />}
      {inBin ? (
        <p className={css.warning}>{byKey('open_deleted_documents_note')}</p>
      ) : (
        <p className={css.note}>{byKey('open_documents_note')}</p>
      )}
    </PageFrame>
  );
}

/** The drafts with the searched words anywhere in their text. While they are looked for, the list stays as it is. */
function useFound(entries: Entry[] | undefined, drafts: Parameters<typeof selectEntries>[1], search: string) {
  const wanted = search.trim().toLowerCase();
  const { data: keys } = useQuery({
    queryKey: ['drafts with', wanted, entries],
    queryFn: async () => {
      if (!wanted) return null;
      const texts = await selectEntries(localData().db, drafts).execute();
      return texts.filter(({ key, text }) => `${key}\n${text}`.toLowerCase().includes(wanted)).map(({ key }) => key);
    },
    placeholderData: keepPreviousData,
    gcTime: 0,
  });
  return wanted && keys ? entries?.filter(({ key }) => keys.includes(key)) : entries;
}
