import CircularProgress from '@mui/material/CircularProgress';
import { useEffect } from 'react';
import { byKey } from '../text/texts.ts';
import { classes } from './classes.ts';
import css from './Overlay.module.css';
import { useOverlay } from './overlay.ts';

/** The veil over the whole app while something is under way: it stops touches at once, and shows when the work takes a moment. */
export function Overlay() {
  const isBusy = useOverlay(({ works, isReplaced }) => works.length > 0 && !isReplaced);
  useEffect(() => (isBusy ? stopPresses() : undefined), [isBusy]);
  return (
    <div
      className={classes(css.veil, isBusy && css.busy)}
      role="status"
      data-testid="loading_overlay"
      // A touch must not take the focus from the field where the user goes on.
      onMouseDown={(event) => event.preventDefault()}
    >
      <div>
        <CircularProgress color="inherit" aria-label={byKey('loading')} />
      </div>
    </div>
  );
}

/** Enter on the button that has the focus would get through the veil, and send a document twice. */
function stopPresses() {
  const stop = (event: MouseEvent) => {
    if (!event.isTrusted) return;
    event.preventDefault();
    event.stopPropagation();
  };
  document.addEventListener('click', stop, true);
  return () => document.removeEventListener('click', stop, true);
}
