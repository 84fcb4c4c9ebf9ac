import { useRef } from 'react';
import { formatNumberAs, fromNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { toNumber } from '../../text/typed.ts';
import { validate } from '../../text/validator.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { Form } from '../fields/Form.tsx';
import { TextField } from '../fields/TextField.tsx';
import { SpacedHorizontalText } from '../rows/textBlocks.tsx';
import { DialogFrame } from './DialogFrame.tsx';
import { openDialog } from './dialogs.tsx';

interface AskedQuantity {
  /** The field's first value. */
  quantity: number;
  available?: number;
  /** No more than that is accepted. */
  isLimited?: boolean;
  /** The most digits after the comma. */
  decimals?: number;
}

/** Asks for a quantity; nothing when the user left it as it was. An empty field is zero. */
export const askQuantity = (asked: AskedQuantity): Promise<number | undefined> =>
  openDialog<number>((close) => <QuantityDialog {...asked} close={close} />);

function QuantityDialog({ quantity, available, isLimited, decimals, close }: AskedQuantity & { close: (quantity?: number) => void }) {
  const form = useRef<HTMLFormElement>(null);
  const text = useRef(fromNumber(quantity, decimals));
  const whatIsWrong = (typed: string) => {
    const number = typed.trim() ? toNumber(typed) : 0;
    if (number === undefined) return byKey('enter_a_valid_quantity');
    const isTooMuch = isLimited && number > (available ?? 0);
    return (
      validate({ number: 'decimal', decimals }, typed) ??
      (isTooMuch ? byKey('quantity_must_be_less_than_or_equal_to_available') : undefined)
    );
  };
  return (
    <DialogFrame
      title={byKey('editing_quantity')}
      onClose={() => close()}
      actions={<BigMaterialButton text={byKey('save')} onClick={() => form.current?.requestSubmit()} />}
    >
      <Form ref={form} onSubmit={() => close(toNumber(text.current) ?? 0)}>
        <TextField
          autoFocus
          clearable
          inputMode="decimal"
          hint={byKey('quantity')}
          value={text.current}
          rules={whatIsWrong}
          decimals={decimals}
          onChange={(typed) => {
            text.current = typed;
          }}
        />
        {available !== undefined && <SpacedHorizontalText label={byKey('available')} value={formatNumberAs(available, '#,##0.00#')} />}
      </Form>
    </DialogFrame>
  );
}
