import CloseIcon from '@mui/icons-material/Close';
import IconButton from '@mui/material/IconButton';
import { useRef, useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../../ui/buttons.tsx';
import { DialogModal, openDialog } from '../../ui/dialogs/dialogs.tsx';
import css from './askForSignature.module.css';
import { asPng } from './drawing.ts';
import { SignaturePad } from './SignaturePad.tsx';

/** The answer of somebody who was asked to sign. An empty sheet that was saved has no `signature`. */
interface Drawn {
  signature?: Uint8Array<ArrayBuffer>;
}

/** Hands the whole screen to the customer, who signs with a finger. Nothing when the sheet was closed: all stays as it was. */
export const askForSignature = ({ isTemporary = false } = {}): Promise<Drawn | undefined> =>
  openDialog<Drawn>((close) => (
    <DialogModal>
      <SignatureSheet isTemporary={isTemporary} close={close} />
    </DialogModal>
  ));

function SignatureSheet({ isTemporary, close }: { isTemporary: boolean; close: (drawn?: Drawn) => void }) {
  const drawn = useRef<Parameters<typeof asPng>>(undefined);
  const [sheet, setSheet] = useState(0);
  const clear = () => {
    drawn.current = undefined;
    setSheet(sheet + 1);
  };
  const save = async () => close({ signature: drawn.current && (await asPng(...drawn.current)) });

  return (
    <div role="dialog" aria-modal aria-label={byKey('sign')} tabIndex={-1} data-theme="light" className={css.sheet}>
      <p className={css.line}>{byKey('sign_above_this_line')}</p>
      <SignaturePad
        key={sheet}
        onDraw={(...all) => {
          drawn.current = all;
        }}
      />
      <header>
        {isTemporary && <p>{byKey('temporary_signature_warning')}</p>}
        <IconButton aria-label={byKey('close')} onClick={() => close()}>
          <CloseIcon />
        </IconButton>
      </header>
      <footer>
        <BigMaterialButton text={byKey('clear')} color="error" data-testid="clear_signature" onClick={clear} />
        <BigMaterialButton text={byKey('save')} data-testid="save_signature" onClick={save} />
      </footer>
    </div>
  );
}
