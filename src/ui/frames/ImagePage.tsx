import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import DescriptionIcon from '@mui/icons-material/DescriptionOutlined';
import IconButton from '@mui/material/IconButton';
import LinearProgress from '@mui/material/LinearProgress';
import { byKey } from '../../text/texts.ts';
import { showInfo } from '../dialogs/messages.tsx';
import { Zoomable } from '../zoom/Zoomable.tsx';
import { ErrorBox } from './ErrorBox.tsx';
import { PageFrame } from './PageFrame.tsx';
import { type Picture, usePicture } from './pictures.tsx';

declare module '../navigation.tsx' {
  interface PageTable {
    image: PageProps<ImagePageProps>;
  }
}

interface ImagePageProps {
  picture: Picture;
  title?: string | null;
  description?: string | null;
  /** Asks and deletes; true closes the page. */
  onDelete?: () => Promise<boolean>;
  /** The place of the small picture that was touched: the large one grows out of it. */
  openedFrom?: DOMRect;
  close: () => void;
}

/** One picture on the whole screen, to look at closely. */
export default function ImagePage({ picture, title, description, onDelete, openedFrom, close }: ImagePageProps) {
  const { address, share, failed, retry } = usePicture(picture);
  return (
    <div data-theme="dark" style={{ height: '100%' }}>
      <PageFrame
        wide
        title={title || ' - '}
        actions={
          <>
            {description && (
              <IconButton color="inherit" aria-label={byKey('description')} onClick={() => showInfo(description)}>
                <DescriptionIcon />
              </IconButton>
            )}
            {onDelete && (
              <IconButton color="inherit" aria-label={byKey('delete')} onClick={async () => (await onDelete()) && close()}>
                <DeleteIcon />
              </IconButton>
            )}
          </>
        }
      >
        {address && <Zoomable address={address} alt={title ?? ''} openedFrom={openedFrom} />}
        {failed && <ErrorBox text={byKey('picture_not_loaded')} onRetry={retry} />}
        {!address && !failed && (
          <LinearProgress aria-label={byKey('loading')} variant={share ? 'determinate' : 'indeterminate'} value={share * 100} />
        )}
      </PageFrame>
    </div>
  );
}
