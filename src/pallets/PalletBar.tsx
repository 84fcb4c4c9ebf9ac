import '@fontsource-variable/roboto-mono/index.css';
import type { Pallet } from '../documents/drafts/draftLine.ts';
import { byKey } from '../text/texts.ts';
import { monofont } from '../ui/theme.ts';
import css from './PalletBar.module.css';

interface PalletBarProps {
  pallet: Pick<Pallet, 'ssccCode' | 'shortCode'> | null | undefined;
  /** Starts a pallet, or ends it. */
  onClick?: () => unknown;
}

/** Says under the page's bar onto which pallet the articles go. */
export const PalletBar = ({ pallet, onClick }: PalletBarProps) => (
  <button type="button" className={css.bar} style={{ fontFamily: monofont }} data-started={!!pallet} disabled={!onClick} onClick={onClick}>
    {pallet ? `${byKey('active_pallet')}: ${pallet.ssccCode || pallet.shortCode}` : byKey('pallet_not_started')}
  </button>
);
