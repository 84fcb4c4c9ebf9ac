import { type CSSProperties, type ReactNode, useRef } from 'react';
import { slug } from '../slug.ts';
import { textOn } from '../theme.ts';
import css from './Swipeable.module.css';

/** The button at the side of a row. */
export interface SideAction {
  label: string;
  icon: ReactNode;
  /** Red without it. */
  color?: `#${string}`;
  run: () => unknown;
}

interface SwipeableProps {
  /** The row's name. */
  name: string | null | undefined;
  /** Without it there is nothing to swipe. */
  action: SideAction | undefined;
  children: ReactNode;
}

/** A row that is swiped aside to reach a button. With a mouse, the button is seen at the row's end; the keyboard reaches it too. */
export function Swipeable({ name, action, children }: SwipeableProps) {
  const row = useRef<HTMLDivElement>(null);
  if (!action) return children;
  const { label, icon, color, run } = action;
  const press = async () => {
    row.current?.scrollTo({ left: 0, behavior: 'smooth' });
    await run();
  };
  return (
    <div ref={row} className={css.row} data-testid={`deletable-${slug(name ?? ' - ')}`}>
      <div>{children}</div>
      <button
        type="button"
        data-testid="slide-icon-"
        aria-label={label}
        style={color && ({ '--action': color, '--action-text': textOn(color) } as CSSProperties)}
        // The focus would come back after the question, and open the row again.
        onMouseDown={(event) => event.preventDefault()}
        onClick={press}
      >
        {icon}
      </button>
    </div>
  );
}
