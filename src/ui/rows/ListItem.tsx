import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import { pressable } from '../pressable.ts';
import { type DeletableProps, deletion } from './Deletable.tsx';
import css from './ListItem.module.css';
import { type SideAction, Swipeable } from './Swipeable.tsx';

interface ListItemProps extends DeletableProps {
  header?: ReactNode;
  body?: ReactNode;
  footer?: ReactNode;
  onClick?: () => unknown;
  /** Another action for the record, in the place of deleting it. */
  sideAction?: SideAction;
  selected?: boolean;
  /** How the record stands; a warning counts more than success, and success more than an error. */
  errored?: boolean;
  succeeded?: boolean;
  warning?: boolean;
  backgroundColor?: string;
  /** A header that stands alone gets no extra height. */
  paddingless?: boolean;
  noBodyPadding?: boolean;
  'data-testid'?: string;
}

/** The card that shows one record in every list. */
export function ListItem({ header, body, footer, onClick, selected, backgroundColor, sideAction, ...rest }: ListItemProps) {
  const { errored, succeeded, warning, paddingless, noBodyPadding, 'data-testid': testId, ...deletable } = rest;
  const state = (warning && css.warning) || (succeeded && css.succeeded) || (errored && css.errored);
  const isAlone = !body && !footer && !paddingless;
  return (
    <article className={classes(css.item, selected && css.selected)} style={{ background: backgroundColor }} data-testid={testId}>
      <Swipeable name={deletable.name} action={sideAction ?? deletion(deletable)}>
        <div {...pressable(onClick)}>
          {header && <header className={classes(state, isAlone && css.alone)}>{header}</header>}
          {body && <div className={classes(css.body, noBodyPadding && css.noPadding)}>{body}</div>}
          {footer && <footer>{footer}</footer>}
        </div>
      </Swipeable>
    </article>
  );
}

interface SquareListItemProps {
  header: ReactNode;
  body: ReactNode;
  onClick?: () => unknown;
  selected?: boolean;
  'data-testid'?: string;
}

/** A tile of two halves; its height comes from the grid. */
export function SquareListItem({ header, body, onClick, selected, 'data-testid': testId }: SquareListItemProps) {
  return (
    <article className={classes(css.item, css.square, selected && css.selected)} data-testid={testId} {...pressable(onClick)}>
      <header className={css.half}>{header}</header>
      <div className={classes(css.body, css.half)}>{body}</div>
    </article>
  );
}
