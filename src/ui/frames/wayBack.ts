import { createContext } from 'react';

/** Whether the page's bar shows a back button: not on the first page, and not in the record's pane beside its list. */
export const HasWayBack = createContext(false);

/** Whether this part of the page is in sight: the back button closes nothing that the user doesn't see. */
export const IsInSight = createContext(true);
