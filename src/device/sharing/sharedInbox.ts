// The folder of files that other apps have shared. The service worker puts them there, the app takes them. They are never read into memory: a
// hundred photos have more than a cheap terminal. So their folder stays as long as a window holds them, also when the user has decided about them.

const folder = async () => (await navigator.storage.getDirectory()).getDirectoryHandle('shared', { create: true });

/** In milliseconds. */
const keptFor = 7 * 24 * 60 * 60 * 1000;

/** In bytes, for all that waits together. People share a hundred photos at once, and a phone's photo has up to ten megabytes. */
const mostWaiting = 1_100_000_000;

/** Held by the one who writes or tidies. */
const writing = 'write shared';

/** Held by the window that asks about a batch, and uses its files. */
export const lockOf = (id: string) => `shared ${id}`;

/** Written last and removed first: a batch that has it waits for the user. */
const about = 'about';

/** All batches, the oldest first. */
async function allBatches(): Promise<string[]> {
  const ids: string[] = [];
  for await (const id of (await folder()).keys()) ids.push(id);
  return ids.sort();
}

async function waits(id: string): Promise<boolean> {
  try {
    const place = await (await folder()).getDirectoryHandle(id);
    await place.getFileHandle(about);
    return true;
  } catch {
    return false;
  }
}

/** Removes what no window holds and nobody can take any more: what is old, what was decided, and what a killed worker left unfinished. */
async function tidy() {
  const { held = [] } = await navigator.locks.query();
  for (const id of await allBatches()) {
    if (held.some(({ name }) => name === lockOf(id))) continue;
    const isOld = Date.now() - Number.parseInt(id, 10) > keptFor;
    if (isOld || !(await waits(id))) await forgetShared(id);
  }
}

async function waitingSize(): Promise<number> {
  let size = 0;
  for (const id of await allBatches()) {
    if (!(await waits(id))) continue;
    const batch = await (await folder()).getDirectoryHandle(id);
    for await (const file of batch.values()) if (file instanceof FileSystemFileHandle) size += (await file.getFile()).size;
  }
  return size;
}

/** Keeps what was shared together, one share after the other; a mere text has no files. Fails when too much waits already. */
export const keepShared = (files: readonly File[]): Promise<void> => navigator.locks.request(writing, () => write(files));

async function write(files: readonly File[]) {
  await tidy();
  const newSize = files.reduce((sum, { size }) => sum + size, 0);
  if (newSize && newSize + (await waitingSize()) > mostWaiting) throw new DOMException('Too much was shared', 'QuotaExceededError');
  const id = `${Date.now()}-${crypto.randomUUID()}`;
  const place = await (await folder()).getDirectoryHandle(id, { create: true });
  const keep = async (name: string, content: Blob | string) => {
    const writer = await (await place.getFileHandle(name, { create: true })).createWritable();
    await writer.write(content);
    await writer.close();
  };
  try {
    // Its name may have signs that no folder takes.
    for (const [index, file] of files.entries()) await keep(`${index}`, file);
    await keep(about, JSON.stringify(files.map(({ name, type }) => ({ name, type }))));
  } catch (error) {
    await forgetShared(id);
    throw error;
  }
}

/** The names of the batches, the oldest first. */
export async function sharedBatches(): Promise<string[]> {
  await navigator.locks.request(writing, { ifAvailable: true }, async (lock) => {
    if (lock) await tidy();
  });
  return allBatches();
}

/** Nothing while it is still being written, or when the user has decided about it. */
export async function readShared(id: string): Promise<File[] | undefined> {
  try {
    const place = await (await folder()).getDirectoryHandle(id);
    const read = async (name: string) => (await place.getFileHandle(name)).getFile();
    const files: { name: string; type: string }[] = JSON.parse(await (await read(about)).text());
    return await Promise.all(files.map(async ({ name, type }, index) => new File([await read(`${index}`)], name, { type })));
  } catch {
    return;
  }
}

/** The user has decided: nobody asks about this batch any more. Its files can be read as long as a window holds it. */
export async function closeShared(id: string): Promise<void> {
  const place = await (await folder()).getDirectoryHandle(id);
  await place.removeEntry(about);
}

/** Removes one batch with its files, or all of them. */
export async function forgetShared(id?: string): Promise<void> {
  const place = await folder();
  for (const name of id ? [id] : await allBatches()) await place.removeEntry(name, { recursive: true }).catch(() => undefined);
}
