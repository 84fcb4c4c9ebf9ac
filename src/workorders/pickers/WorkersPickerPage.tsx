import DoneIcon from '@mui/icons-material/DoneAll';
import { useState } from 'react';
import { serverRows } from '../../server/rows.ts';
import type { DocumentType } from '../../session/user.ts';
import { byKey } from '../../text/texts.ts';
import { ActionButtons } from '../../ui/actions.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { SearchPage } from '../../ui/lists/SearchPage.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { ListItem } from '../../ui/rows/ListItem.tsx';
import { ListItemHeaderText } from '../../ui/rows/textBlocks.tsx';
import { withWorkerToggled } from '../header/workers.ts';
import { THrPrsnPagedQuery } from '../lookups.generated.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** The user chooses several workers. Answers the codes of all who are chosen. */
    workersPicker: PageProps<WorkersPickerProps, readonly string[]>;
  }
}

interface WorkersPickerProps {
  type: Pick<DocumentType, 'tHrPrsnForOnlyVamoPhoneUsers'>;
  /** The codes of those who are chosen already. */
  workers: readonly string[];
  /** Why one of these can't be left out. */
  refusal: (worker: string) => string | undefined;
}

/** The user ticks who works on it. */
export default function WorkersPickerPage({ type, workers, refusal, close }: PageTable['workersPicker']) {
  const [chosen, setChosen] = useState(workers);
  const { tHrPrsnForOnlyVamoPhoneUsers } = type;
  const tick = async (worker: string) => {
    const problem = workers.some((known) => known.trim() === worker) && refusal(worker);
    if (problem) return showError(problem);
    setChosen((before) => withWorkerToggled(before, worker));
  };
  return (
    <SearchPage
      title={byKey('worker_picker_title')}
      hint={byKey('name')}
      rows={serverRows(THrPrsnPagedQuery, { tHrPrsnForOnlyVamoPhoneUsers })}
      actions={
        <ActionButtons
          actions={[{ id: 'confirm', icon: <DoneIcon color="success" />, run: () => close(chosen), 'data-testid': 'confirm-workers' }]}
        />
      }
    >
      {({ acWorker }) => {
        const worker = acWorker?.trim() ?? '';
        return (
          <ListItem
            data-testid={`worker-${worker}`}
            selected={chosen.some((known) => known.trim() === worker)}
            onClick={() => tick(worker)}
            header={<ListItemHeaderText text={worker} big />}
          />
        );
      }}
    </SearchPage>
  );
}
