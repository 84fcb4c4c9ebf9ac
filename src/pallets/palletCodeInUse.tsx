import { useEffect, useState } from 'react';
import { byKey, type TextKey } from '../text/texts.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';
import css from './PalletBar.module.css';
import { untilNextPalletCode } from './palletCode.ts';

/** The document that has a pallet code already: this one, another that is being entered, or one that is finished and waits. */
export type CodeUse = 'here' | 'elsewhere' | 'finished';

const texts: Record<CodeUse, TextKey> = {
  here: 'already_exists_on_this_document',
  elsewhere: 'already_exists_in_unfinished_documents_wait',
  finished: 'already_exists_in_finished_documents_wait',
};

/** Explains why a pallet can't have its code, and answers whether the user takes it all the same. In a minute there is another one. */
export const askForCodeInUse = (code: string, use: CodeUse): Promise<boolean | undefined> =>
  openDialog<boolean>((close) => <CodeInUseDialog code={code} use={use} close={close} />);

function CodeInUseDialog({ code, use, close }: { code: string; use: CodeUse; close: (takeIt?: boolean) => void }) {
  const [now, setNow] = useState(() => new Date());
  const seconds = Math.ceil(untilNextPalletCode(code, now) / 1000);
  useEffect(() => {
    const timer = setInterval(() => setNow(new Date()), 1000);
    return () => clearInterval(timer);
  }, []);
  useEffect(() => {
    if (seconds <= 0) close();
  }, [seconds, close]);
  return (
    <DialogFrame
      title={byKey('warning')}
      hasWayOut
      onClose={() => close()}
      actions={<BigMaterialButton text={byKey('ok')} color="inherit" onClick={() => close()} />}
    >
      <div className={css.inUse}>
        {use === 'here' && <BigMaterialButton text={byKey('continue_using_this_pallet')} color="warning" onClick={() => close(true)} />}
        {use === 'elsewhere' && (
          <BigMaterialButton text={byKey('delete_all_other_pallet_references')} color="error" onClick={() => close(true)} />
        )}
        <p>{byKey('pallet_code')}</p>
        <strong>{code}</strong>
        <p>{byKey(texts[use])}</p>
        <strong>{seconds}</strong>
        <p>{byKey('seconds_and_try_again')}</p>
      </div>
    </DialogFrame>
  );
}
