import CheckIcon from '@mui/icons-material/Check';
import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import DeleteIcon from '@mui/icons-material/DeleteOutlined';
import ErrorIcon from '@mui/icons-material/ErrorOutlined';
import Button from '@mui/material/Button';
import IconButton from '@mui/material/IconButton';
import type { ReactNode } from 'react';
import { byKey } from '../../text/texts.ts';
import { withWholeNumbers } from '../wholeNumbers.tsx';
import { DialogFrame } from './DialogFrame.tsx';
import { openDialog } from './dialogs.tsx';
import css from './optionPicker.module.css';

type Text = string | null | undefined;

interface OptionLook<Option> {
  mapToSubtitle?: (option: Option) => Text;
  /** The row's test id; otherwise it is made of the title. */
  mapToKey?: (option: Option) => Text;
  makeIcon?: (option: Option) => ReactNode;
  isInError?: (option: Option) => boolean | undefined;
  /** Every row gets a delete button; the picker closes when this answers true. */
  onDelete?: (option: Option) => Promise<boolean>;
}

export interface PickerLook<Option> extends OptionLook<Option> {
  /** The present choice, which is marked. */
  chosen?: Option | null;
  /** Buttons beside the title; they can close the picker. */
  actions?: (close: () => void) => ReactNode;
  /** An explanation above the options. */
  text?: string;
  /** The caller's own row after the options; `OptionRow` makes one that looks like the others. */
  showCustomOption?: (close: (option?: Option) => void) => ReactNode;
  emptyText?: string;
  showDismiss?: boolean;
}

/** Lets the user choose one of a few options; nothing when they closed the picker, null when they want none of them. */
export function showOptionPicker<Option>(
  title: string,
  options: readonly Option[],
  mapToTitle: (option: Option) => Text,
  look: PickerLook<Option> & ({ showClearButton: true } | { noneOfThese: string }),
): Promise<Option | null | undefined>;
export function showOptionPicker<Option>(
  title: string,
  options: readonly Option[],
  mapToTitle: (option: Option) => Text,
  look?: PickerLook<Option>,
): Promise<Option | undefined>;
export function showOptionPicker<Option>(
  title: string,
  options: readonly Option[],
  mapToTitle: (option: Option) => Text,
  look: PickerLook<Option> & { showClearButton?: boolean; noneOfThese?: string } = {},
) {
  return openDialog<Option | null>((close) => (
    <DialogFrame
      title={title.trim()}
      tools={look.actions?.(() => close())}
      hasWayOut={look.showDismiss}
      wide
      onClose={() => close()}
      actions={
        look.noneOfThese && (
          <Button fullWidth variant="outlined" data-testid="option_picker_none_of_these" onClick={() => close(null)}>
            {look.noneOfThese}
          </Button>
        )
      }
    >
      {look.text && <p className={css.text}>{withWholeNumbers(look.text)}</p>}
      {options.map((option, index) => (
        <OptionRow
          key={index}
          title={mapToTitle(option)}
          subtitle={look.mapToSubtitle?.(option)}
          testId={look.mapToKey?.(option)}
          icon={look.makeIcon?.(option)}
          error={look.isInError?.(option)}
          chosen={option === look.chosen}
          onPick={() => close(option)}
          onDelete={look.onDelete && (async () => void ((await look.onDelete?.(option)) && close()))}
        />
      ))}
      {look.showCustomOption?.(close)}
      {!options.length && look.emptyText && <p className={css.text}>{look.emptyText}</p>}
      {look.showDismiss && (
        <Button fullWidth color="error" data-testid="option_picker_cancel_button" onClick={() => close()}>
          {byKey('cancel')}
        </Button>
      )}
      {look.showClearButton && (
        <Button fullWidth color="error" data-testid="option_picker_clear_selection_button" onClick={() => close(null)}>
          {byKey('remove_selection')}
        </Button>
      )}
    </DialogFrame>
  ));
}

interface OptionRowProps {
  title: Text;
  subtitle?: Text;
  testId?: Text;
  icon?: ReactNode;
  error?: boolean;
  chosen?: boolean;
  onPick: () => void;
  onDelete?: () => void;
}

export function OptionRow({ title, subtitle, testId, icon, error, chosen, onPick, onDelete }: OptionRowProps) {
  return (
    <div className={css.row}>
      <button
        type="button"
        data-testid={testId ?? `option_picker_dialog_option_${title?.replaceAll(' ', '_') ?? 'unknown'}`}
        aria-current={chosen}
        onClick={onPick}
      >
        <span>
          {withWholeNumbers(title?.trim())}
          {subtitle && <small>{withWholeNumbers(subtitle.trim())}</small>}
        </span>
        {error && <ErrorIcon color="error" fontSize="small" />}
        {icon ?? (chosen ? <CheckIcon color="primary" /> : <ChevronRightIcon fontSize="small" color="action" />)}
      </button>
      {onDelete && (
        <IconButton color="error" aria-label={byKey('delete')} onClick={onDelete}>
          <DeleteIcon />
        </IconButton>
      )}
    </div>
  );
}
