import LinearProgress from '@mui/material/LinearProgress';
import { useEffect, useRef, useState } from 'react';
import { dprint } from '../reports/log.ts';
import { isPartMissing } from '../server/partMissing.ts';
import { byKey, useLanguage } from '../text/texts.ts';
import { ErrorBox } from '../ui/frames/ErrorBox.tsx';
import { usePinch } from '../ui/zoom/usePinch.ts';
import { useWidth } from '../ui/zoom/useWidth.ts';
import css from './OfficeViewer.module.css';
import { readInWorker } from './readInWorker.ts';
import type { OfficeModel } from './readOffice.ts';
import { WorkbookView } from './sheets/WorkbookView.tsx';
import { SlidesView } from './slides/SlidesView.tsx';
import { WordView } from './word/WordView.tsx';

interface OfficeViewerProps {
  /** Word, Excel or PowerPoint, as programs save it today (.docx, .xlsx, .pptx). */
  file: Blob;
  /** 1 shows a page or slide as wide as the panel. */
  zoom: number;
  /** Fingers and the wheel zoom too; two taps lead back. */
  onZoom: (zoom: number) => void;
}

/** Reads and draws an office file on the device. It takes the room that it is given. */
export function OfficeViewer({ file, zoom, onZoom }: OfficeViewerProps) {
  const { model, isWhole, error, retry } = useModel(file);
  const view = useRef<HTMLDivElement>(null);
  const room = useWidth(view);
  usePinch(view, zoom, onZoom);
  return (
    <div ref={view} role="document" className={css.view} data-testid="office-viewer" onDoubleClick={() => onZoom(1)}>
      {!isWhole && !error && (
        <div className={css.progress}>
          <LinearProgress aria-label={byKey('loading')} />
        </div>
      )}
      {!!error &&
        (isPartMissing(error) ? (
          <ErrorBox text={byKey('part_of_app_not_loaded')} onRetry={retry} />
        ) : (
          <ErrorBox text={byKey('error_loading_file')} />
        ))}
      {model && room > 0 && (
        <div className={css.content} style={{ zoom, width: room }}>
          <ModelView model={model} />
        </div>
      )}
    </div>
  );
}

function ModelView({ model }: { model: OfficeModel }) {
  switch (model.kind) {
    case 'document':
      return <WordView document={model} />;
    case 'presentation':
      return <SlidesView presentation={model} />;
    case 'workbook':
      return <WorkbookView workbook={model} />;
  }
}

/** Nobody sees the file before under the name of the next one. */
function useModel(file: Blob) {
  const [state, setState] = useState<{ file?: Blob; model?: OfficeModel; isWhole?: boolean; error?: unknown }>({});
  const [attempt, setAttempt] = useState(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt reads again.
  useEffect(() => {
    const left = new AbortController();
    const onBeginning = (model: OfficeModel) => setState({ file, model });
    readInWorker(file, useLanguage.getState().language, { onBeginning, signal: left.signal }).then(
      (model) => setState({ file, model, isWhole: true }),
      (error) => {
        dprint('Office file not read:', error);
        setState({ file, error });
      },
    );
    return () => left.abort();
  }, [file, attempt]);
  const retry = () => {
    setState({});
    setAttempt(attempt + 1);
  };
  return { ...(state.file === file && state), retry };
}
