import CloseIcon from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { classes } from '../classes.ts';
import { useWayBack } from '../frames/wayBack.tsx';
import { withWholeNumbers } from '../wholeNumbers.tsx';
import css from './DialogFrame.module.css';
import { DialogModal } from './dialogs.tsx';
import { everywhere, keyAnswers } from './keyAnswers.ts';

interface DialogFrameProps {
  title?: ReactNode;
  /** Buttons in the title's line. */
  tools?: ReactNode;
  /** One of its buttons closes the dialog, or nothing may; otherwise a cross stands at the end of the title's line. */
  hasWayOut?: boolean;
  children?: ReactNode;
  /** Content that reaches the dialog's edges, as rows do. */
  wide?: boolean;
  /** Stays in sight below the content when that scrolls. */
  actions?: ReactNode;
  /** All in red: what happens next does harm when it is wrong. */
  critical?: boolean;
  /** The dialog stands at the bottom, near the thumb, instead of in the middle. */
  atBottom?: boolean;
  onClose: () => void;
  /** What was entered is being saved: until that is decided nothing closes the dialog, or the user would enter it again. */
  isSaving?: boolean;
  /** The terminal's own keys answer too. */
  onKeyAnswer?: (answer: 'yes' | 'no') => void;
  'data-testid'?: string;
}

/** The frame of every dialog. Open it with `openDialog`. */
export function DialogFrame({
  title,
  tools,
  hasWayOut,
  children,
  actions,
  onClose,
  isSaving,
  onKeyAnswer,
  wide,
  critical,
  atBottom,
  ...rest
}: DialogFrameProps) {
  const titleId = useId();
  const contentId = useId();
  const [keys] = useState(() => keyAnswers(everywhere.typed()));
  const dialog = useRef<HTMLDivElement>(null);
  // Before a scanner's Enter is stopped: with it ends what was typed, and the user's own one is an answer again.
  useEffect(() => {
    const hearPress = (event: globalThis.KeyboardEvent) => dialog.current?.contains(event.target as Node) && keys.press(event);
    addEventListener('keydown', hearPress, { capture: true });
    return () => removeEventListener('keydown', hearPress, { capture: true });
  }, [keys]);
  useWayBack(!!isSaving, () => undefined);
  const hasTyping = useRef(false);
  const release = (event: KeyboardEvent) => {
    const answer = keys.release(event);
    // A focused button answers Enter itself.
    if (answer === 'yes' && event.target !== event.currentTarget) return;
    if (answer) onKeyAnswer?.(answer);
  };
  return (
    <DialogModal
      onClose={(_, reason) => {
        // People touch beside a field to put the keyboard away.
        const isMeant = reason === 'backdropClick' ? !hasTyping.current : !onKeyAnswer;
        if (!isSaving && isMeant) onClose();
      }}
      slotProps={{ backdrop: { transitionDuration: 120, style: critical ? { backgroundColor: 'rgb(0 0 0 / 75%)' } : undefined } }}
    >
      <div
        {...rest}
        ref={dialog}
        role="dialog"
        aria-modal
        aria-labelledby={title ? titleId : undefined}
        aria-describedby={onKeyAnswer ? contentId : undefined}
        tabIndex={-1}
        className={classes(css.dialog, critical && css.critical, atBottom && css.atBottom)}
        onInput={() => {
          hasTyping.current = true;
        }}
        onKeyUp={release}
      >
        {(title || tools || !hasWayOut) && (
          <header>
            <h2 id={titleId}>{typeof title === 'string' ? withWholeNumbers(title) : title}</h2>
            {tools}
            {!hasWayOut && (
              <IconButton color="inherit" aria-label={byKey('close')} disabled={isSaving} onClick={onClose}>
                <CloseIcon />
              </IconButton>
            )}
          </header>
        )}
        {children && (
          <div id={contentId} className={classes(css.content, css.scrolling, wide && css.wide)}>
            {children}
          </div>
        )}
        {actions && <footer>{actions}</footer>}
      </div>
    </DialogModal>
  );
}
