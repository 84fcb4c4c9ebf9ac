import { shownText } from '../files/document/fields.ts';
import { usePickLists } from '../files/document/pickLists.ts';
import { serverRows } from '../server/rows.ts';
import type { WorkflowTasksQuery_workflowTasks_nodes } from '../server/types.generated.ts';
import type { DocumentType } from '../session/user.ts';
import { formatDateTime } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { SearchPage } from '../ui/lists/SearchPage.tsx';
import type { PageTable } from '../ui/navigation.tsx';
import { ListItem } from '../ui/rows/ListItem.tsx';
import { ListItemBodyText, ListItemHeader } from '../ui/rows/textBlocks.tsx';
import css from './WorkflowTasksPage.module.css';
import { WorkflowTasksQuery } from './workflow.generated.ts';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    workflowTasks: PageProps<{ types: DocumentType[] }>;
  }
}

/** The user's tasks with documents, the newest first. */
export default function WorkflowTasksPage(_: PageTable['workflowTasks']) {
  const { data, isPending, entriesOf } = usePickLists();
  const entryName = (setter: string, key: string) => (isPending ? '…' : entriesOf(data, setter)?.find((entry) => entry.key === key)?.value);
  return (
    <SearchPage
      data-testid="workflow-tasks"
      title={byKey('workflow_open_tasks_overview_title')}
      hint={byKey('workflow_open_tasks_overview_search_hint')}
      rows={serverRows(WorkflowTasksQuery, {})}
    >
      {(task) => {
        const fields = visibleFields(task, entryName);
        return (
          <ListItem
            data-testid="workflow-tasks-list"
            header={<ListItemHeader text={task.acName ?? ' - '} end={formatDateTime(task.adCreatedOn)} />}
            body={
              fields.length > 0 && (
                <div className={css.fields}>
                  {fields.map(([label, value]) => (
                    <ListItemBodyText key={label} label={label} text={value} />
                  ))}
                </div>
              )
            }
          />
        );
      }}
    </SearchPage>
  );
}

/** The fields of its documents that their classification shows. */
function visibleFields(
  { tMnLinkDocumentsWfs: links }: Pick<WorkflowTasksQuery_workflowTasks_nodes, 'tMnLinkDocumentsWfs'>,
  entryName: Parameters<typeof shownText>[1],
) {
  const data = (links ?? []).flatMap((link) => link?.anDocumentQ?.tMnDocumentMetaData ?? []);
  const shown = data.flatMap((field) => {
    const description = field?.anClassificationMetaQ;
    if (description?.acVisible !== 'T') return [];
    return [[description.acDisplayName ?? ' - ', shownText({ ...description, acValue: field?.acValue }, entryName)] as const];
  });
  return [...new Map(shown)];
}
