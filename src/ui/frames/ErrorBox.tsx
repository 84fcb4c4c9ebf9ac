import type { ReactNode } from 'react';
import { byKey } from '../../text/texts.ts';
import { classes } from '../classes.ts';
import css from './ErrorBox.module.css';

interface ErrorBoxProps {
  text: string;
  /** Runs when the box is tapped. */
  onRetry?: () => unknown;
  /** Possible causes, each on a line of its own, such as a filter with its value. */
  details?: readonly (readonly [cause: string, value?: string])[];
  /** Instead of "tap to try again". */
  subtitle?: string;
  /** Not a failure: there is just nothing here. */
  warning?: boolean;
  /** Below the box. */
  button?: ReactNode;
}

/** Stands in the place of what could not be shown. */
export function ErrorBox({ text, details = [], onRetry, subtitle = onRetry && byKey('click_to_retry'), warning, button }: ErrorBoxProps) {
  const Box = onRetry ? 'button' : 'div';
  return (
    <div className={css.place}>
      <Box className={classes(css.box, warning && css.warning)} {...(onRetry && { type: 'button', onClick: () => onRetry() })}>
        <strong>{text}</strong>
        {details.map(([cause, value]) => (
          <span key={cause}>
            {cause}
            {value !== undefined && ': '}
            <span>{value}</span>
          </span>
        ))}
        {subtitle && <span>{subtitle}</span>}
      </Box>
      {button}
    </div>
  );
}
