import { useStore } from 'zustand';
import { PalletBar } from '../../../pallets/PalletBar.tsx';
import type { DocumentLineInput } from '../lines/linePage.ts';
import { isFilledByPallets } from './pallets.ts';

interface DocumentPalletProps {
  document: DocumentLineInput['document'];
  onClick?: () => unknown;
}

/** Onto which pallet the articles go, where the document is filled pallet by pallet. */
export function DocumentPallet({ document, onClick }: DocumentPalletProps) {
  const pallet = useStore(document.store, (draft) => draft.pallet);
  const isShown = useStore(document.store, () => isFilledByPallets(document));
  return isShown && <PalletBar pallet={pallet} onClick={onClick} />;
}
