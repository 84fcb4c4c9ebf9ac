import LinearProgress from '@mui/material/LinearProgress';
import { useEffect, useRef, useState } from 'react';
import { dprint } from '../../reports/log.ts';
import { byKey, type TextKey } from '../../text/texts.ts';
import { ErrorBox } from '../../ui/frames/ErrorBox.tsx';
import { useIsNear } from '../../ui/zoom/useIsNear.ts';
import { usePinch } from '../../ui/zoom/usePinch.ts';
import { useWidth } from '../../ui/zoom/useWidth.ts';
import css from './PdfView.module.css';
import { drawPage, type Pdf, readPdf, whyNotShown } from './readPdf.ts';

interface PdfViewProps {
  file: Blob;
  /** 1 shows the width of a page. */
  zoom: number;
  /** Fingers and the wheel zoom too. */
  onZoom: (zoom: number) => void;
}

/** Draws a PDF, wherever a page wants to show one. */
export function PdfView({ file, zoom, onZoom }: PdfViewProps) {
  const { pdf, failed, retry } = usePdf(file);
  const view = useRef<HTMLDivElement>(null);
  const room = useWidth(view);
  usePinch(view, zoom, onZoom);
  const width = Math.min(room - 16, 800) * zoom;
  return (
    <div ref={view} className={css.view} style={{ gap: width * gap }} data-testid="pdf_view" data-pages={pdf?.numPages}>
      {failed && <ErrorBox text={byKey(failed)} onRetry={failed === 'pdf_has_password' ? undefined : retry} />}
      {!pdf && !failed && <LinearProgress aria-label={byKey('loading')} />}
      {pdf && room > 0 && <Parts pdf={pdf} first={1} count={pdf.numPages} width={width} />}
    </div>
  );
}

/** Until another file is read, the one before it stays in sight. */
function usePdf(file: Blob) {
  const [state, setState] = useState<{ pdf?: Pdf; failed?: TextKey }>({});
  const [attempt, setAttempt] = useState(0);
  /** The one before gives its worker back first. */
  const closed = useRef<Promise<unknown>>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt reads again.
  useEffect(() => {
    let isGone = false;
    const reading = Promise.resolve(closed.current).then(() => readPdf(file));
    reading.then(
      (pdf) => isGone || setState({ pdf }),
      (error) => {
        dprint('PDF not readable:', error);
        if (!isGone) setState({ failed: whyNotShown(error) });
      },
    );
    return () => {
      isGone = true;
      closed.current = reading.then((pdf) => pdf.loadingTask.destroy()).catch(() => {});
    };
  }, [file, attempt]);
  const retry = () => {
    setState({});
    setAttempt(attempt + 1);
  };
  return { ...state, retry };
}

interface PagesProps {
  pdf: Pdf;
  first: number;
  count: number;
  width: number;
}

/** Some pages that follow each other: one by one when they are few, else in parts that have parts again. */
function Parts({ pdf, first, count, width }: PagesProps) {
  let size = 1;
  while (size * mostAtOnce < count) size *= mostAtOnce;
  return Array.from({ length: Math.ceil(count / size) }, (_, index) => {
    const start = first + index * size;
    if (size === 1) return <Page key={start} pdf={pdf} number={start} width={width} />;
    return <Part key={start} pdf={pdf} first={start} count={Math.min(size, first + count - start)} width={width} />;
  });
}

const mostAtOnce = 16;

/** Pages that are made when they come near: a PDF may claim to have any number of them. */
function Part({ pdf, first, count, width }: PagesProps) {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(place);
  // Browsers know no place further down than 33 million pixels. What isn't made of a longer PDF takes less room, and grows when somebody comes there.
  const share = Math.min(1, mostInFull / pdf.numPages);
  return (
    <div ref={place} className={css.part} style={{ width, height: isNear ? undefined : count * width * (1 / a4 + gap) * share }}>
      {isNear && <Parts pdf={pdf} first={first} count={count} width={width} />}
    </div>
  );
}

const mostInFull = 5000;

const a4 = 210 / 297;

/** The space between two pages, as a share of their width: what is zoomed grows alike, and stays in its place. */
const gap = 0.02;

/** In dots: more of them a cheap terminal has no memory for. */
const widest = 3000;

/** It is drawn while it is in sight or near, and stretched until its new size is drawn. */
function Page({ pdf, number, width }: { pdf: Pdf; number: number; width: number }) {
  const place = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(place);
  const [ratio, setRatio] = useState(a4);
  useEffect(() => {
    const element = place.current;
    if (!isNear) return element?.replaceChildren();
    const gone = new AbortController();
    const draw = async () => {
      // Fingers zoom in many small steps.
      if (element?.hasChildNodes()) await new Promise((resolve) => setTimeout(resolve, 100));
      const page = await pdf.getPage(number);
      if (gone.signal.aborted) return;
      const points = page.getViewport({ scale: 1 });
      setRatio(points.width / points.height);
      const canvas = await drawPage(page, Math.min(width * devicePixelRatio, widest) / points.width, gone);
      if (!gone.signal.aborted) element?.replaceChildren(canvas);
    };
    draw().catch((error) => gone.signal.aborted || dprint('PDF page not drawn:', error));
    return () => gone.abort();
  }, [pdf, number, width, isNear]);
  return (
    <div ref={place} role="img" aria-label={`${byKey('page')} ${number}`} className={css.page} style={{ width, aspectRatio: ratio }} />
  );
}
