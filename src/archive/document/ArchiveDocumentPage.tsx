import { useState } from 'react';
import { type ArchiveDocument, storedDocument } from '../../files/document/document.ts';
import type { DocumentType } from '../../session/user.ts';
import type { PageTable } from '../../ui/navigation.tsx';
import { useBackGuard } from '../../ui/navigation.tsx';
import { DocumentView } from './DocumentView.tsx';
import { mayLeave, useUnsavedDocument } from './mayLeave.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** One that the server has, by its number, or one that is open already. With `isKept` it stays open when the page closes. */
    archiveDocument: PageProps<{ type: DocumentType; document: number | ArchiveDocument; isKept?: boolean }>;
  }
}

/** A document of the archive on a page of its own. */
export default function ArchiveDocumentPage({ type, document: given, isKept, close }: PageTable['archiveDocument']) {
  const [document] = useState(() => (typeof given === 'number' ? storedDocument(type, given) : given));
  useBackGuard(async () => isKept || mayLeave(document));
  useUnsavedDocument(document, { isKept });
  return <DocumentView document={document} close={() => close()} />;
}
