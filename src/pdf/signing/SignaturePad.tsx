import { type PointerEvent, useLayoutEffect, useRef } from 'react';
import { type Drawing, ink, type PadSize, type Point } from './drawing.ts';
import css from './SignaturePad.module.css';

interface SignaturePadProps {
  /** All that is drawn by now, and on how large a pad. Another `key` takes a new sheet. */
  onDraw?: (drawing: Drawing, pad: PadSize) => void;
  penWidth?: number;
}

/** The surface on which somebody signs with a finger. It fills the place that it stands in. */
export function SignaturePad({ onDraw, penWidth }: SignaturePadProps) {
  const pad = useRef<HTMLCanvasElement>(null);
  const lines = useRef<Point[][]>([]);
  useLayoutEffect(() => {
    const canvas = pad.current as HTMLCanvasElement;
    const observer = new ResizeObserver(() => {
      fit(canvas);
      show(canvas, lines.current, penWidth);
    });
    observer.observe(canvas);
    return () => observer.disconnect();
  }, [penWidth]);

  const draw = (canvas: HTMLCanvasElement) => {
    show(canvas, lines.current, penWidth);
    onDraw?.(lines.current, { width: canvas.clientWidth, height: canvas.clientHeight });
  };
  const press = (event: PointerEvent<HTMLCanvasElement>) => {
    event.currentTarget.setPointerCapture(event.pointerId);
    lines.current.push(pointsOf(event));
    draw(event.currentTarget);
  };
  const move = (event: PointerEvent<HTMLCanvasElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    lines.current.at(-1)?.push(...pointsOf(event));
    draw(event.currentTarget);
  };
  return <canvas ref={pad} className={css.pad} data-testid="signature_pad" onPointerDown={press} onPointerMove={move} />;
}

/** The browser reports a fast finger's points together. */
function pointsOf({ currentTarget, nativeEvent }: PointerEvent<HTMLCanvasElement>): Point[] {
  const { left, top } = currentTarget.getBoundingClientRect();
  const events = nativeEvent.getCoalescedEvents();
  return (events.length ? events : [nativeEvent]).map(({ clientX, clientY }) => ({ x: clientX - left, y: clientY - top }));
}

function fit(pad: HTMLCanvasElement) {
  pad.width = pad.clientWidth * devicePixelRatio;
  pad.height = pad.clientHeight * devicePixelRatio;
  pad.getContext('2d')?.scale(devicePixelRatio, devicePixelRatio);
}

function show(pad: HTMLCanvasElement, drawing: Drawing, penWidth?: number) {
  const context = pad.getContext('2d') as CanvasRenderingContext2D;
  context.clearRect(0, 0, pad.clientWidth, pad.clientHeight);
  ink(context, drawing, penWidth);
}
