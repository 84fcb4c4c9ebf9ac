import { showNotAvailable } from '../../app/notAvailable.ts';
import type { OpenDocument } from './openDocument.ts';

/** Finishes the document. `close` closes its editor. */
export async function conclude(_document: OpenDocument, _close: () => void) {
  await showNotAvailable();
}
