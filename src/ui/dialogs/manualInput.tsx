import { type ReactNode, useRef, useState } from 'react';
import { byKey, type TextKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { TextField } from '../fields/TextField.tsx';
import { DialogFrame } from './DialogFrame.tsx';
import { openDialog } from './dialogs.tsx';

interface ManualInput {
  /** The field's first value. */
  baseValue?: string;
  /** Stands in the empty field; otherwise the title does. */
  hint?: string;
  /** With 1, Enter confirms. Without a number the text may have any number of lines, and only the button confirms. */
  lines?: number;
  /** A notice below the field. */
  bottomText?: string;
  bottomTextLabel?: TextKey;
  /** An icon button beside the title; it may close the dialog, also with a text of its own. */
  topAction?: (close: (text?: string) => void) => ReactNode;
  /** Does the work while the dialog is open; it closes when the answer is true. */
  onConfirm?: (text: string) => boolean | Promise<boolean>;
}

/** Asks for a text, as a rule one that could also be scanned or picked; nothing when the user left without confirming. */
export const showManualInputDialog = (title: string, input: ManualInput = {}): Promise<string | undefined> =>
  openDialog<string>((close) => <ManualInputDialog title={title} close={close} {...input} />);

interface DialogProps extends ManualInput {
  title: string;
  close: (text?: string) => void;
}

function ManualInputDialog({ title, close, lines = Number.POSITIVE_INFINITY, onConfirm, topAction, ...texts }: DialogProps) {
  const field = useRef<HTMLInputElement>(null);
  const [isBusy, setIsBusy] = useState(false);
  const confirm = async () => {
    if (isBusy) return;
    const text = field.current?.value ?? '';
    setIsBusy(true);
    try {
      if (!onConfirm || (await onConfirm(text))) close(text);
    } finally {
      setIsBusy(false);
    }
  };
  return (
    <DialogFrame
      title={title}
      tools={topAction?.(close)}
      onClose={() => close()}
      actions={<BigMaterialButton text={byKey(texts.bottomTextLabel ?? 'confirm')} onClick={isBusy ? undefined : confirm} />}
    >
      <TextField
        ref={field}
        value={texts.baseValue}
        hint={texts.hint ?? title}
        maxLines={lines}
        clearable
        autoFocus
        autoComplete="off"
        // One line is a code, an address or a password, where a capital letter of the keyboard's own would be wrong.
        autoCapitalize={lines === 1 ? 'none' : undefined}
        spellCheck={false}
        reserveErrorTextSpace={false}
        onSubmit={confirm}
      />
      {texts.bottomText && <p style={notice}>{texts.bottomText}</p>}
    </DialogFrame>
  );
}

const notice = { margin: '8px 0 0', color: 'var(--mui-palette-error-main)', textAlign: 'center' } as const;
