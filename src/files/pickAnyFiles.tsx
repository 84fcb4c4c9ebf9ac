import FolderIcon from '@mui/icons-material/FolderOutlined';
import CameraIcon from '@mui/icons-material/PhotoCameraOutlined';
import PhotoIcon from '@mui/icons-material/PhotoLibraryOutlined';
import { chooseFiles, type PictureLimit } from '../device/chooseFiles.ts';
import { reportError } from '../reports/reports.ts';
import { StaleAnswer } from '../server/failure.ts';
import { inThisSession } from '../server/transport.ts';
import { byKey } from '../text/texts.ts';
import { showError } from '../ui/dialogs/messages.tsx';
import { showOptionPicker } from '../ui/dialogs/optionPicker.tsx';

const icons = { file: <FolderIcon />, camera: <CameraIcon />, gallery: <PhotoIcon /> };
const sources = ['file', 'camera', 'gallery'] as const;

/** Photos and files that the user adds to something; none when they give up. A device with a mouse has no camera at hand. */
export async function pickAnyFiles(options: { single?: boolean } = {}): Promise<File[]> {
  const isPhone = matchMedia('(pointer: coarse)').matches;
  const source = isPhone ? await pickSource() : 'file';
  return source ? readable(chooseFiles(source, options)) : [];
}

/** A picture that the user takes or chooses; nothing when they give up. */
export async function pickPicture(within: PictureLimit): Promise<File | undefined> {
  const source = await pickImageSource();
  const [picture] = source ? await readable(chooseFiles(source, { within })) : [];
  return picture;
}

/** Not every device can read the photos of every other one. While somebody chooses, another window may go on with another company. */
const readable = (chosen: Promise<File[]>): Promise<File[]> =>
  inThisSession(chosen).catch(async (error) => {
    if (error instanceof StaleAnswer) throw error;
    reportError(error);
    await showError(byKey('picture_not_read'));
    return [];
  });

const pickSource = () =>
  showOptionPicker(byKey('select_source'), sources, (source) => byKey(`file_source_${source}`), {
    makeIcon: (source) => icons[source],
    mapToKey: (source) => `file-source-${source}`,
  });

/** Lets the user take a picture now, or choose one that is there. */
const pickImageSource = () =>
  showOptionPicker(byKey('select_source'), ['camera', 'gallery'] as const, (source) => byKey(`file_source_${source}`), {
    makeIcon: (source) => icons[source],
    mapToKey: (source) => `image-source-${source}`,
  });
