import BrokenIcon from '@mui/icons-material/BrokenImageOutlined';
import FileIcon from '@mui/icons-material/InsertDriveFileOutlined';
import { useMemo, useState } from 'react';
import { contentOf, type DocumentFile, extensionOf, isPictureFile } from '../../files/document/documentFiles.ts';
import { usePicture } from '../../ui/frames/pictures.tsx';
import css from './FileThumbnail.module.css';

/** In pixels of the page. */
const side = 112;

/** A small picture of a file; of what is no picture, its kind. */
export const FileThumbnail = ({ file }: { file: DocumentFile }) => (
  <div className={css.thumbnail}>
    {isPictureFile(file.name) ? <Thumbnail file={file} /> : <FileIcon fontSize="large" />}
    <small>.{extensionOf(file.name)}</small>
  </div>
);

function Thumbnail({ file }: { file: DocumentFile }) {
  const { anQid, content, name } = file;
  const picture = useMemo(() => {
    const pixels = Math.trunc(side * devicePixelRatio);
    return { load: () => contentOf({ id: '', anQid, content, name }).load({ width: pixels, height: pixels }) };
  }, [anQid, content, name]);
  const { address, failed } = usePicture(picture);
  const [undrawable, setUndrawable] = useState<string>();
  if (failed || (address && undrawable === address)) return <BrokenIcon fontSize="large" />;
  return address && <img src={address} alt="" onError={() => setUndrawable(address)} />;
}
