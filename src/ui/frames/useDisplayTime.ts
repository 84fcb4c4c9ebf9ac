import { useEffect, useState } from 'react';
import { PageDisplayTracker } from '../../reports/traces.ts';

/** Measures how long it takes until a page shows what the user came for. */
export function useDisplayTime(page: string, isThere: boolean) {
  const [tracker] = useState(() => new PageDisplayTracker(page));
  useEffect(() => {
    if (isThere) tracker.reportAfterNextFrame();
  }, [tracker, isThere]);
}
