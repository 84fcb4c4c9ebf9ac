import { byKey } from '../text/texts.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';

/** Why something didn't print. */
export interface PrintTrouble {
  text: string;
  /** Another printer may help: answers something when the user has chosen one. */
  choosePrinter?: () => Promise<unknown>;
  /** Without a printer, trying again is of no use. */
  lacksPrinter?: boolean;
}

/**
 * Prints until it has come out (true), or the user goes on without it. `title` tells what they have to know besides, such as that the document
 * is saved all the same.
 */
export async function untilPrinted(print: () => Promise<PrintTrouble | undefined>, title = byKey('printing')): Promise<boolean> {
  for (;;) {
    const trouble = await print();
    if (!trouble) return true;
    if (!(await askToPrint(trouble, title))) return false;
  }
}

function askToPrint({ text, choosePrinter, lacksPrinter }: PrintTrouble, title: string): Promise<true | undefined> {
  return openDialog<true>((close) => (
    <DialogFrame
      data-testid="print-trouble"
      title={title}
      onClose={() => close()}
      onKeyAnswer={(answer) => (answer === 'no' ? close() : lacksPrinter || close(true))}
      actions={
        <>
          {choosePrinter && (
            <BigMaterialButton
              data-testid="choose_printer"
              text={byKey('choose_printer')}
              color={lacksPrinter ? 'primary' : 'inherit'}
              onClick={async () => (await choosePrinter()) && close(true)}
            />
          )}
          {!lacksPrinter && <BigMaterialButton data-testid="print_again" text={byKey('print_again')} onClick={() => close(true)} />}
        </>
      }
    >
      {text}
    </DialogFrame>
  ));
}
