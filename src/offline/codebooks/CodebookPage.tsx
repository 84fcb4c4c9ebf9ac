import type { Rows } from '../../server/rows.ts';
import { type CodebookRecord, findRecords, recordTitle } from '../../storage/erp/codebookRecords.ts';
import type { CodebookKind } from '../../storage/erp/codebookRefresh.ts';
import { localData } from '../../storage/localData.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { open } from '../../ui/navigation.tsx';
import { SettingsNavigationButton } from '../../ui/rows/settings.tsx';
import { codebookName } from './download.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** The records that this device keeps of one codebook. */
    codebook: PageProps<{ kind: CodebookKind }>;
  }
}

/** The records of one codebook on this device. */
export default function CodebookPage({ kind }: PageTable['codebook']) {
  return (
    <SearchPage
      title={codebookName(kind)}
      hint={byKey('search_all_values')}
      fieldTestId="offline-codebooks-search-field"
      rows={recordsOf(kind)}
    >
      {(record) => <SettingsNavigationButton title={recordTitle(kind, record)} onClick={() => open('codebookRecord', { kind, record })} />}
    </SearchPage>
  );
}

const recordsOf = (kind: CodebookKind): Rows<CodebookRecord> => ({
  key: ['codebook', kind],
  load: (wanted) => findRecords(localData().db, kind, wanted),
});
