import { type RefCallback, useCallback, useState } from 'react';
import { useAppearance } from './appearance.ts';

/** How many columns a grid of this width has; users who want wider columns get a second and third one earlier. */
export function columnsFor(width: number, useWiderColumns: boolean): 1 | 2 | 3 {
  if (!useWiderColumns) return width > 800 ? 2 : 1;
  if (width > 1200) return 3;
  return width > 600 ? 2 : 1;
}

/** The columns of the grid that gets the `ref`, as the signed-in user wants them; they follow its width, which is 0 until it was measured. */
export function useColumns<Grid extends HTMLElement>(options: { useWiderColumns?: boolean } = {}) {
  const userWantsWider = useAppearance((state) => state.useWiderColumns);
  const [width, setWidth] = useState(0);
  const ref: RefCallback<Grid> = useCallback((grid) => {
    if (!grid) return;
    const observer = new ResizeObserver(() => setWidth(grid.clientWidth));
    observer.observe(grid);
    setWidth(grid.clientWidth);
    return () => observer.disconnect();
  }, []);
  return { ref, width, columns: columnsFor(width, options.useWiderColumns || userWantsWider) };
}

/** Cuts a list into runs of this length; the last one may be shorter. */
export const chunk = <Item>(list: readonly Item[], size: number): Item[][] =>
  Array.from({ length: Math.ceil(list.length / size) }, (_, run) => list.slice(run * size, (run + 1) * size));
