/*
 * Shows a time on a button whose click opens the picker of a native time input. The input reports
 * the choice by `onChange`, and the parent must pass it back as `value`.
 */
import { useRef } from 'react';
import { BigMaterialTextButton } from '../buttons.tsx';
import css from './DateField.module.css';

interface TimeFieldProps {
  label: string;
  /** Such as "07:04"; empty without one. */
  value: string;
  onChange: (time: string) => unknown;
  'data-testid'?: string;
}

/** A time of day, chosen on the device's own clock. */
export function TimeField({ label, value, onChange, ...rest }: TimeFieldProps) {
  // Browsers let `showPicker()` run only on a user's action, which the button's click provides.
  const clock = useRef<HTMLInputElement>(null);
  return (
    <div className={css.field}>
      <input
        ref={clock}
        className={css.calendar}
        type="time"
        tabIndex={-1}
        aria-label={label}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
      <BigMaterialTextButton {...rest} overline={label} text={value} onClick={() => clock.current?.showPicker()} />
    </div>
  );
}
