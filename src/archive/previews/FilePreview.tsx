import LinearProgress from '@mui/material/LinearProgress';
import { type ComponentType, useMemo, useState } from 'react';
import { EInvoiceTabs } from '../../einvoices/EInvoiceTabs.tsx';
import { contentOf, type DocumentFile, extensionOf, isOffice, isPictureFile } from '../../files/document/documentFiles.ts';
import { type FileContent, useLoaded } from '../../files/fileContent.ts';
import { OfficeViewer } from '../../office/OfficeViewer.tsx';
import { PdfView } from '../../pdf/viewer/PdfView.tsx';
import { byKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { usePicture } from '../../ui/frames/pictures.tsx';
import { jsonParts } from '../../ui/longText/parts.ts';
import { Zoomable } from '../../ui/zoom/Zoomable.tsx';
import { HtmlPreview, TextPreview } from './TextPreview.tsx';

interface PreviewProps {
  content: FileContent;
  /** The PDF that the sender of an e-invoice has made of it. */
  pdf?: FileContent;
  /** The zoom of a PDF, when the page has buttons for it. */
  zoom?: Zoom;
}

export type Zoom = readonly [zoom: number, setZoom: (zoom: number) => void];

/** Which preview a file gets. The first row that fits decides. */
const previews: readonly { fits: (name: string) => boolean; Preview: ComponentType<PreviewProps> }[] = [
  { fits: isPictureFile, Preview: PicturePreview },
  { fits: (name) => extensionOf(name) === 'pdf', Preview: (props) => <ViewedFile {...props} Viewer={PdfView} /> },
  { fits: isOffice, Preview: (props) => <ViewedFile {...props} Viewer={OfficeViewer} /> },
  { fits: (name) => extensionOf(name) === 'xml', Preview: ({ content, pdf }) => <EInvoiceTabs xml={content} pdf={pdf} /> },
  { fits: (name) => extensionOf(name) === 'html', Preview: HtmlPreview },
  { fits: (name) => extensionOf(name) === 'json', Preview: ({ content }) => <TextPreview content={content} findParts={jsonParts} /> },
  { fits: (name) => ['txt', 'csv', 'dpax', 'rtf', 'tsv'].includes(extensionOf(name)), Preview: TextPreview },
];

/** The content of a file, which may lie on the device or on the server. It takes the room that it is given. */
export function FilePreview({ file, pdf, zoom }: { file: DocumentFile; pdf?: DocumentFile; zoom?: Zoom }) {
  const content = useContent(file);
  const readable = useContent(pdf);
  const { Preview } = previews.find(({ fits }) => fits(file.name)) ?? {};
  if (!Preview || !content) return <ErrorBox warning text={byKey('tmn_file_preview_not_supported')} />;
  return <Preview content={content} pdf={readable} zoom={zoom} />;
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

function ViewedFile({ content, zoom: given, Viewer }: PreviewProps & { Viewer: ComponentType<ViewerProps> }) {
  const own = useState(1);
  const [zoom, setZoom] = given ?? own;
  const { data: file, isError, refetch } = useLoaded(content, () => content.load());
  if (isError) return <ErrorBox text={byKey('error_loading_file')} onRetry={refetch} />;
  return file ? <Viewer file={file} zoom={zoom} onZoom={setZoom} /> : <LinearProgress aria-label={byKey('loading')} />;
}
