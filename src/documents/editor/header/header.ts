import type { OpenDocument } from '../openDocument.ts';

/** What each part of the header gets. */
export interface HeaderProps {
  document: OpenDocument;
  /** Closes the editor. */
  close: () => void;
}
