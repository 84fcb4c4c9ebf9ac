import { deleteFromApi, sendForm } from '../../../server/api.ts';
import { readJson } from '../../../text/json.ts';
import { byKey, messageText, type TextKey } from '../../../text/texts.ts';

const accepted = 'png jpg jpeg gif webp heic pdf txt log csv zip doc docx xls xlsx odt ods'.split(' ');
const mostBytes = 10 * 1024 * 1024;

/** Why the server refuses a file, or a message with it. */
export const uploadRefusals: Record<string, TextKey> = {
  PORTAL_UPLOAD_TOO_MANY: 'portal_upload_too_many',
  PORTAL_UPLOAD_TOO_LARGE: 'portal_upload_too_large',
  PORTAL_UPLOAD_TYPE: 'portal_upload_type',
  PORTAL_UPLOAD_EMPTY: 'portal_upload_empty',
};

/** A file that support doesn't get; the message is for the user. */
export class UploadRefused extends Error {}

/** The reason why a file can't be sent, as far as that is known before. */
export function troubleWith({ name, size }: Pick<File, 'name' | 'size'>): TextKey | undefined {
  const [, extension = ''] = /.\.([^.]+)$/s.exec(name) ?? [];
  if (!accepted.includes(extension.toLowerCase())) return 'portal_upload_type';
  if (!size) return 'portal_upload_empty';
  if (size > mostBytes) return 'portal_upload_too_large';
}

/** Brings a file to the server, where it waits for its message; answers by which id that names it. */
export async function upload(file: File): Promise<string> {
  const trouble = troubleWith(file);
  if (trouble) throw new UploadRefused(byKey(trouble));
  const form = new FormData();
  form.append('files', new Blob([file], { type: 'application/octet-stream' }), file.name);
  const { status, text } = await sendForm('portal/uploads', form, file.size);
  if (status < 200 || status > 299) throw new UploadRefused(refusalText(status, text));
  const [kept]: { id?: unknown; Id?: unknown }[] = listIn(text);
  const id = String(kept?.id ?? kept?.Id ?? '');
  if (!id) throw new UploadRefused(byKey('portal_upload_failed'));
  return id;
}

const listIn = (text: string) => {
  const answer = readJson(text);
  return Array.isArray(answer) ? answer : [];
};

/** The server names its reason by a code, and may explain it. */
export function refusalText(status: number, text: string): string {
  if (status === 401 || status === 403) return byKey('portal_upload_unauthorized');
  if (status === 413) return byKey('portal_upload_too_large');
  const answer = readJson(text);
  const reasons = answer && typeof answer === 'object' && !Array.isArray(answer) ? Object.entries(answer) : [];
  const [code, explained] = reasons.find(([name]) => name !== 'traceId') ?? [];
  const known = uploadRefusals[code ?? ''];
  if (known) return byKey(known);
  const message = Array.isArray(explained) && explained.length ? explained[0] : explained;
  return messageText(String(message ?? '')).trim() || byKey('portal_upload_failed');
}

/** Nobody will send it. What the server doesn't hear of, it forgets by itself. */
export const discard = (id: string) => void deleteFromApi(`portal/uploads/${encodeURIComponent(id)}`).catch(() => undefined);
