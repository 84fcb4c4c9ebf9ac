import ClearIcon from '@mui/icons-material/Clear';
import IconButton from '@mui/material/IconButton';
import {
  type CSSProperties,
  type FormEvent,
  type InputHTMLAttributes,
  type KeyboardEvent,
  type ReactNode,
  type Ref,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { byKey } from '../../text/texts.ts';
import { applyMask, toNumber } from '../../text/typed.ts';
import { doubtIn, mayMeanDecimals, type Rules, validate } from '../../text/validator.ts';
import { pressByKey } from '../pressable.ts';
import { selectedNumber } from './selectedNumber.ts';
import css from './TextField.module.css';

type Native = Pick<
  InputHTMLAttributes<HTMLInputElement>,
  | 'autoCapitalize'
  | 'autoComplete'
  | 'autoFocus'
  | 'disabled'
  | 'enterKeyHint'
  | 'inputMode'
  | 'maxLength'
  | 'name'
  | 'onBlur'
  | 'onFocus'
  | 'spellCheck'
>;

export interface TextFieldProps extends Native {
  label?: ReactNode;
  /** Stands in the empty field. Without it, one whose value is chosen says so. */
  hint?: string;
  type?: 'text' | 'password';
  /** The field's first value, and any later one that comes from outside. Typing is the field's own business. */
  value?: string;
  onChange?: (text: string) => unknown;
  /** The Enter key, also a scanner's; not in a field of several lines. */
  onSubmit?: (text: string) => unknown;
  /** Opens the place where the value is chosen. */
  onClick?: () => unknown;
  /** The user sees the value, but changes it elsewhere, if at all. */
  readOnly?: boolean;
  /** The rules for the value, or a function that says what is wrong with it. The message shows when the form checks its fields. */
  rules?: Rules | ((text: string) => string | null | undefined);
  /** Where a function says what is wrong with a number: the most digits after the comma. */
  decimals?: number;
  /** A fixed layout such as "##.##.####". */
  mask?: string;
  /** More than one: it grows with its text up to there. */
  maxLines?: number;
  minLines?: number;
  /** Without it, what is below moves when a message comes. */
  reserveErrorTextSpace?: boolean;
  /** A button that empties it; `onClear` hears of that beside `onChange`. */
  clearable?: boolean;
  onClear?: () => unknown;
  /** Icon before the text. */
  start?: ReactNode;
  /** Icon buttons after the text, each with `tabIndex={-1}`, or a unit. */
  end?: ReactNode;
  /** At the right end of the label's line. */
  labelEnd?: ReactNode;
  /** Beside the box. */
  fieldSuffix?: ReactNode;
  ref?: Ref<HTMLInputElement>;
  'data-testid'?: string;
}

/**
 * Every text that a user enters. Typing redraws nothing but, at times, the message. The browser itself keeps what is wrong with a field, so
 * that a form can ask all of its fields with `checkValidity()`; each then shows its message.
 */
export function TextField({ label, value, onChange, onSubmit, onClear, readOnly, rules, decimals, mask, ref, ...props }: TextFieldProps) {
  const {
    hint = readOnly && props.onClick ? byKey('choose_something') : undefined,
    maxLines = 1,
    minLines = 1,
    reserveErrorTextSpace = true,
    clearable,
    start,
    end,
    labelEnd,
    fieldSuffix,
    ...native
  } = props;
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  const [message, setMessage] = useState('');
  const [number] = useState(selectedNumber);
  /** As it was typed, or last came from outside. */
  const known = useRef(value);
  // Tax numbers and dates have the keyboard of whole numbers too, but are corrected digit by digit.
  const isNumber = !readOnly && (native.inputMode === 'decimal' || (typeof rules === 'object' ? rules.number : decimals) !== undefined);
  useImperativeHandle(ref, () => input.current as HTMLInputElement, []);

  const check = () => {
    const field = input.current as HTMLInputElement;
    field.setCustomValidity((typeof rules === 'function' ? rules(field.value) : rules && validate(rules, field.value)) || '');
    const limits = typeof rules === 'object' ? rules : { decimals };
    field.toggleAttribute('data-doubtful', mayMeanDecimals(limits) && doubtIn(field.value, limits) !== undefined);
    // Once shown, the message follows the typing.
    if (message) setMessage(field.validationMessage);
  };

  useLayoutEffect(() => {
    const field = input.current as HTMLInputElement;
    if (value === undefined) return;
    if (field.value !== value) field.value = value;
    if (isNumber && toNumber(known.current ?? '') !== toNumber(value)) number.replace(field);
    known.current = value;
  }, [value, isNumber, number]);
  // The rules may look at more than this field.
  useLayoutEffect(check);

  const takeText = ({ currentTarget: field }: FormEvent<HTMLInputElement>) => {
    const text = mask ? applyMask(field.value, mask) : field.value;
    if (text !== field.value) field.value = text;
    known.current = text;
    onChange?.(text);
    check();
  };

  // The browser would leave a field that is read-only for itself out of the form's check.
  const refuse = ({ currentTarget: field }: FormEvent<HTMLInputElement>) => {
    field.value = value ?? '';
  };

  const clear = () => {
    const field = input.current as HTMLInputElement;
    field.value = '';
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.focus();
    onClear?.();
  };

  // Both take the same attributes here.
  const Input = (maxLines > 1 ? 'textarea' : 'input') as 'input';
  return (
    <div className={css.field}>
      {(label || labelEnd) && (
        <div className={css.top}>
          <label htmlFor={id}>{label}</label>
          {labelEnd}
        </div>
      )}
      <div className={css.line}>
        <div className={css.box}>
          {start}
          <Input
            {...native}
            autoCorrect={native.spellCheck === false ? 'off' : undefined}
            {...(isNumber && number.handlers)}
            ref={input}
            id={id}
            className={css.text}
            style={{ '--min-lines': minLines, '--max-lines': maxLines, '--hint-length': hint?.length || 1 } as CSSProperties}
            defaultValue={value}
            // The clear button goes by it.
            placeholder={hint || ' '}
            inputMode={readOnly ? 'none' : (native.inputMode ?? keyboardFor(rules))}
            aria-label={label ? undefined : hint}
            aria-readonly={readOnly}
            aria-invalid={message !== ''}
            aria-describedby={`${id}message`}
            onInput={readOnly ? refuse : takeText}
            onInvalid={(event) => {
              event.preventDefault();
              setMessage(event.currentTarget.validationMessage);
            }}
            onKeyDown={(event) => {
              const opener = readOnly && native.onClick && listKeys.includes(event.key) ? event.currentTarget : ownButton(event);
              if (opener) return pressByKey(event, opener);
              if (event.key !== 'Enter' || maxLines > 1 || !onSubmit) return;
              event.preventDefault();
              onSubmit(event.currentTarget.value);
            }}
          />
          {clearable && (
            <IconButton
              className={css.clear}
              // Behind a search come its rows. Until they are the new ones, Tab and Enter must not take one.
              tabIndex={native.enterKeyHint === 'search' ? 0 : -1}
              aria-label={byKey('clear_field')}
              onClick={clear}
            >
              <ClearIcon />
            </IconButton>
          )}
          {typeof end === 'string' ? <span>{end}</span> : end}
        </div>
        {fieldSuffix}
      </div>
      {(reserveErrorTextSpace || message) && (
        <p id={`${id}message`} className={css.message}>
          {message}
        </p>
      )}
    </div>
  );
}

/** They open the list of a field as a click does. */
const listKeys = ['Enter', ' ', 'ArrowDown'];

/** Tab passes by the buttons that belong to a field. Alt and arrow down press the first one there, but never the one that empties it. */
function ownButton({ key, altKey, currentTarget: field }: KeyboardEvent) {
  if (key !== 'ArrowDown' || !altKey) return;
  const place = field.closest('[role="group"]') ?? field.closest(`.${css.line}`);
  return place?.querySelector<HTMLElement>(`button[tabindex="-1"]:not(.${css.clear})`);
}

function keyboardFor(rules: TextFieldProps['rules']) {
  if (typeof rules !== 'object') return;
  if (rules.number === 'decimal') return 'decimal';
  if (rules.number === 'whole' || rules.oib) return 'numeric';
  if (rules.email) return 'email';
}
