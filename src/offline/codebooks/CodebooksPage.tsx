import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import CloudDownloadIcon from '@mui/icons-material/CloudDownloadOutlined';
import CloudSyncIcon from '@mui/icons-material/CloudSyncOutlined';
import MoreVertIcon from '@mui/icons-material/MoreVert';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import { useEffect, useRef } from 'react';
import { isAppComing } from '../../device/installed/keptApp.ts';
import { importSentDatabase } from '../../files/sentDatabase.ts';
import { dprint } from '../../reports/log.ts';
import { failureText, StaleAnswer } from '../../server/failure.ts';
import { currentUser } from '../../session/session.ts';
import { needsOfflineCodebooks } from '../../session/user.ts';
import { openDatabaseMenu } from '../../storage/backups/databaseMenu.tsx';
import { type CodebookKind, countRecords } from '../../storage/erp/codebookRefresh.ts';
import { useLiveCount } from '../../storage/useLive.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { classes } from '../../ui/classes.ts';
import { showInfo, showToast } from '../../ui/dialogs/messages.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import { PullToRefresh } from '../../ui/frames/PullToRefresh.tsx';
import { open } from '../../ui/navigation.tsx';
import { pressable } from '../../ui/pressable.ts';
import css from './CodebooksPage.module.css';
import { codebookName, downloadCodebooks, forgetOutcomes, notDownloaded, useDownload } from './download.ts';
import { useLacksCodebooks } from './lacksCodebooks.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    offlineCodebooks: PageProps;
  }
}

/** All codebooks, in the order in which the page shows them. */
const shown = Object.keys({
  tarrifs: true,
  taxes: true,
  classifs: true,
  subjCodes: true,
  warehousePrices: true,
  idents: true,
  payMethods: true,
  postCodes: true,
  stock: true,
  subjPrices: true,
  subjects: true,
  taxTypes: true,
  docTexts: true,
  subjCategPrices: true,
  deliveryMethods: true,
  stockSerialNumbers: true,
  serialNumberDefinitions: true,
  serialNumberTypes: true,
  serialNumberItems: true,
  setSubjContacts: true,
} satisfies Record<CodebookKind, true>) as CodebookKind[];

/** The codebooks that this device keeps for work without a connection. */
export default function CodebooksPage() {
  const isRunning = useDownload(({ running }) => !!running);
  const lacksCodebooks = useLacksCodebooks();
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  const download = async (how?: { whole: boolean }) => {
    const text = await downloadForUser(how);
    // A user who sells something by now reads it in passing.
    if (text) await (isOpen.current ? showInfo : showToast)(text);
    return false;
  };
  const openMenu = async () => {
    const hasOtherData = await openDatabaseMenu([
      { id: 'problem_submission_databases', icon: <CloudSyncIcon />, run: importSentDatabase },
      { id: 'download_everything_anew', icon: <CloudDownloadIcon />, run: () => download({ whole: true }) },
    ]);
    if (hasOtherData) forgetOutcomes();
  };
  return (
    <PageFrame
      wide
      title={byKey('offline_codepages')}
      actions={
        <IconButton color="inherit" aria-label={byKey('db')} data-testid="database_menu_button" disabled={isRunning} onClick={openMenu}>
          <MoreVertIcon />
        </IconButton>
      }
      bottom={
        <BigMaterialButton
          fullWidth
          text={byKey('download_all')}
          color={lacksCodebooks ? 'error' : 'primary'}
          onClick={isRunning ? undefined : () => download()}
        />
      }
    >
      <PullToRefresh onRefresh={() => download()}>
        {shown.map((kind) => (
          <Codebook key={kind} kind={kind} />
        ))}
      </PullToRefresh>
    </PageFrame>
  );
}

/** Downloads the codebooks and answers how it went; nothing when the user has left. */
async function downloadForUser(how?: { whole: boolean }): Promise<string | undefined> {
  if (!needsOfflineCodebooks(currentUser())) return byKey('no_offline_document_types');
  try {
    const failed = await downloadCodebooks(how);
    if (failed.length) return notDownloaded(failed);
    return byKey((await isAppComing()) ? 'codebooks_downloaded_app_coming' : 'all_codebooks_downloaded_and_updated');
  } catch (error) {
    dprint('download failed', error);
    return error instanceof StaleAnswer ? undefined : failureText(error);
  }
}

function Codebook({ kind }: { kind: CodebookKind }) {
  const row = useRef<HTMLDivElement>(null);
  const count = useLiveCount((db) => countRecords(db, kind)) ?? 0;
  const isRunning = useDownload(({ running }) => running === kind);
  const outcome = useDownload(({ outcomes }) => outcomes[kind]);
  useEffect(() => {
    if (isRunning) row.current?.scrollIntoView({ block: 'start', behavior: 'smooth' });
  }, [isRunning]);
  return (
    <div ref={row} className={css.row} data-testid={`codebook_${kind}`} {...pressable(() => open('codebook', { kind }))}>
      <div className={classes(css.title, count > 0 && css.filled)}>
        {codebookName(kind)} ({count})
        {outcome && 'updated' in outcome && (
          <small className={classes(outcome.updated > 0 && css.updated)}>
            {outcome.updated ? byKey('updated_x', outcome.updated) : byKey('no_new_data')}
          </small>
        )}
        {outcome && 'failure' in outcome && (
          <small className={css.failed}>
            {byKey('codebook_failed')}
            <br />
            {outcome.failure}
          </small>
        )}
      </div>
      {isRunning ? <CircularProgress size={24} aria-label={byKey('loading')} /> : <ChevronRightIcon color="primary" fontSize="large" />}
    </div>
  );
}
