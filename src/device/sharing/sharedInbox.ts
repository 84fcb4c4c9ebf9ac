// The folder of files that other apps have shared, until the user has decided about them. The service worker puts them there, the app takes them.

const folder = async () => (await navigator.storage.getDirectory()).getDirectoryHandle('shared', { create: true });

/** In milliseconds. */
const keptFor = 7 * 24 * 60 * 60 * 1000;

/** In bytes, for all that waits together. People share a hundred photos at once, and a phone's photo has up to ten megabytes. */
const mostWaiting = 1_100_000_000;

async function waitingSize(): Promise<number> {
  let size = 0;
  for await (const batch of (await folder()).values())
    if (batch instanceof FileSystemDirectoryHandle)
      for await (const file of batch.values()) if (file instanceof FileSystemFileHandle) size += (await file.getFile()).size;
  return size;
}

/** Keeps what was shared together; answers by which name it is found. A mere text has no files. Fails when too much waits already. */
export async function keepShared(files: readonly File[]): Promise<string> {
  const newSize = files.reduce((sum, { size }) => sum + size, 0);
  if (newSize && newSize + (await waitingSize()) > mostWaiting) throw new DOMException('Too much was shared', 'QuotaExceededError');
  const id = `${Date.now()}-${crypto.randomUUID()}`;
  const place = await (await folder()).getDirectoryHandle(id, { create: true });
  const write = async (name: string, content: Blob | string) => {
    const writer = await (await place.getFileHandle(name, { create: true })).createWritable();
    await writer.write(content);
    await writer.close();
  };
  try {
    // Its name may have signs that no folder takes.
    for (const [index, file] of files.entries()) await write(`${index}`, file);
    await write('about', JSON.stringify(files.map(({ name, type }) => ({ name, type }))));
    return id;
  } catch (error) {
    await forgetShared(id);
    throw error;
  }
}

/** The names of the batches that wait, the oldest first. Those older than a week are deleted. */
export async function sharedBatches(): Promise<string[]> {
  const ids: string[] = [];
  for await (const id of (await folder()).keys()) {
    if (Date.now() - Number.parseInt(id, 10) < keptFor) ids.push(id);
    else await forgetShared(id);
  }
  return ids.sort();
}

/** In memory: a file that was removed can't be read any more. Nothing while it is still being written. */
export async function readShared(id: string): Promise<File[] | undefined> {
  try {
    const place = await (await folder()).getDirectoryHandle(id);
    const read = async (name: string) => (await place.getFileHandle(name)).getFile();
    const about: { name: string; type: string }[] = JSON.parse(await (await read('about')).text());
    return await Promise.all(
      about.map(async ({ name, type }, index) => new File([await (await read(`${index}`)).arrayBuffer()], name, { type })),
    );
  } catch {
    return;
  }
}

/** One batch, or all of them. */
export async function forgetShared(id?: string): Promise<void> {
  const place = await folder();
  const ids: string[] = [];
  if (id) ids.push(id);
  else for await (const name of place.keys()) ids.push(name);
  for (const name of ids) await place.removeEntry(name, { recursive: true }).catch(() => undefined);
}
