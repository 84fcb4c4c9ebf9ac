import ShareIcon from '@mui/icons-material/Share';
import LinearProgress from '@mui/material/LinearProgress';
import { useQuery } from '@tanstack/react-query';
import { failureText } from '../../server/failure.ts';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { SettingsTitleAndSubtitleButton } from '../../ui/rows/settings.tsx';
import { localData } from '../localData.ts';
import { shareDatabase } from './databaseMenu.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    backups: PageProps;
  }
}

/** The user's database and the copies that were kept of it, to hand them to somebody who can help. */
export default function BackupsPage() {
  const { data: files, error, refetch } = useQuery({ queryKey: ['backups'], queryFn: () => localData().files(), gcTime: 0 });
  return (
    <PageFrame wide title={byKey('sqlite_backups')}>
      {files?.map(({ name, size }) => (
        <SettingsTitleAndSubtitleButton
          key={name}
          title={name}
          subtitle={String(size)}
          icon={<ShareIcon />}
          onClick={() => shareDatabase(name)}
        />
      ))}
      {error && <ErrorBox text={failureText(error)} onRetry={refetch} />}
      {!files && !error && <LinearProgress aria-label={byKey('loading')} />}
    </PageFrame>
  );
}
