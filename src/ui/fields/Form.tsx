import type { ReactNode, Ref } from 'react';
import css from './Form.module.css';

interface FormProps {
  id?: string;
  onSubmit: () => unknown;
  /** After every change of any field. */
  onInput?: (form: HTMLFormElement) => unknown;
  /** Many fields on a small screen: the place for a message comes with the message. */
  dense?: boolean;
  children: ReactNode;
  ref?: Ref<HTMLFormElement>;
}

/** A form that is sent only when all its fields are valid; else each says what is wrong, and the first of them gets the focus. */
export const Form = ({ id, onSubmit, onInput, dense, children, ref }: FormProps) => (
  <form
    ref={ref}
    id={id}
    className={dense ? css.dense : undefined}
    noValidate
    onInput={(event) => onInput?.(event.currentTarget)}
    onSubmit={(event) => {
      event.preventDefault();
      const form = event.currentTarget;
      if (form.checkValidity()) return onSubmit();
      form.querySelector<HTMLElement>(':is(input, textarea):invalid')?.focus();
    }}
  >
    {children}
  </form>
);
