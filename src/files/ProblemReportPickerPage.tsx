import type { GetProblemSubmissionFilesQuery_savedFilesPaged_nodes } from '../server/types.generated.ts';
import { withoutNulls } from '../server/withoutNulls.ts';
import { useUser } from '../session/session.ts';
import { formatDate } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { confirm } from '../ui/dialogs/messages.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';
import { QueryList } from '../ui/frames/QueryList.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { HorizontalListItemBodyText, ListItemHeader } from '../ui/rows/textBlocks.tsx';
import { GetProblemSubmissionFilesQuery } from './savedFiles.generated.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    problemReportPicker: PageProps<object, GetProblemSubmissionFilesQuery_savedFilesPaged_nodes>;
  }
}

/** The user chooses one of the databases that they have sent in with a problem report, the newest first. */
export default function ProblemReportPickerPage({ close }: PageTable['problemReportPicker']) {
  return (
    <PageFrame title={byKey('problem_submission_database_title')}>
      <QueryList
        operation={GetProblemSubmissionFilesQuery}
        variables={{ userId: useUser()?.id ?? '' }}
        items={({ savedFilesPaged }) => withoutNulls(savedFilesPaged?.nodes)}
        keyOf={({ id }) => id}
      >
        {(file) => (
          <ListItem
            data-testid={String(file.id)}
            onClick={async () => (await confirm(byKey('problem_submission_database_confirm'))) && close(file)}
            header={<ListItemHeader text={String(file.id)} end={formatDate(file.createdOn)} />}
            body={<HorizontalListItemBodyText label={byKey('description')} text={file.description} />}
          />
        )}
      </QueryList>
    </PageFrame>
  );
}
