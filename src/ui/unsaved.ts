import { useEffect, useEffectEvent } from 'react';

/** Something that was entered in this window and is saved nowhere yet. */
export interface Unsaved {
  /** What it is, as the user reads it. */
  name: string;
  /** Opens it again, for the same user who had to sign in anew. */
  openAgain?: () => unknown;
}

const looks = new Set<() => Unsaved | undefined>();

/** All that would be lost with this window, or with its session. */
export const unsavedNow = (): Unsaved[] => [...looks].flatMap((look) => look() ?? []);

globalThis.addEventListener?.('beforeunload', (event) => unsavedNow().length && event.preventDefault());

/** Something is being entered or saved: `look` tells what of it is unsaved. Call the answer when that is over. */
export function holdUnsaved(look: () => Unsaved | undefined): () => void {
  looks.add(look);
  return () => void looks.delete(look);
}

/** The same for as long as a page or a part of it is there. */
export function useUnsaved(look: () => Unsaved | undefined) {
  const latest = useEffectEvent(look);
  useEffect(() => holdUnsaved(() => latest()), []);
}
