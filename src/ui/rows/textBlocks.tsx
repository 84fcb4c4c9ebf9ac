import CopyIcon from '@mui/icons-material/ContentCopy';
import QrCodeIcon from '@mui/icons-material/QrCode2';
import IconButton from '@mui/material/IconButton';
import type { CSSProperties, ReactNode } from 'react';
import { formatNumber } from '../../text/format.ts';
import { byKey } from '../../text/texts.ts';
import { classes } from '../classes.ts';
import { copyToClipboard } from '../clipboard.ts';
import { pressable } from '../pressable.ts';
import { withWholeNumbers } from '../wholeNumbers.tsx';
import css from './textBlocks.module.css';

type Text = string | null | undefined;
type Align = 'start' | 'center' | 'end';

const isBlank = (text: Text) => !text?.trim();

/** Words at the start of a line and, at its end, others. */
export const Ends = ({ children }: { children: ReactNode }) => <div className={css.ends}>{children}</div>;

interface ListItemHeaderTextProps {
  text: Text;
  color?: string;
  big?: boolean;
  textAlign?: Align;
  maxLines?: number;
}

/** The bold words in a card's header. */
export function ListItemHeaderText({ text, color, big, textAlign, maxLines }: ListItemHeaderTextProps) {
  return (
    <div
      className={classes(css.headerText, big && css.big, maxLines !== undefined && css.clamped)}
      style={{ color, textAlign, WebkitLineClamp: maxLines }}
    >
      {withWholeNumbers(text)}
    </div>
  );
}

interface ListItemHeaderProps {
  text: Text;
  /** A code, a date, or how the record stands. */
  end?: Text;
  /** Small signs before it. */
  children?: ReactNode;
}

/** A card's header: what the record is called and, at the right edge, what tells it from others. */
export const ListItemHeader = ({ text, end, children }: ListItemHeaderProps) => (
  <Ends>
    <ListItemHeaderText text={text} />
    {(!isBlank(end) || children) && (
      <div className={css.signs}>
        {children}
        <ListItemHeaderText text={end} />
      </div>
    )}
  </Ends>
);

interface ListItemBodyTextProps {
  text?: Text;
  label?: Text;
  description?: Text;
  textAlign?: Align;
  bold?: boolean;
  large?: boolean;
  error?: boolean;
  /** Drawn faintly, because it is of little interest now, as a quantity of nothing is. */
  faded?: boolean;
  hideWhenEmpty?: boolean;
  /** The label's line stays, so that neighbours keep their height. */
  hideLabelWhenEmpty?: boolean;
  hideText?: boolean;
  expanded?: boolean;
  labelColor?: string;
  descriptionColor?: string;
  /** Shown in the place of the text, in its letters. */
  children?: ReactNode;
}

/** A value with its label below. */
export function ListItemBodyText({ text, label, description, children, textAlign, labelColor, ...look }: ListItemBodyTextProps) {
  if (look.hideWhenEmpty && isBlank(text) && !children) return null;
  return (
    <div className={classes(css.bodyText, look.faded && css.faded, look.expanded && css.expanded)} style={{ textAlign }}>
      {!look.hideText && (
        <div className={classes(css.value, look.bold && css.bold, look.large && css.large, look.error && css.error)}>
          {children ?? withWholeNumbers(text)}
        </div>
      )}
      {label && (
        <div className={css.label} style={{ color: labelColor }}>
          {look.hideLabelWhenEmpty && isBlank(text) ? '' : withWholeNumbers(label)}
        </div>
      )}
      {description && (
        <div className={css.description} style={{ color: look.descriptionColor ?? labelColor }}>
          {description}
        </div>
      )}
    </div>
  );
}

/** Values beside each other, as many as fit. */
export const Figures = ({ children }: { children: ReactNode }) => <div className={css.figures}>{children}</div>;

/** A label and its text on one line; nothing without a text. */
export function HorizontalListItemBodyText({ label, text, labelColor }: { label: string; text: Text; labelColor?: string }) {
  if (isBlank(text)) return null;
  return (
    <div className={css.line}>
      <span className={css.label} style={{ color: labelColor }}>
        {label}
      </span>{' '}
      {withWholeNumbers(text)}
    </div>
  );
}

/** Heads a group of rows. */
export const HeaderText = ({ text, color }: { text: Text; color?: string }) => (
  <h2 className={css.heading} style={{ color }}>
    {text}
  </h2>
);

interface SpacedHorizontalTextProps {
  label: string;
  value?: Text;
  valueColor?: string;
  error?: boolean;
  bold?: 'left' | 'right' | 'both';
  onClick?: () => unknown;
  /** A text: that is copied in place of the value. */
  copyable?: boolean | string;
}

/** A label at the start and its value at the end of the line. */
export function SpacedHorizontalText({ label, value, valueColor, error, bold, onClick, copyable }: SpacedHorizontalTextProps) {
  const weight = (side: 'left' | 'right'): CSSProperties => ({ fontWeight: bold === side || bold === 'both' ? 700 : undefined });
  return (
    <div className={css.spaced} {...pressable(onClick)}>
      <Ends>
        <span style={weight('left')}>{withWholeNumbers(label)}</span>
        {value != null && (
          <span className={error ? css.error : undefined} style={{ ...weight('right'), color: valueColor }}>
            {withWholeNumbers(value)}
          </span>
        )}
      </Ends>
      {copyable && (
        <IconButton aria-label={byKey('copy')} onClick={() => copyToClipboard(typeof copyable === 'string' ? copyable : (value ?? ''))}>
          <CopyIcon fontSize="small" />
        </IconButton>
      )}
    </div>
  );
}

interface BigNumberAndTwoRowTextProps {
  number: Text;
  topText: Text;
  bottomText: Text;
  onQrPressed: () => unknown;
}

/** A step of a guided dialog: its number and what to do. */
export function BigNumberAndTwoRowText({ number, topText, bottomText, onQrPressed }: BigNumberAndTwoRowTextProps) {
  return (
    <div className={css.step}>
      <strong>{number}</strong>
      <div>
        <b>{withWholeNumbers(topText)}</b>
        <IconButton color="inherit" aria-label="QR" onClick={onQrPressed}>
          <QrCodeIcon />
        </IconButton>
        <span className={css.below}>{withWholeNumbers(bottomText)}</span>
      </div>
    </div>
  );
}

/** The sum below a list of amounts. */
export const BottomTotalCardPart = ({ label, amount }: { label: string; amount: number }) => (
  <div className={css.total}>
    <SpacedHorizontalText label={label} value={formatNumber(amount)} bold="both" />
  </div>
);
