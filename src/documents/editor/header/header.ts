import type { OpenDocument } from '../openDocument.ts';

/** The props of each part of the header. */
export interface HeaderProps {
  document: OpenDocument;
  /** Closes the editor. */
  close: () => void;
}
