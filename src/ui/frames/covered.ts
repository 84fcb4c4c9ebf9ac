import { createContext } from 'react';

/** Whether another page lies over this one: until the user is back, nobody needs news here. */
export const IsCovered = createContext(false);
