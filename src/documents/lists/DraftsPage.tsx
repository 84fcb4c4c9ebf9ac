import type { PageTable } from '../../app/pages.ts';
import { listEntries } from '../../storage/keyValues.ts';
import { useLive } from '../../storage/useLive.ts';
import { byKey } from '../../text/texts.ts';
import { useColumns } from '../../ui/columns.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { DraftRow } from './DraftRow.tsx';
import css from './DraftsPage.module.css';

/** The documents of one type that were begun on this device and not finished. */
export default function DraftsPage({ type, close }: PageTable['drafts']) {
  const entries = useLive((db) => listEntries(db, { context: 'generic_documents', userDocId: type.id, inBin: false }));
  const { ref, columns } = useColumns<HTMLDivElement>();
  return (
    <PageFrame wide title={byKey('open_documents')} subtitle={type.acName} data-testid="drafts-page">
      {entries?.length === 0 && <ErrorBox warning text={byKey('no_open_documents')} />}
      <div ref={ref} className={css.list} style={{ columns }}>
        {entries?.map((entry) => (
          <DraftRow key={entry.id ?? entry.key} entry={entry} type={type} onOpen={close} />
        ))}
      </div>
    </PageFrame>
  );
}
