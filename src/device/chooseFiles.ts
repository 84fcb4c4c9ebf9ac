type Source = 'camera' | 'gallery' | 'file';

/** Lets the user take a photo, or choose pictures or any files; none when he gives up. */
export async function chooseFiles(source: Source, { single = false } = {}): Promise<File[]> {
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
  return source === 'file' ? chosen : Promise.all(chosen.map(asUploaded));
}

const longestSide = 1920;

/** Upright, and no larger than a screen needs: a phone's photo has ten megabytes. */
async function asUploaded(photo: File): Promise<File> {
  const picture = await createImageBitmap(photo, { imageOrientation: 'from-image' });
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height));
  const canvas = new OffscreenCanvas(Math.round(picture.width * scale), Math.round(picture.height * scale));
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height);
  picture.close();
  const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.9 });
  return new File([blob], photo.name.replace(/\.\w+$/, '.jpg'), { type: blob.type });
}
