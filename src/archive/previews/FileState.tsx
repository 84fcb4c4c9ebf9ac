import SavedIcon from '@mui/icons-material/CloudDoneOutlined';
import RemovedIcon from '@mui/icons-material/CloudOffOutlined';
import WaitingIcon from '@mui/icons-material/CloudUploadOutlined';
import FailedIcon from '@mui/icons-material/WarningAmber';
import CircularProgress from '@mui/material/CircularProgress';
import type { ReactElement } from 'react';
import type { DocumentFile } from '../../files/document/documentFiles.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import css from './FileState.module.css';

const looks = {
  failed: { icon: <FailedIcon />, color: 'error' },
  file_removed: { icon: <RemovedIcon />, color: 'error' },
  file_replaced: { icon: <WaitingIcon />, color: 'warning' },
  file_new: { icon: <WaitingIcon />, color: 'success' },
  file_saved: { icon: <SavedIcon />, color: 'info' },
} satisfies Record<string, { icon: ReactElement; color: string }>;

function stateOf({ problem, isRemoved, content, anQid }: DocumentFile): keyof typeof looks {
  if (problem) return 'failed';
  if (isRemoved) return 'file_removed';
  if (!content) return 'file_saved';
  return anQid ? 'file_replaced' : 'file_new';
}

/** Whether the server has the file, and what keeps it from there. */
export function FileState({ file }: { file: DocumentFile }) {
  const state = stateOf(file);
  const { icon, color } = looks[state];
  return (
    <div className={css.state} style={{ color: `var(--mui-palette-${color}-main)` }}>
      {file.isSaving ? <CircularProgress size={24} color="inherit" aria-label={byKey('saving')} /> : icon}
      <span>{file.problem ?? byKey(state as TextKey)}</span>
    </div>
  );
}
