import { type ReactNode, useEffect, useRef, useState } from 'react';
import { byKey } from '../../text/texts.ts';
import { BigMaterialButton } from '../buttons.tsx';
import { Form } from '../fields/Form.tsx';
import { DialogFrame } from './DialogFrame.tsx';
import { openDialog } from './dialogs.tsx';

type Fields<Values> = (values: Values, change: (changes: Partial<Values>) => void) => ReactNode;

/**
 * Asks for a few values at once; nothing when the user closed the dialog. They can confirm once something is changed and all is valid. `onConfirm`
 * does the work while the dialog is open, so that a refusal costs them nothing of what they entered; it closes when the answer is true.
 */
export function showFormDialog<Values extends object>(
  title: string,
  start: Values,
  fields: Fields<Values>,
  onConfirm?: (values: Values) => Promise<boolean>,
): Promise<Values | undefined> {
  return openDialog<Values>((close) => <FormDialog title={title} start={start} fields={fields} onConfirm={onConfirm} close={close} />);
}

interface FormDialogProps<Values> {
  title: string;
  start: Values;
  fields: Fields<Values>;
  onConfirm?: (values: Values) => Promise<boolean>;
  close: (values?: Values) => void;
}

function FormDialog<Values extends object>({ title, start, fields, onConfirm, close }: FormDialogProps<Values>) {
  const [values, setValues] = useState(start);
  const [mayConfirm, setMayConfirm] = useState(false);
  const [isBusy, setIsBusy] = useState(false);
  const form = useRef<HTMLFormElement>(null);
  // The fields have told the form by now whether they are valid.
  useEffect(() => setMayConfirm(values !== start && form.current?.checkValidity() === true), [values, start]);
  const finish = async () => {
    setIsBusy(true);
    try {
      if (!onConfirm || (await onConfirm(values))) close(values);
    } finally {
      setIsBusy(false);
    }
  };
  const confirm = mayConfirm && !isBusy ? finish : undefined;
  return (
    <DialogFrame
      title={title}
      onClose={() => close()}
      isSaving={isBusy}
      actions={<BigMaterialButton text={byKey('confirm')} onClick={confirm && (() => form.current?.requestSubmit())} />}
    >
      <Form ref={form} onSend={async () => confirm?.()}>
        {fields(values, (changes) => setValues((before) => ({ ...before, ...changes })))}
      </Form>
    </DialogFrame>
  );
}
