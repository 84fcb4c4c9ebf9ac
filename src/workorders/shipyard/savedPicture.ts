import type { SavedFileDtoInput } from '../../server/types.generated.ts';

/** A file's name stands in a header line of its own: it must not end it, or begin another one. */
const quoted = (name: string) => `"${name.replace(/[\r\n]/g, '').replace(/["\\]/g, '\\$&')}"`;

/** A picture of a work as the server keeps it. */
export async function savedPicture(file: File, workId: number, uniqueClientId: string): Promise<SavedFileDtoInput> {
  return {
    data: [...new Uint8Array(await file.arrayBuffer())],
    name: file.name,
    contentDisposition: `form-data; name="file"; filename=${quoted(file.name)}`,
    contentType: file.type || undefined,
    maxDim: 1024,
    publicImage: false,
    ...(workId ? { savedFileProperty: 'workOrderItemWorkId', savedFilePropertyValue: String(workId) } : {}),
    uniqueClientId,
  };
}
