import { serverRows } from '../../server/rows.ts';
import type { THrPrsnPagedQuery_tHrPrsnPaged_nodes } from '../../server/types.generated.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { THrPrsnPagedQuery } from '../lookups.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    workerPicker: PageProps<{ type: Pick<DocumentType, 'tHrPrsnForOnlyVamoPhoneUsers'> }, THrPrsnPagedQuery_tHrPrsnPaged_nodes>;
  }
}

/** The user chooses one worker. */
export default function WorkerPickerPage({ type, close }: PageTable['workerPicker']) {
  const { tHrPrsnForOnlyVamoPhoneUsers } = type;
  return (
    <SearchPage
      title={byKey('worker_picker_title')}
      hint={byKey('name')}
      rows={serverRows(THrPrsnPagedQuery, { tHrPrsnForOnlyVamoPhoneUsers })}
    >
      {(worker) => (
        <ListItem
          data-testid={`worker-${worker.acWorker?.trim()}`}
          onClick={() => close(worker)}
          header={<ListItemHeaderText text={worker.acWorker} big />}
        />
      )}
    </SearchPage>
  );
}
