import { codebookRows } from '../../codebooks/codebookQuery.ts';
import type { ReceptionsPagedQuery_tHeSetItemPaged_nodes } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ReceptionsPagedQuery } from '../lookups.generated.ts';
import { CatalogueRow } from './CatalogueRow.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    receptionPicker: PageProps<{ type: DocumentType }, ReceptionsPagedQuery_tHeSetItemPaged_nodes>;
  }
}

/** The user chooses what the customer has brought. */
export default function ReceptionPickerPage({ type, close }: PageTable['receptionPicker']) {
  return (
    <SearchPage
      title={byKey('reception_picker_title')}
      hint={byKey('reception_picker_hint')}
      rows={codebookRows(ReceptionsPagedQuery, {}, type)}
    >
      {(reception) => <CatalogueRow article={reception} onClick={close} />}
    </SearchPage>
  );
}
