import { withOverlay } from '../ui/overlay.ts';

type Source = 'camera' | 'gallery' | 'file';

/** In pixels. A side that isn't given may have any length. */
export interface PictureLimit {
  width?: number;
  height?: number;
}

/** No larger than a screen needs: a phone's photo has ten megabytes. */
const screen: PictureLimit = { width: 1920, height: 1920 };

interface Choice {
  single?: boolean;
  /** Larger pictures are made smaller. */
  within?: PictureLimit;
}

/** Lets the user take a photo, or choose pictures or any files; none when they give up. */
export async function chooseFiles(source: Source, { single = false, within = screen }: Choice = {}): Promise<File[]> {
  const input = document.createElement('input');
  input.type = 'file';
  input.multiple = source === 'file' && !single;
  if (source !== 'file') input.accept = 'image/*';
  if (source === 'camera') input.capture = 'environment';
  const chosen = await new Promise<File[]>((resolve) => {
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    input.click();
  });
  if (source === 'file') return chosen;
  // A cheap phone takes seconds for that. Whoever went on would go on without the photo.
  return withOverlay(() => Promise.all(chosen.map((photo) => asUploaded(photo, within))));
}

/** Makes a photo no larger than needed, and upright, whatever way the phone was held. */
async function asUploaded(
  photo: File,
  { width = Number.POSITIVE_INFINITY, height = Number.POSITIVE_INFINITY }: PictureLimit,
): Promise<File> {
  const picture = await createImageBitmap(photo, { imageOrientation: 'from-image' });
  const scale = Math.min(1, width / picture.width, height / picture.height);
  const canvas = new OffscreenCanvas(Math.round(picture.width * scale), Math.round(picture.height * scale));
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
  return new File([blob], photo.name.replace(/\.\w+$/, '.jpg'), { type: blob.type });
}
