/*
 * Pairs a native date input with a button that shows the formatted day. A click on the button
 * opens the input's picker through the ref; the chosen day goes out by `onChange` and shows only
 * once the parent passes it back as `value`.
 */
import { useRef } from 'react';
import { formatDate } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { BigMaterialTextButton } from '../buttons.tsx';
import css from './DateField.module.css';

interface DateFieldProps {
  label: string;
  /** A day such as "2026-03-05"; empty without one. */
  value: string;
  onChange: (day: string) => unknown;
  required?: boolean;
  /** The first and the last day that can be chosen. */
  min?: string;
  max?: string;
  disabled?: boolean;
  'data-testid'?: string;
}

/** A day, chosen in the device's own calendar. */
export function DateField({ label, value, onChange, required, min = '2000-01-01', max = '2100-01-01', disabled, ...rest }: DateFieldProps) {
  const calendar = useRef<HTMLInputElement>(null);
  // Days written as year, month, day with leading zeros sort as text just as they do in time:
  // "1999-12-31" is below "2000-01-01" and gets the message, while both limits themselves pass.
  const problem = () => {
    if (!value) return required ? byKey('enter_a_value') : undefined;
    return value < min || value > max ? byKey('enter_a_valid_value') : undefined;
  };
  return (
    <div className={css.field}>
      <input
        ref={calendar}
        className={css.calendar}
        type="date"
        tabIndex={-1}
        aria-label={label}
        value={value}
        required={required}
        min={min}
        max={max}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value)}
      />
      <BigMaterialTextButton
        {...rest}
        overline={label}
        text={formatDate(value)}
        errorText={problem()}
        disabled={disabled}
        onClick={() => calendar.current?.showPicker()}
      />
    </div>
  );
}
