import { createContext, type ReactNode, use, useEffect, useEffectEvent, useState } from 'react';
import { addLayer, nextOrder, ThisPlace } from '../layers.ts';

/** Whether the page's bar shows a back button: not on the first page, and not in the record's pane beside its list. */
export const HasWayBack = createContext(false);

const IsInSight = createContext(true);

/** A part of the page that the user may not see now: the back button closes nothing there. */
export const InSight = ({ when, children }: { when: boolean; children: ReactNode }) => (
  <IsInSight value={use(IsInSight) && when}>{children}</IsInSight>
);

/**
 * While something in a page is open, the back button closes that first. What stands within something else closes before it, and what the page has
 * opened before itself, also when the device was turned meanwhile.
 */
export function useWayBack(isOpen: boolean, close: () => unknown) {
  const place = use(ThisPlace);
  const [order] = useState(nextOrder);
  const latest = useEffectEvent(close);
  const isThere = use(IsInSight) && isOpen;
  useEffect(() => (isThere ? addLayer(() => latest(), place, order) : undefined), [isThere, place, order]);
}
