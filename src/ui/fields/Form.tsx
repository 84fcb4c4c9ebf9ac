import type { ReactNode, Ref } from 'react';
import { byKey } from '../../text/texts.ts';
import { twoMeanings } from '../../text/typed.ts';
import { showOptionPicker } from '../dialogs/optionPicker.tsx';
import css from './Form.module.css';

interface FormProps {
  id?: string;
  /** Without it, the form only checks its fields. */
  onSubmit?: () => unknown;
  /** In its place where the server gets what stands in the fields: until that has ended, they take nothing more, which would be lost with them. */
  onSend?: () => Promise<unknown>;
  /** After every change of any field. */
  onInput?: (form: HTMLFormElement) => unknown;
  /** Many fields on a small screen: the place for a message comes with the message. */
  dense?: boolean;
  children: ReactNode;
  ref?: Ref<HTMLFormElement>;
}

/** Has the user say whether "1.250" is 1250 or 1,25. Then the form is sent anew: the number may not fit its field. */
async function askWhatIsMeant(field: HTMLInputElement, form: HTMLFormElement) {
  const meanings = twoMeanings(field.value) ?? [];
  const meant = await showOptionPicker(byKey('is_x_or_y_meant', ...meanings), meanings, (text) => text);
  if (meant === undefined) return field.focus();
  field.value = meant;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  form.requestSubmit();
}

async function sendClosed(form: HTMLFormElement, send: () => Promise<unknown>) {
  const { activeElement: field } = document;
  form.inert = true;
  try {
    await send();
  } finally {
    form.inert = false;
    if (field instanceof HTMLElement && form.contains(field)) field.focus({ preventScroll: true });
  }
}

/**
 * A form that is sent only when all its fields are valid; else each says what is wrong, and the first of them gets the focus. Where a number can be read
 * in two ways, the user is asked.
 */
export const Form = ({ id, onSubmit, onSend, onInput, dense, children, ref }: FormProps) => (
  <form
    ref={ref}
    id={id}
    className={dense ? css.dense : undefined}
    noValidate
    onInput={(event) => onInput?.(event.currentTarget)}
    onSubmit={(event) => {
      event.preventDefault();
      const form = event.currentTarget;
      if (!form.checkValidity()) return form.querySelector<HTMLElement>(':is(input, textarea):invalid')?.focus();
      const doubtful = form.querySelector<HTMLInputElement>('input[data-doubtful]');
      if (doubtful) return askWhatIsMeant(doubtful, form);
      return onSend ? sendClosed(form, onSend) : onSubmit?.();
    }}
  >
    {children}
  </form>
);
