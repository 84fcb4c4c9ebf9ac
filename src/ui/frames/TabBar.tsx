import AddIcon from '@mui/icons-material/Add';
import Fab from '@mui/material/Fab';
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

interface TabBarProps {
  tabs: readonly Tab[];
  /** What the page's round + does. It stands in the middle, where it covers nothing. */
  add?: { tooltip: string; onClick: () => unknown; 'data-testid'?: string } | false;
}

/** The parts of a page, or the few things to do there, within the thumb's reach. */
export function TabBar({ tabs, add }: TabBarProps) {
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
      {add && (
        <Fab color="primary" aria-label={add.tooltip} data-testid={add['data-testid']} onClick={() => add.onClick()}>
          <AddIcon />
        </Fab>
      )}
      {buttons.slice(half)}
    </nav>
  );
}
