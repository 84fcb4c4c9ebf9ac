import LinearProgress from '@mui/material/LinearProgress';
import { type ComponentType, useMemo, useState } from 'react';
import { EInvoiceTabs } from '../../einvoices/EInvoiceTabs.tsx';
import { contentOf, type DocumentFile, extensionOf, isOffice, isPicture } from '../../files/document/documentFiles.ts';
import { type FileContent, useLoaded } from '../../files/fileContent.ts';
import { OfficeViewer } from '../../office/OfficeViewer.tsx';
import { PdfView } from '../../pdf/viewer/PdfView.tsx';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { usePicture } from '../../ui/frames/pictures.tsx';
import { Zoomable } from '../../ui/zoom/Zoomable.tsx';

interface PreviewProps {
  content: FileContent;
  /** What the sender of an e-invoice made for reading. */
  pdf?: FileContent;
}

/** Which preview a file gets. The first row that fits decides. */
const previews: readonly { fits: (name: string) => boolean; Preview: ComponentType<PreviewProps> }[] = [
  { fits: isPicture, Preview: PicturePreview },
  { fits: (name) => extensionOf(name) === 'pdf', Preview: (props) => <ViewedFile {...props} Viewer={PdfView} /> },
  { fits: isOffice, Preview: (props) => <ViewedFile {...props} Viewer={OfficeViewer} /> },
  { fits: (name) => extensionOf(name) === 'xml', Preview: ({ content, pdf }) => <EInvoiceTabs xml={content} pdf={pdf} /> },
];

/** What a file holds, wherever it lies. It takes the room that it is given. */
export function FilePreview({ file, pdf }: { file: DocumentFile; pdf?: DocumentFile }) {
  const content = useContent(file);
  const readable = useContent(pdf);
  const { Preview } = previews.find(({ fits }) => fits(file.name)) ?? {};
  if (!Preview || !content) return <ErrorBox warning text={byKey('tmn_file_preview_not_supported')} />;
  return <Preview content={content} pdf={readable} />;
}

/** The same until the file holds something else: that it is being saved changes nothing here. */
function useContent(file: DocumentFile | undefined): FileContent | undefined {
  const { id, anQid, content, name = '' } = file ?? {};
  return useMemo(() => (id ? contentOf({ id, anQid, content, name }) : undefined), [id, anQid, content, name]);
}

function PicturePreview({ content }: { content: FileContent }) {
  const picture = useMemo(() => {
    const width = Math.trunc(innerWidth * devicePixelRatio);
    return { load: () => content.load({ width, height: width }) };
  }, [content]);
  const { address, failed, retry } = usePicture(picture);
  if (failed) return <ErrorBox text={byKey('picture_not_loaded')} onRetry={retry} />;
  return address ? <Zoomable address={address} alt={content.name} /> : <LinearProgress aria-label={byKey('loading')} />;
}

interface ViewerProps {
  file: Blob;
  zoom: number;
  onZoom: (zoom: number) => void;
}

function ViewedFile({ content, Viewer }: { content: FileContent; Viewer: ComponentType<ViewerProps> }) {
  const [zoom, setZoom] = useState(1);
  const { data: file, isError, refetch } = useLoaded([content], () => content.load());
  if (isError) return <ErrorBox text={byKey('error_loading_file')} onRetry={refetch} />;
  return file ? <Viewer file={file} zoom={zoom} onZoom={setZoom} /> : <LinearProgress aria-label={byKey('loading')} />;
}
