import { createStore, type StoreApi } from 'zustand/vanilla';

/** Data that are being changed: typing redraws the field alone. */
export interface Edit<Data> {
  /** The data with which the form was filled. */
  start: Data;
  store: StoreApi<Data>;
}

export const beginEdit = <Data extends object>(start: Data): Edit<Data> => ({ start, store: createStore(() => start) });
