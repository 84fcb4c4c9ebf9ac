import { create } from 'zustand';

interface Appearance {
  darkTheme: boolean;
  /** Two panes or one, whatever the width says; without it the width decides. */
  useTabletMode?: boolean;
  useWiderColumns: boolean;
  /** Long lists keep to one column, however wide they are. */
  useListViewOnPickers: boolean;
}

/** How the signed-in user wants the app to look. */
export const useAppearance = create<Appearance>(() => ({ darkTheme: false, useWiderColumns: false, useListViewOnPickers: false }));
