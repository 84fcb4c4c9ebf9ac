import { useState } from 'react';
import { OfficeViewer } from '../office/OfficeViewer.tsx';
import { PageFrame } from '../ui/frames/PageFrame.tsx';

declare module '../ui/navigation.tsx' {
  interface PageTable {
    officeFile: PageProps<{ file: File }>;
  }
}

/** To see how a file of an office program looks on this device. */
export default function OfficeFilePage({ file }: { file: File }) {
  const [zoom, setZoom] = useState(1);
  return (
    <PageFrame title={file.name} wide>
      <OfficeViewer file={file} zoom={zoom} onZoom={setZoom} />
    </PageFrame>
  );
}
