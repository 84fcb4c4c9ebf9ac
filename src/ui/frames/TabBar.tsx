import type { ReactNode } from 'react';
import { classes } from '../classes.ts';
import css from './TabBar.module.css';

interface Tab {
  label: string;
  icon: ReactNode;
  onClick: () => unknown;
  selected?: boolean;
  'data-testid'?: string;
}

/** The parts of a page, or the few things to do there, within the thumb's reach. The main action can stand in the middle. */
export function TabBar({ tabs, middle }: { tabs: readonly Tab[]; middle?: ReactNode }) {
  const buttons = tabs.map(({ label, icon, selected, onClick, 'data-testid': testId }) => (
    <button
      key={label}
      type="button"
      className={classes(selected && css.selected)}
      aria-pressed={selected}
      data-testid={testId}
      onClick={onClick}
    >
      {icon}
      <span>{label}</span>
    </button>
  ));
  const half = Math.ceil(tabs.length / 2);
  return (
    <nav className={css.bar}>
      {buttons.slice(0, half)}
      {middle}
      {buttons.slice(half)}
    </nav>
  );
}
