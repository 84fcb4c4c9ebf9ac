import CloseIcon from '@mui/icons-material/Close';
import ErrorIcon from '@mui/icons-material/ErrorOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import { useEffect } from 'react';
import { create } from 'zustand';
import { reportError } from '../../reports/reports.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { classes } from '../classes.ts';
import { withWholeNumbers } from '../wholeNumbers.tsx';
import frame from './DialogFrame.module.css';
import { DialogFrame } from './DialogFrame.tsx';
import { openDialog } from './dialogs.tsx';
import css from './messages.module.css';

/** For buttons on a red dialog. */
const white = '#FFFFFF';
const deepRed = '#6B100C';

interface QuestionLook {
  /** Yes removes something. */
  destructive?: boolean;
  /** Yes does harm when it is wrong: the whole question is red. */
  critical?: boolean;
  /** No is the answer that loses something. */
  noIsDestructive?: boolean;
}

/**
 * Asks a question: true for yes, false for no, nothing when it was closed without an answer. What the user should know first stands above it, with a
 * blank line between. However much that is, the question stays in sight.
 */
export function confirm(question: string, { destructive, critical, noIsDestructive }: QuestionLook = {}): Promise<boolean | undefined> {
  const paragraphs = question.split('\n\n');
  const asked = paragraphs.pop();
  return openDialog<boolean>((close) => (
    <DialogFrame
      title={byKey('warning')}
      critical={critical}
      onClose={() => close()}
      // Escape means that one didn't mean it; it never throws anything away.
      onKeyAnswer={(answer) => close(answer === 'yes' || (noIsDestructive ? undefined : false))}
      actions={
        <>
          <BigMaterialButton
            data-testid="confirm_no"
            text={byKey('no')}
            color={critical ? white : noIsDestructive ? 'error' : 'inherit'}
            onClick={() => close(false)}
          />
          <BigMaterialButton
            data-testid="confirm_yes"
            text={byKey('yes')}
            color={critical ? deepRed : destructive ? 'error' : 'primary'}
            onClick={() => close(true)}
          />
        </>
      }
    >
      {paragraphs.length > 0 && <p className={classes(css.before, frame.scrolling)}>{withWholeNumbers(paragraphs.join('\n\n'))}</p>}
      <p className={css.question}>{withWholeNumbers(asked)}</p>
    </DialogFrame>
  ));
}

interface LeavingQuestion extends Omit<QuestionLook, 'critical'> {
  /** Only yes lets the page close; otherwise no does too. */
  mustBeYesToPop?: boolean;
  /** There is nothing to ask. */
  skip?: boolean;
  onYes?: () => unknown;
  onNo?: () => unknown;
  onSkip?: () => unknown;
}

/** Asks before a page closes, and does what the answer asks for; true when the page may close. */
export async function confirmForPop(
  question: string,
  { mustBeYesToPop, skip, onYes, onNo, onSkip, ...look }: LeavingQuestion = {},
): Promise<boolean> {
  try {
    if (skip) {
      await onSkip?.();
      return true;
    }
    const answer = await confirm(question, look);
    if (answer === undefined) return false;
    await (answer ? onYes : onNo)?.();
    return answer || !mustBeYesToPop;
  } catch (error) {
    reportError(error);
    return false;
  }
}

/** Says what went wrong, and waits until it was read. */
export async function showError(message: string, { critical }: { critical?: boolean } = {}): Promise<void> {
  await openDialog((close) => (
    <DialogFrame
      title={
        <span className={css.error}>
          <ErrorIcon color={critical ? 'inherit' : 'error'} />
          {byKey('error')}
        </span>
      }
      hasWayOut
      critical={critical}
      onClose={() => close()}
      onKeyAnswer={() => close()}
      actions={<BigMaterialButton text={byKey('ok')} color={critical ? white : 'primary'} onClick={() => close()} />}
    >
      {withWholeNumbers(message.trim() ? message : byKey('unknown_error_occurred'))}
    </DialogFrame>
  ));
}

/** Tells something that the user asked for or should know, and waits until it was read. */
export async function showInfo(message?: string | null, { title, atBottom }: { title?: string; atBottom?: boolean } = {}): Promise<void> {
  await openDialog((close) => (
    <DialogFrame
      title={title ?? byKey('informations')}
      hasWayOut
      atBottom={atBottom}
      onClose={() => close()}
      actions={<BigMaterialButton text={byKey('ok')} onClick={() => close()} />}
    >
      {withWholeNumbers(message)}
    </DialogFrame>
  ));
}

interface SnackBar {
  text: string;
  /** Instead of "ok", which only closes it. */
  action?: { label: string; run: () => void };
  /** In milliseconds. */
  duration?: number;
  danger?: boolean;
}

const useSnackBar = create<{ shown?: SnackBar }>(() => ({}));

/** A short message at the bottom that goes away by itself; a new one takes the place of the old. Call the answer to hide it earlier. */
export function showSnackBar(text: string, options: Omit<SnackBar, 'text'> = {}): () => void {
  const bar = { text, ...options };
  useSnackBar.setState({ shown: bar });
  return () => hide(bar);
}

export const showToast = (text: string) => showSnackBar(text);

/** Takes this line out of the short message: it isn't so any more. */
export const withdrawMessage = (line: string) =>
  useSnackBar.setState(({ shown }) => {
    const lines = shown?.text.split('\n') ?? [];
    if (!lines.includes(line)) return {};
    const text = lines.filter((other) => other !== line).join('\n');
    return { shown: shown && text ? { ...shown, text } : undefined };
  });

const hide = (bar: SnackBar) => useSnackBar.setState(({ shown }) => ({ shown: shown === bar ? undefined : shown }));

/** Shows the short messages, above pages and dialogs. */
export function MessageHost() {
  const bar = useSnackBar(({ shown }) => shown);
  useEffect(() => {
    if (!bar) return;
    const timer = setTimeout(() => hide(bar), bar.duration ?? 4000);
    return () => clearTimeout(timer);
  }, [bar]);
  return (
    <div role="status" className={css.host}>
      {bar && <Bar bar={bar} />}
    </div>
  );
}

function Bar({ bar }: { bar: SnackBar }) {
  const { text, action, danger } = bar;
  const close = () => hide(bar);
  const act = () => {
    close();
    action?.run();
  };
  return (
    <div className={classes(css.snackBar, danger && css.danger)}>
      <span>{withWholeNumbers(text)}</span>
      <div>
        <Button color="inherit" onClick={act}>
          {action?.label ?? byKey('ok')}
        </Button>
        {action && (
          <IconButton color="inherit" aria-label={byKey('close')} onClick={close}>
            <CloseIcon />
          </IconButton>
        )}
      </div>
    </div>
  );
}
