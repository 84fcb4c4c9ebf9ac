import DownloadIcon from '@mui/icons-material/FileDownloadOutlined';
import CircularProgress from '@mui/material/CircularProgress';
import { useMemo, useState } from 'react';
import { downloadFile } from '../device/sharing/share.ts';
import { apiAddress } from '../server/api.ts';
import { useServer } from '../server/environment.ts';
import { http, requestHeaders } from '../server/transport.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { usePicture } from '../ui/frames/pictures.tsx';
import { open } from '../ui/navigation.tsx';
import { withOverlay } from '../ui/overlay.ts';
import css from './SavedFileTile.module.css';

interface SavedFileTileProps {
  file: { id: number; name: string | null; description: string | null };
  /** Asks and deletes; true when it is gone. */
  onDelete?: () => Promise<boolean>;
}

/** A file on the server: a picture is shown, and large when it is touched; anything else can be saved. */
export function SavedFileTile({ file: { id, name, description }, onDelete }: SavedFileTileProps) {
  const basePath = useServer((state) => state.basePath);
  const picture = useMemo(
    () => ({ url: `${apiAddress(basePath, 'SavedFile/Preview')}?id=${id}`, headers: requestHeaders() }),
    [basePath, id],
  );
  const { address, share, failed } = usePicture(picture);
  const [isOther, setIsOther] = useState(false);
  const isPicture = !failed && !isOther;
  const save = async () => {
    const response = await withOverlay(() => http.send(picture.url, { headers: picture.headers })).catch(() => undefined);
    if (!response?.ok) return showError(byKey('file_not_loaded'));
    // It is never opened as a page: there it could run as a part of the app.
    downloadFile(new File([await response.blob()], name?.trim() || String(id)));
  };
  return (
    <button
      type="button"
      className={css.tile}
      data-testid={`saved-file-${id}`}
      onClick={() => (isPicture ? open('image', { picture, title: name, description, onDelete }) : save())}
    >
      {isPicture && address && <img src={address} alt="" onError={() => setIsOther(true)} />}
      {isPicture && !address && <CircularProgress variant={share ? 'determinate' : 'indeterminate'} value={share * 100} />}
      {(name || description || !isPicture) && (
        <span>
          <b>
            {name}
            {!isPicture && <DownloadIcon titleAccess={byKey('save')} />}
          </b>
          {description}
        </span>
      )}
    </button>
  );
}
