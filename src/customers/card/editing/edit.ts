import { createStore, type StoreApi } from 'zustand/vanilla';

/** Data that are being changed: typing redraws the field alone. */
export interface Edit<Data> {
  /** What the form was filled with. */
  start: Data;
  store: StoreApi<Data>;
}

export const beginEdit = <Data extends object>(start: Data): Edit<Data> => ({ start, store: createStore(() => start) });
