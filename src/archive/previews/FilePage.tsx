import { type ArchiveDocument, useDocument } from '../../files/document/document.ts';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { FilePreview } from './FilePreview.tsx';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** One file of a document, by the id that it has in it. */
    archiveFile: PageProps<{ document: ArchiveDocument; file: string }>;
  }
}

/** One file of a document on the whole screen, as it is now: it may be replaced meanwhile. */
export default function FilePage({ document, file: id }: PageTable['archiveFile']) {
  const file = useDocument(document, ({ files }) => files.find((each) => each.id === id));
  return (
    <PageFrame title={byKey('tmn_file_overview')} subtitle={file?.name} wide>
      {file ? <FilePreview file={file} /> : <ErrorBox text={byKey('error_loading_file')} />}
    </PageFrame>
  );
}
