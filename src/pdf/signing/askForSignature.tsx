import CloseIcon from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { type PointerEvent, useLayoutEffect, useRef } from 'react';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { DialogModal, openDialog } from '../../ui/dialogs/dialogs.tsx';
import css from './askForSignature.module.css';
import { asPng, type Drawing, ink, type Point } from './drawing.ts';

/** What somebody drew, as an image; `signature` is missing when he saved an empty sheet. Nothing when he closed it: all stays as it was. */
export interface Drawn {
  signature?: Uint8Array<ArrayBuffer>;
}

/** Hands the whole screen to the customer, who signs with a finger. */
export const askForSignature = ({ isTemporary = false } = {}): Promise<Drawn | undefined> =>
  openDialog<Drawn>((close) => (
    <DialogModal>
      <SignatureSheet isTemporary={isTemporary} close={close} />
    </DialogModal>
  ));

function SignatureSheet({ isTemporary, close }: { isTemporary: boolean; close: (drawn?: Drawn) => void }) {
  const pad = useRef<HTMLCanvasElement>(null);
  const drawing = useRef<Point[][]>([]);

  const draw = (lines: Point[][]) => {
    drawing.current = lines;
    show(pad.current as HTMLCanvasElement, lines);
  };
  useLayoutEffect(() => {
    const canvas = pad.current as HTMLCanvasElement;
    const observer = new ResizeObserver(() => {
      fit(canvas);
      show(canvas, drawing.current);
    });
    observer.observe(canvas);
    return () => observer.disconnect();
  }, []);

  const press = (event: PointerEvent<HTMLCanvasElement>) => {
    event.currentTarget.setPointerCapture(event.pointerId);
    draw([...drawing.current, pointsOf(event)]);
  };
  const move = (event: PointerEvent<HTMLCanvasElement>) => {
    if (!event.currentTarget.hasPointerCapture(event.pointerId)) return;
    drawing.current.at(-1)?.push(...pointsOf(event));
    draw(drawing.current);
  };
  const save = async () => {
    const { clientWidth: width, clientHeight: height } = pad.current as HTMLCanvasElement;
    close({ signature: await asPng(drawing.current, { width, height }) });
  };

  return (
    <div role="dialog" aria-modal aria-label={byKey('sign')} tabIndex={-1} data-theme="light" className={css.sheet}>
      <p className={css.line}>{byKey('sign_above_this_line')}</p>
      <canvas ref={pad} className={css.pad} data-testid="signature_pad" onPointerDown={press} onPointerMove={move} />
      <header>
        {isTemporary && <p>{byKey('temporary_signature_warning')}</p>}
        <IconButton aria-label={byKey('close')} onClick={() => close()}>
          <CloseIcon />
        </IconButton>
      </header>
      <footer>
        <BigMaterialButton text={byKey('clear')} color="error" data-testid="clear_signature" onClick={() => draw([])} />
        <BigMaterialButton text={byKey('save')} data-testid="save_signature" onClick={save} />
      </footer>
    </div>
  );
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

function show(pad: HTMLCanvasElement, drawing: Drawing) {
  const context = pad.getContext('2d') as CanvasRenderingContext2D;
  context.clearRect(0, 0, pad.clientWidth, pad.clientHeight);
  ink(context, drawing);
}
