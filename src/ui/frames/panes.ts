interface Settings {
  useTabletMode?: boolean;
  useWiderColumns: boolean;
}

/** A wide one has more room on large screens. A narrow one, such as a list of categories, leaves the other pane more on tablets too. */
export type Side = 'wide' | 'narrow';

/** How wide the pane with the fixed width is; "none" when there is room for one pane only. */
export function sideWidth(available: number, settings: Settings, side?: Side): 'none' | '50%' | '300px' | '400px' {
  if (!(settings.useTabletMode ?? available > 800)) return 'none';
  if (available <= 1200 && !settings.useWiderColumns && side !== 'narrow') return '50%';
  return side === 'wide' ? '400px' : '300px';
}
