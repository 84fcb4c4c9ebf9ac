import AttachIcon from '@mui/icons-material/AttachFile';
import CloseIcon from '@mui/icons-material/Close';
import ErrorIcon from '@mui/icons-material/ErrorOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import IconButton from '@mui/material/IconButton';
import { byKey } from '../../../text/texts.ts';
import { classes } from '../../../ui/classes.ts';
import css from '../messages.module.css';
import type { Attachment, Attachments } from './attachments.ts';

/** The files of the message that is being written. */
export function DraftFiles({ attachments, canRemove }: { attachments: Attachments; canRemove: boolean }) {
  const { files } = attachments.use();
  if (!files.length) return null;
  return (
    <div className={css.files}>
      {files.map((file) => (
        <div
          key={file.number}
          className={classes(css.file, file.problem && css.failed)}
          data-testid={`portal_draft_attachment_${file.number}`}
        >
          <div title={file.problem ?? file.file.name}>
            {stateOf(file)}
            <span>
              {file.file.name}
              {file.problem && <small>{file.problem}</small>}
            </span>
          </div>
          <IconButton aria-label={byKey('portal_attachment_remove')} disabled={!canRemove} onClick={() => attachments.remove(file.number)}>
            <CloseIcon fontSize="small" />
          </IconButton>
        </div>
      ))}
    </div>
  );
}

function stateOf({ uploadId, problem }: Attachment) {
  if (problem) return <ErrorIcon fontSize="small" />;
  return uploadId ? <AttachIcon fontSize="small" color="action" /> : <CircularProgress size={16} aria-label={byKey('loading')} />;
}
