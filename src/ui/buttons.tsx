import ChevronRightIcon from '@mui/icons-material/ChevronRight';
import Button from '@mui/material/Button';
import Fab from '@mui/material/Fab';
import type { CSSProperties, MouseEventHandler, ReactNode } from 'react';
import { byKey } from '../text/texts.ts';
import css from './buttons.module.css';
import { classes } from './classes.ts';
import { slug } from './slug.ts';
import { textOn } from './theme.ts';
import { withWholeNumbers } from './wholeNumbers.tsx';

interface BigMaterialButtonProps {
  text: string;
  /** Without an action the button is pale and can't be pressed. */
  onClick?: () => unknown;
  /** By its role, or any colour of the house: the words on it follow. */
  color?: 'primary' | 'error' | 'success' | 'warning' | 'inherit' | `#${string}`;
  /** Shown instead of the text, which then names it. */
  icon?: ReactNode;
  trailingIcon?: ReactNode;
  fullWidth?: boolean;
  /** Sends the form that it stands in. */
  type?: 'submit';
  tabIndex?: number;
  onMouseDown?: MouseEventHandler;
  'data-testid'?: string;
}

const isOwnColor = (color: string): color is `#${string}` => color.startsWith('#');

/** The standard button: what a page or dialog is there to do. */
export function BigMaterialButton({ text, onClick, color = 'primary', icon, trailingIcon, type, ...rest }: BigMaterialButtonProps) {
  const own = isOwnColor(color)
    ? ({ '--variant-containedBg': color, '--variant-containedColor': textOn(color) } as CSSProperties)
    : undefined;
  return (
    <Button
      variant="contained"
      data-testid={slug(text)}
      {...rest}
      type={type}
      color={isOwnColor(color) ? 'primary' : color}
      style={own}
      disabled={!onClick && !type}
      onClick={onClick}
      aria-label={icon ? text : undefined}
      title={icon ? text : undefined}
      endIcon={trailingIcon}
    >
      {icon ?? text}
    </Button>
  );
}

interface BigMaterialTextButtonProps {
  /** What is chosen. Without it the user reads that they can choose. */
  text?: string | null;
  onClick?: () => unknown;
  /** Above the text, as a field's label is. */
  overline?: string | null;
  subtitle?: string | null;
  errorText?: string | null;
  boldError?: boolean;
  color?: string;
  /** Keeps the arrow, but can't be pressed now. */
  disabled?: boolean;
  'data-testid'?: string;
}

/** A field whose value is chosen elsewhere: pressing it opens that place. */
export function BigMaterialTextButton({ text, onClick, disabled, color, boldError, ...small }: BigMaterialTextButtonProps) {
  return (
    <button
      type="button"
      className={css.textButton}
      data-testid={small['data-testid'] ?? slug(text ?? '')}
      data-problem={!!small.errorText}
      disabled={disabled || !onClick}
      onClick={onClick}
    >
      {small.overline && <span>{small.overline}</span>}
      <strong className={text?.trim() ? undefined : css.empty} style={{ color }}>
        <span>{text?.trim() ? withWholeNumbers(text.trim()) : onClick && !disabled ? byKey('choose_something') : '-'}</span>
        {onClick && <ChevronRightIcon />}
      </strong>
      {small.subtitle && <small>{small.subtitle}</small>}
      {small.errorText && <small className={classes(css.error, boldError && css.bold)}>{small.errorText}</small>}
    </button>
  );
}

interface VamoFloatingActionButtonProps {
  icon: ReactNode;
  onClick: () => unknown;
  label?: string;
  /** Names a button without a label. */
  tooltip?: string;
  'data-testid'?: string;
}

/** The round button that adds something to a list, above the page's lower right corner. */
export function VamoFloatingActionButton({ icon, onClick, label, tooltip, ...rest }: VamoFloatingActionButtonProps) {
  const hasLabel = !!label?.trim();
  return (
    <div className={css.floating} data-floating>
      <Fab
        {...rest}
        color="primary"
        variant={hasLabel ? 'extended' : 'circular'}
        aria-label={hasLabel ? undefined : tooltip}
        title={tooltip}
        onClick={onClick}
      >
        {icon}
        {hasLabel && <span className={css.floatingLabel}>{label}</span>}
      </Fab>
    </div>
  );
}
