import { formatMoney } from '../text/format.ts';
import { byKey } from '../text/texts.ts';
import { BigMaterialButton } from '../ui/buttons.tsx';
import { DialogFrame } from '../ui/dialogs/DialogFrame.tsx';
import { openDialog } from '../ui/dialogs/dialogs.tsx';

/**
 * Shows that the customer is busy at the card terminal until it has answered, or until the user says that the terminal doesn't answer: only people
 * at the counter see that.
 */
export async function waitAtTerminal(amount: number, answered: Promise<unknown>): Promise<void> {
  let finish = () => {};
  const givenUp = openDialog((close) => {
    finish = close;
    return (
      <DialogFrame
        title={byKey(amount < 0 ? 'card_refund_under_way' : 'card_payment_under_way')}
        hasWayOut
        onClose={() => {}}
        actions={
          <BigMaterialButton text={byKey('terminal_is_silent')} color="inherit" data-testid="terminal_is_silent" onClick={() => close()} />
        }
      >
        <strong style={{ fontSize: '1.5rem' }}>{formatMoney(Math.abs(amount) / 100)}</strong>
      </DialogFrame>
    );
  });
  await Promise.race([givenUp, answered]);
  finish();
}
