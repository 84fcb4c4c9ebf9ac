import KeyIcon from '@mui/icons-material/Key';
import type { CodebookRecord } from '../../storage/erp/codebookRecords.ts';
import { codebookFields, recordTitle } from '../../storage/erp/codebookRecords.ts';
import type { CodebookKind } from '../../storage/erp/codebookRefresh.ts';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { SettingsTitleAndSubtitleButton } from '../../ui/rows/settings.tsx';
import { codebookName } from './download.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    codebookRecord: PageProps<{ kind: CodebookKind; record: CodebookRecord }>;
  }
}

/** Every value of a record, for people who have to find out what the device knows. */
export default function CodebookRecordPage({ kind, record }: PageTable['codebookRecord']) {
  return (
    <PageFrame wide title={recordTitle(kind, record)} subtitle={codebookName(kind)}>
      {codebookFields(kind).map(({ name, type, isKey }) => (
        <SettingsTitleAndSubtitleButton
          key={name}
          title={String(record[name] ?? '').trim() || '- '}
          subtitle={`${name} (${type})`}
          icon={isKey && <KeyIcon color="error" />}
        />
      ))}
    </PageFrame>
  );
}
