import { createStore, type StoreApi } from 'zustand/vanilla';

/** Data that are being changed: typing redraws the field alone. */
export interface Edit<Data> {
  /** The data with which the form was filled. */
  start: Data;
  store: StoreApi<Data>;
}

/** The texts that the user has entered anew; blanks around them don't count. */
export const changedTexts = <Texts extends Record<keyof Texts, string>>(start: Texts, now: Texts) =>
  Object.fromEntries(
    Object.entries<string>(now).filter(([name, text]) => text.trim() !== start[name as keyof Texts].trim()),
  ) as Partial<Texts>;

export const beginEdit = <Data extends object>(start: Data): Edit<Data> => ({ start, store: createStore(() => start) });
