import { sendForm } from '../../server/api.ts';
import { NoAnswer } from '../../server/failure.ts';
import { handledMutation, unnoticedChange } from '../../server/handled.ts';
import { inThisSession } from '../../server/transport.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { AddTMnFileMutation, UpdateTMnFileMutation } from '../files.generated.ts';
import type { ServerFile } from './documentFiles.ts';

/** In bytes. */
const largest = 10 * 1024 * 1024;
/** Older servers take a file as a list of numbers, in a request that may be no larger than this. */
const largestRequest = 9 * 1024 * 1024;

/** It is certain that the file wasn't saved. After a `NoAnswer` the server may have it. */
const refusal = (reason: TextKey) => new Error(byKey(reason));

/** Sends a document's file. `replaced` is the number of the file whose content it takes over. Fails unless the server tells its record. */
export async function uploadFile(anDocumentQid: number, file: File, replaced?: number): Promise<ServerFile> {
  if (file.size > largest) throw refusal('tmn_file_upload_too_large');
  const bytes = await inThisSession(bytesOf(file));
  const form = new FormData();
  form.set('tMnDocumentId', String(anDocumentQid));
  form.set('fileName', file.name);
  form.set('file', new Blob([bytes], { type: 'application/octet-stream' }), file.name);
  const { status, text } = await sendForm(`TMnFiles/${replaced ? `${replaced}/` : ''}Upload`, form, file.size);
  if (status === 404 || status === 405) return uploadAsNumbers(anDocumentQid, file.name, bytes, replaced);
  if (status === 401 || status === 403) throw refusal('tmn_file_upload_unauthorized');
  if (status === 413) throw refusal('tmn_file_upload_too_large');
  if (status >= 400 && status < 500) throw refusal('tmn_file_upload_failed');
  const uploaded = status < 300 ? readUploaded(text) : undefined;
  if (!uploaded) throw new NoAnswer(byKey('tmn_file_upload_failed'));
  return uploaded;
}

/** A file that another program has saved since it was picked can't be read any more. Sent unread, it would look as if the server were silent. */
async function bytesOf(file: File) {
  try {
    return new Uint8Array(await file.arrayBuffer());
  } catch {
    throw refusal('file_changed_since_picked');
  }
}

/** Some servers begin the names of their fields with a capital letter. */
export function readUploaded(text: string): ServerFile | undefined {
  let answer: Record<string, unknown> | null;
  try {
    answer = JSON.parse(text);
  } catch {
    return;
  }
  const value = (name: string) => answer?.[name] ?? answer?.[name[0]?.toUpperCase() + name.slice(1)];
  const whole = (name: string) => (typeof value(name) === 'number' ? Math.trunc(value(name) as number) : null);
  const anQid = whole('anQid');
  if (anQid === null || whole('anDocumentQid') === null) return;
  return { anQid, acFileName: String(value('acFileName') ?? ''), anFileSize: whole('anFileSize'), anUserIns: whole('anUserIns') };
}

/** The way of servers without an entrance for files. */
async function uploadAsNumbers(
  tMnDocumentId: number,
  fileName: string,
  bytes: Uint8Array<ArrayBuffer>,
  anQId?: number,
): Promise<ServerFile> {
  if (requestSize(bytes) >= largestRequest) throw refusal('tmn_file_upload_server_update_required');
  const dto = { tMnDocumentId, fileName, fileSize: bytes.length, fileContent: Array.from(bytes) };
  const saved = anQId
    ? (await handledMutation(UpdateTMnFileMutation, { anQId, dto }, unnoticedChange)).updateTMnFile
    : (await handledMutation(AddTMnFileMutation, { dto }, unnoticedChange)).addTMnFile;
  return saved as ServerFile;
}

/** In bytes: the digits of all numbers, the commas between them, and what else the request needs. */
export const requestSize = (bytes: Uint8Array) =>
  bytes.reduce((size, byte) => size + (byte < 10 ? 1 : byte < 100 ? 2 : 3), Math.max(0, bytes.length - 1)) + 65_536;
