import { openOutside } from '../browser.ts';
import { recordRequest } from '../recorder.ts';

/** Hands a file to another app; where the device can't, it lands among the downloads. */
export async function shareFile(file: File, title: string): Promise<void> {
  if (recordRequest({ way: 'share', file: file.name })) return;
  if (!navigator.canShare?.({ files: [file] })) return downloadFile(file);
  try {
    await navigator.share({ files: [file], title });
  } catch (error) {
    const reason = error instanceof DOMException && error.name;
    // A browser lets files be shared only for some seconds after the tap; loading this one took longer.
    if (reason === 'NotAllowedError') return downloadFile(file);
    // Otherwise the user changed their mind.
    if (reason !== 'AbortError') throw error;
  }
}

/** Opens a file in the app that the device has for it. */
export function openFile(file: File) {
  if (recordRequest({ way: 'open', file: file.name })) return;
  if (!openOutside(addressOf(file))) downloadFile(file);
}

export interface Email {
  to: string[];
  cc?: string[];
  /** They get it unseen by the others. */
  bcc?: string[];
  subject?: string;
  body?: string;
}

/** Begins an e-mail in the user's mail program. A browser can't attach the file, so it lies among the downloads. */
export function writeEmail({ to, cc = [], bcc = [], subject = '', body = '' }: Email, file: File) {
  if (recordRequest({ way: 'email', file: file.name, to: to.join() })) return;
  downloadFile(file);
  const parts = Object.entries({ cc: cc.join(), bcc: bcc.join(), subject, body }).filter(([name, text]) => text || name === 'subject');
  const rest = parts.map(([name, text]) => `${name}=${encodeURIComponent(text)}`).join('&');
  location.assign(`mailto:${to.map(encodeURIComponent).join()}?${rest}`);
}

/** Puts it among the downloads. */
export function downloadFile(file: File) {
  const link = document.createElement('a');
  link.href = addressOf(file);
  link.download = file.name;
  link.click();
}

/** Good for a minute. */
function addressOf(file: File) {
  const address = URL.createObjectURL(file);
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
  return address;
}
