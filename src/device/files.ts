/** Where files lie that the app makes: PDFs, exports on their way out, and the PDFs that a customer signed. */
type Folder = 'PDFS' | 'TEMP' | 'WORK_ORDER_SIGNED_PDFS';

/** A file of the app on this device. What the user picks or photographs is a plain `File`. */
interface VamoFile {
  readonly name: string;
  readonly path: string;
  /** Replaces the whole content, or nothing when it fails. */
  write(content: Blob | Uint8Array<ArrayBuffer>): Promise<void>;
  /** The content is loaded only when somebody reads it. */
  read(): Promise<File>;
}

/** A file in one of the folders, under a name that every device accepts. It exists once it has been written. */
export async function createFile(
  folder: Folder,
  extension: string,
  fileName: string,
  { deleteFileIfExists = false } = {},
): Promise<VamoFile> {
  const name = safeFileName(fileName, extension);
  const place = await (await temporaryFolder()).getDirectoryHandle(`DirectoryEnum.${folder}`, { create: true });
  if (deleteFileIfExists) await remove(place, name);
  return {
    name,
    path: `${temporary}/${place.name}/${name}`,
    async write(content) {
      const writer = await (await place.getFileHandle(name, { create: true })).createWritable();
      await writer.write(content);
      await writer.close();
    },
    read: async () => (await place.getFileHandle(name)).getFile(),
  };
}

const temporary = 'temporary';

/** In the browser, and in the shell's web view, the app has a file system of its own. */
const temporaryFolder = async () => (await navigator.storage.getDirectory()).getDirectoryHandle(temporary, { create: true });

/** Deletes what the app wrote for a moment. Such files tell of the user who made them: the next one must not find them. */
export const deleteTemporaryFiles = async () => remove(await navigator.storage.getDirectory(), temporary);

async function remove(place: FileSystemDirectoryHandle, name: string) {
  try {
    await place.removeEntry(name, { recursive: true });
  } catch (error) {
    if (!(error instanceof DOMException && error.name === 'NotFoundError')) throw error;
  }
}

export function safeFileName(name: string, extension: string): string {
  const ending = extension.trim().replace('.', '').toLowerCase();
  const base =
    name
      .trim()
      // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must go
      .replace(/[<>:"/\\|?*\u0000-\u001f]/g, '_')
      .trim()
      .replace(/[. ]+$/, '') || 'file';
  return !ending || base.toLowerCase().endsWith(`.${ending}`) ? base : `${base}.${ending}`;
}
