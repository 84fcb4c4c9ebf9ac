import LinearProgress from '@mui/material/LinearProgress';
import { useStore } from 'zustand';
import { byKey } from '../text/texts.ts';
import css from './LookUpProgress.module.css';
import type { LookUps } from './lookUps.ts';

interface LookUpProgressProps {
  lookUps: LookUps;
  /** Something else is still coming too. */
  hasMore?: boolean;
}

/** On a slow connection the user sees that the scan was heard, and doesn't scan again. */
export function LookUpProgress({ lookUps, hasMore }: LookUpProgressProps) {
  const isLookingUp = useStore(lookUps.pending, ({ length }) => length > 0);
  return (isLookingUp || hasMore) && <LinearProgress className={css.progress} aria-label={byKey('loading')} />;
}
