interface Settings {
  useTabletMode?: boolean;
  useWiderColumns: boolean;
}

/** In pixels, on large screens. A narrow one, such as a list of categories, leaves the other pane more on tablets too. */
const widths = { narrow: 300, usual: 300, form: 350, wide: 400 } as const;

export type Side = keyof typeof widths;

/** How wide the pane with the fixed width is; "none" when there is room for one pane only. */
export function sideWidth(available: number, settings: Settings, side: Side = 'usual'): 'none' | '50%' | `${number}px` {
  if (!(settings.useTabletMode ?? available > 800)) return 'none';
  if (available <= 1200 && !settings.useWiderColumns && side !== 'narrow') return '50%';
  // Who wants two panes on a phone gets to see both.
  return available / 2 < widths[side] ? '50%' : `${widths[side]}px`;
}
