import DownloadIcon from '@mui/icons-material/FileDownloadOutlined';
import ReplaceIcon from '@mui/icons-material/FindReplace';
import OpenIcon from '@mui/icons-material/ShareOutlined';
import ZoomInIcon from '@mui/icons-material/ZoomIn';
import ZoomOutIcon from '@mui/icons-material/ZoomOut';
import { useState } from 'react';
import { downloadFile, openFile } from '../../device/sharing/share.ts';
import { type ArchiveDocument, useDocument } from '../../files/document/document.ts';
import { contentOf, type DocumentFile, extensionOf, fileRights, withContent } from '../../files/document/documentFiles.ts';
import { pickAnyFiles } from '../../files/pickAnyFiles.tsx';
import { dprint } from '../../reports/log.ts';
import { useUser } from '../../session/session.ts';
import { byKey } from '../../text/texts.ts';
import { type Action, ActionButtons } from '../../ui/actions.tsx';
import { showError } from '../../ui/dialogs/messages.tsx';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { PageFrame } from '../../ui/frames/PageFrame.tsx';
import type { PageTable } from '../../ui/navigation.tsx';
import { withOverlay } from '../../ui/overlay.ts';
import { heldZoom } from '../../ui/zoom/usePinch.ts';
import { FilePreview } from './FilePreview.tsx';
import { fileNameOf } from './fileName.ts';

declare module '../../ui/navigation.tsx' {
  interface PageTable {
    /** One file of a document, by the id that it has in it. It can be replaced when the document is open, to be saved with it. */
    archiveFile: PageProps<{ document: ArchiveDocument; file: string; isOnlyShown?: boolean }>;
  }
}

/** One file of a document on the whole screen, as it is now: it may be replaced meanwhile. */
export default function FilePage({ document, file: id, isOnlyShown }: PageTable['archiveFile']) {
  const file = useDocument(document, ({ files }) => files.find((each) => each.id === id));
  const zoom = useState(1);
  const { mayReplace } = fileRights(document.type, useUser()?.pantheonUser?.pantheonAnUserId);
  if (!file) {
    return (
      <PageFrame title={byKey('tmn_file_overview')}>
        <ErrorBox text={byKey('error_loading_file')} />
      </PageFrame>
    );
  }
  const canZoom = isPdf(file);
  const zoomBy = (step: number) => () => zoom[1](heldZoom(zoom[0] + step));
  const actions: Action[] = [
    { id: 'zoom_out', icon: <ZoomOutIcon />, when: canZoom, run: zoomBy(-0.25) },
    { id: 'zoom_in', icon: <ZoomInIcon />, when: canZoom, run: zoomBy(0.25) },
    { id: 'download', icon: <DownloadIcon />, run: () => handOver(file, downloadFile) },
    // Anything but a PDF could run there as a part of the app.
    { id: 'open_in_another_app', icon: <OpenIcon />, run: () => handOver(file, isPdf(file) ? openFile : downloadFile) },
    { id: 'replace_file', icon: <ReplaceIcon />, when: !isOnlyShown && mayReplace(file), run: () => replace(document, file) },
  ];
  return (
    <PageFrame title={byKey('tmn_file_overview')} subtitle={file.name || ' - '} wide actions={<ActionButtons actions={actions} />}>
      <FilePreview file={file} zoom={canZoom ? zoom : undefined} />
    </PageFrame>
  );
}

const isPdf = ({ name }: DocumentFile) => extensionOf(name) === 'pdf';

async function handOver(file: DocumentFile, take: (content: File) => unknown) {
  try {
    const content = await withOverlay(() => contentOf(file).load());
    // It opens as a PDF, whatever its sender calls it: a page would run as a part of the app.
    const type = isPdf(file) ? 'application/pdf' : content.type;
    take(new File([content], fileNameOf(file.name), { type }));
  } catch (error) {
    dprint('File not loaded', error);
    await showError(byKey('error_loading_file'));
  }
}

async function replace(document: ArchiveDocument, { id }: DocumentFile) {
  const [picked] = await pickAnyFiles({ single: true });
  if (picked) document.change(({ files }) => ({ files: files.map((file) => (file.id === id ? withContent(file, picked) : file)) }));
}
